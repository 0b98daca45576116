/*
 * Draws frames from `mix` on a thread other than the caller's: SDL's audio thread or, when no
 * device opens, one that discards the frames at the same pace. Sounds therefore still run to their
 * end without a device. Calls can begin inside the constructor and are over when the destructor
 * returns.
 */
#include "platform/sound/output.h"

#include "platform/base/log.h"

#include <SDL2/SDL.h>
#include <chrono>
#include <vector>

namespace sound {

Output::Output(const PlatformSettings& settings, Mix mix) : settings(settings), mix(std::move(mix))
{
    if (!openDevice()) {
        os::log(os::LogWarning, "sound", std::string("no audio device, running silent: ") + SDL_GetError());
        silence = std::thread([this] { runSilent(); });
    }
}

Output::~Output()
{
    ending = true;
    if (silence.joinable())
        silence.join();
    if (device) {
        SDL_CloseAudioDevice(device);
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
    }
}

bool Output::openDevice()
{
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0)
        return false;
    SDL_AudioSpec wanted {};
    wanted.freq = settings.sampleRate;
    wanted.format = AUDIO_F32SYS;
    wanted.channels = 2;
    wanted.samples = settings.framesPerBlock;
    wanted.userdata = this;
    wanted.callback = [](void* self, Uint8* bytes, int length) {
        static_cast<Output*>(self)->mix({ reinterpret_cast<Frame*>(bytes), length / sizeof(Frame) });
    };
    device = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
    if (!device) {
        // Balances the init above, so the destructor has to quit the subsystem only when a device
        // was opened.
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
        return false;
    }
    SDL_PauseAudioDevice(device, 0);
    return true;
}

void Output::runSilent()
{
    std::vector<Frame> block(settings.framesPerBlock);
    auto next = std::chrono::steady_clock::now();
    while (!ending) {
        mix(block);
        // A block of 512 frames at 48000 Hz lasts 10666 microseconds. Counting from the last
        // deadline, not from the present time, keeps the time spent mixing from slowing the pace.
        next += std::chrono::microseconds(1'000'000LL * settings.framesPerBlock / settings.sampleRate);
        std::this_thread::sleep_until(next);
    }
}

}
