/*
 * Decodes sound files in memory with libsndfile into stereo floats at the mixer's rate, and sums
 * the playing ones into an output buffer. Each playing sound is a voice, which shares its samples
 * and has its own position. The mutex guards the list of voices, because mix() may run on another
 * thread than the calls that start, pause and stop them. Decoding works on local data and takes no
 * lock.
 */
#include "platform/engine/device/sound_mixer.h"

#include <SDL.h>
#include <algorithm>
#include <cstring>
#include <sndfile.h>

namespace vestra {

namespace {

// Lets the decoder read a file that lies in memory.
struct MemoryFile {
    // Not a copy, so the data must outlive the decoding.
    const Data& data;
    sf_count_t position = 0;

    static MemoryFile& of(void* user) { return *static_cast<MemoryFile*>(user); }
    static sf_count_t length(void* user) { return of(user).data.getSize(); }
    static sf_count_t tell(void* user) { return of(user).position; }
    static sf_count_t write(const void*, sf_count_t, void*) { return 0; }
    static sf_count_t seek(sf_count_t offset, int origin, void* user)
    {
        const sf_count_t start = origin == SEEK_SET ? 0 : origin == SEEK_CUR ? tell(user) : length(user);
        return of(user).position = std::clamp<sf_count_t>(start + offset, 0, length(user));
    }
    static sf_count_t read(void* target, sf_count_t count, void* user)
    {
        // At the end the count is 0, which tells the decoder that the file is over.
        count = std::min(count, length(user) - tell(user));
        if (count > 0)
            std::memcpy(target, of(user).data.getBytes() + tell(user), count);
        of(user).position += count;
        return count;
    }
};

SoundMixer::Samples toStereo(std::vector<float> samples, int channels, int rate)
{
    SDL_AudioCVT conversion;
    if (samples.empty() || SDL_BuildAudioCVT(&conversion, AUDIO_F32SYS, channels, rate, AUDIO_F32SYS, 2, SoundMixer::rate) < 0)
        return {};
    conversion.len = static_cast<int>(samples.size() * sizeof(float));
    // SDL needs room for len_mult times the input, as steps in between may be larger than the
    // result.
    samples.resize(samples.size() * conversion.len_mult); // converted in place
    conversion.buf = reinterpret_cast<Uint8*>(samples.data());
    // SDL_ConvertAudio sets this length, but is not called when the format already fits.
    conversion.len_cvt = conversion.len;
    if (conversion.needed && SDL_ConvertAudio(&conversion) < 0)
        return {};
    samples.resize(conversion.len_cvt / sizeof(float));
    return samples;
}

}

std::shared_ptr<const SoundMixer::Samples> SoundMixer::decode(const Data& data)
{
    MemoryFile memory { data };
    SF_VIRTUAL_IO access { MemoryFile::length, MemoryFile::seek, MemoryFile::read, MemoryFile::write, MemoryFile::tell };
    SF_INFO info {};
    SNDFILE* file = sf_open_virtual(&access, SFM_READ, &info, &memory);
    if (!file)
        return nullptr;

    // libsndfile wants whole frames: for 6 channels the size is 16384 / 6 * 6 = 16380.
    std::vector<float> samples, part(16384 / info.channels * info.channels);
    while (sf_count_t count = sf_read_float(file, part.data(), part.size())) // the header's length may be wrong
        samples.insert(samples.end(), part.begin(), part.begin() + count);
    sf_close(file);
    auto stereo = toStereo(std::move(samples), info.channels, info.samplerate);
    return stereo.empty() ? nullptr : std::make_shared<const Samples>(std::move(stereo));
}

int SoundMixer::play(std::shared_ptr<const Samples> samples, bool loop, float volume)
{
    std::lock_guard lock(mutex);
    voices.push_back({ std::move(samples), loop, volume });
    // Counted under the lock, so that two calls at once cannot get the same id.
    return nextId++;
}

void SoundMixer::pauseAll()
{
    std::lock_guard lock(mutex);
    for (Voice& voice : voices)
        voice.paused = true;
}

void SoundMixer::resumeAll()
{
    std::lock_guard lock(mutex);
    for (Voice& voice : voices)
        voice.paused = false;
}

void SoundMixer::stopAll()
{
    std::lock_guard lock(mutex);
    voices.clear();
}

void SoundMixer::mix(float* output, size_t count)
{
    // The voices are added to what the buffer holds, so it has to start as silence.
    std::fill_n(output, count, 0.f);
    std::lock_guard lock(mutex);
    for (Voice& voice : voices) {
        if (!voice.paused)
            add(voice, output, count);
    }
    // A looping voice has gone back to 0 by now, and so is never dropped here.
    std::erase_if(voices, [](const Voice& voice) { return voice.position == voice.samples->size(); });
}

void SoundMixer::add(Voice& voice, float* output, size_t count)
{
    const Samples& samples = *voice.samples;
    // With 6 samples, position 4 and a count of 4, a looping voice gives samples 4, 5, 0 and 1 and
    // stops at position 2. Without the loop it gives two, and stays at 6 for mix() to drop.
    for (size_t i = 0; i < count && voice.position < samples.size(); ++i) {
        output[i] += samples[voice.position++] * voice.volume;
        if (voice.loop && voice.position == samples.size())
            voice.position = 0;
    }
}

}
