// Starting and stopping the sound engine: its parts in the order in which they start. They stop in reverse.
//
// Only the file access and the engine itself do work; the others remember that they run. Each has a block of settings,
// whose defaults serve.
#pragma once

#include "platform/sound/sound.h"

namespace sound {

struct MemorySettings { };
struct StreamSettings { };
struct StreamDeviceSettings {
    bool useStreamCache = false; // sound files of loaded banks are in memory either way
};
struct EngineSettings { };
struct PlatformSettings {
    int sampleRate = 48000;
    int framesPerBlock = 512;
};
struct MusicSettings { };
struct ProfilerSettings {
    std::string applicationName;
};

namespace memory {
bool init(const MemorySettings& settings);
bool isInitialized();
void term();
}

namespace streams {
class Manager;
Manager* create(const StreamSettings& settings); // null on failure
Manager* get(); // null when none runs
void destroy();
bool setCurrentLanguage(const std::string& language);
}

namespace files {
bool init(const StreamDeviceSettings& settings, bool deferredOpen);
bool addBasePath(const std::string& folder); // false for a folder that does not exist; "assets/" is the package
std::string find(const std::string& file); // through the base paths, in the order added; empty when missing
void term();
}

namespace engine {
bool init(const EngineSettings& settings, const PlatformSettings& platform); // without an audio device it runs silent
bool isInitialized();
void term();
uint64_t getOutputID(Id shareset, uint32_t device);
}

namespace music {
bool init(const MusicSettings& settings);
void term();
}

namespace profiler {
bool init(const ProfilerSettings& settings);
ProfilerSettings currentSettings();
void term();
}

}
