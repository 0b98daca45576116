/*
 * Plays sound files through an SDL audio device, which is opened when the first sound is ready to
 * play. Files are decoded whole and kept by full path, so that playing one again needs no
 * decoding. A single Player holds the mixer, the sounds and the device. SDL calls fillBuffer on a
 * thread of its own, and that touches nothing but the mixer, which does its own locking.
 */
#include "platform/engine/device/audio_engine.h"

#include "platform/base/log.h"
#include "platform/engine/device/sound_mixer.h"
#include "platform/engine/file/file_utils.h"
#include "platform/engine/scene/config.h"

#include <SDL.h>
#include <map>
#include <utility>

namespace vestra {

namespace {

using Sound = std::shared_ptr<const SoundMixer::Samples>;

struct Player {
    SoundMixer mixer;
    std::map<std::string, Sound> sounds; // by full path; null for a file that is no sound
    SDL_AudioDeviceID device = 0;
    // Keeps a device that failed to open from being tried again for every sound; end() clears it.
    bool tried = false;
    bool enabled = true;
};

Player& player()
{
    static auto* instance = new Player; // the sound thread may outlive main
    return *instance;
}

void fillBuffer(void*, Uint8* buffer, int length)
{
    // The length is in bytes: 1024 stereo frames are 8192 bytes, or 2048 floats.
    player().mixer.mix(reinterpret_cast<float*>(buffer), length / sizeof(float));
}

bool openDevice()
{
    if (player().device || std::exchange(player().tried, true))
        return player().device;
    SDL_AudioSpec wanted {};
    wanted.freq = SoundMixer::rate;
    wanted.format = AUDIO_F32SYS;
    wanted.channels = 2;
    wanted.samples = 1024;
    wanted.callback = fillBuffer;
    // With no changes allowed, SDL converts to the hardware's format itself, and the callback can
    // rely on the wanted one.
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) == 0)
        player().device = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
    if (!player().device) {
        os::log(os::LogWarning, "audio", std::string("no sound: ") + SDL_GetError());
        return false;
    }
    // SDL opens a device paused, and calls the callback only from here on.
    SDL_PauseAudioDevice(player().device, 0);
    return true;
}

std::string fullPathOf(const std::string& file)
{
    auto& files = *FileUtils::getInstance();
    if (VestraConfig::isAndroidMp3ReplaceOgg()) {
        // "click.mp3" becomes "click.ogg"; if there is no such file, the given name is used.
        const std::string ogg = file.substr(0, file.rfind('.')) + ".ogg";
        if (files.isFileExist(ogg))
            return files.fullPathForFilename(ogg);
    }
    return files.fullPathForFilename(file);
}

Sound load(const std::string& file)
{
    const std::string path = fullPathOf(file);
    if (path.empty())
        return nullptr;
    auto [entry, isNew] = player().sounds.try_emplace(path);
    // A null result stays in the map as well, so a file that is no sound is read and logged once.
    if (isNew) {
        entry->second = SoundMixer::decode(FileUtils::getInstance()->getDataFromFile(path));
        if (!entry->second)
            os::log(os::LogWarning, "audio", "not a sound: " + path);
    }
    return entry->second;
}

}

int AudioEngine::play(const std::string& file, bool loop, float volume)
{
    if (!isEnabled())
        return -1;
    Sound sound = load(file);
    return sound && openDevice() ? player().mixer.play(std::move(sound), loop, volume) : -1;
}

void AudioEngine::preload(const std::string& file) { load(file); }

// A voice still playing the sound shares its samples and is not cut off.
void AudioEngine::uncache(const std::string& file) { player().sounds.erase(fullPathOf(file)); }

void AudioEngine::pauseAll() { player().mixer.pauseAll(); }

void AudioEngine::resumeAll() { player().mixer.resumeAll(); }

void AudioEngine::setEnabled(bool on)
{
    player().enabled = on;
    if (!on)
        player().mixer.stopAll();
}

bool AudioEngine::isEnabled() { return player().enabled; }

void AudioEngine::end()
{
    player().mixer.stopAll();
    player().sounds.clear();
    if (SDL_AudioDeviceID device = std::exchange(player().device, 0)) {
        SDL_CloseAudioDevice(device);
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
    }
    player().tried = false;
}

}
