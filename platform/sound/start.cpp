/*
 * Keeps the start-up state of the sound system's parts. An `init` or `create` reports failure when
 * its part is the one named through `failStart`. `files` holds the folders in which banks are
 * looked up, `engine` makes and destroys the running engine, and the others hold at most a small
 * piece of state. None of this is locked, so calls that change it must not overlap with others.
 */
#include "platform/sound/start.h"

#include "platform/base/device.h"
#include "platform/sound/engine.h"
#include "platform/sound/testing.h"

#include <filesystem>
#include <optional>

namespace sound {

namespace {

std::string failing;

bool starts(const char* part) { return failing != part; }

// Where a folder lies on this machine, ending in "/". The package is "assets/".
std::string onDisk(std::string folder)
{
    constexpr std::string_view package = "assets/";
    // The slash comes first, so that "assets" is also recognised as the package, and `files::find`
    // can append a file name directly.
    if (!folder.ends_with('/'))
        folder += '/';
    return folder.starts_with(package) ? os::assetFolder() + folder.substr(package.size()) : folder;
}

}

void failStart(std::string part) { failing = std::move(part); }

namespace memory {

static bool running = false;

bool init(const MemorySettings&) { return running = starts("memory"); }
bool isInitialized() { return running; }
void term() { running = false; }

}

namespace streams {

class Manager { };
static std::optional<Manager> manager;

// The optional owns the manager, so the pointer must not be used after `destroy`. Creating again
// replaces the manager in place.
Manager* create(const StreamSettings&) { return starts("streams") ? &manager.emplace() : nullptr; }
Manager* get() { return manager ? &*manager : nullptr; }
void destroy() { manager.reset(); }
bool setCurrentLanguage(const std::string& language) { return manager && !language.empty(); }

}

namespace files {

static std::vector<std::string> basePaths;

bool init(const StreamDeviceSettings&, bool) { return starts("files"); }

bool addBasePath(const std::string& folder)
{
    std::error_code error;
    if (folder.empty() || !std::filesystem::is_directory(onDisk(folder), error))
        return false;
    basePaths.push_back(onDisk(folder));
    return true;
}

std::string find(const std::string& file)
{
    std::error_code error;
    // The first folder that has the file wins, so a folder added earlier hides files of the same
    // name in later ones.
    for (const std::string& folder : basePaths) {
        if (std::filesystem::is_regular_file(folder + file, error))
            return folder + file;
    }
    return {};
}

void term() { basePaths.clear(); }

}

namespace engine {

bool init(const EngineSettings&, const PlatformSettings& platform)
{
    if (!starts("engine"))
        return false;
    Engine::start(platform);
    return true;
}

bool isInitialized() { return Engine::running(); }
void term() { Engine::stop(); }
// The device takes the upper 32 bits and the shareset the lower: device 1 with shareset 5 gives
// 4294967301. Without the cast the shift would exceed the width of the type.
uint64_t getOutputID(Id shareset, uint32_t device) { return static_cast<uint64_t>(device) << 32 | shareset; }

}

namespace music {

bool init(const MusicSettings&) { return starts("music"); }
void term() { }

}

namespace profiler {

static ProfilerSettings current;

bool init(const ProfilerSettings& settings)
{
    // The settings are kept even when the start is then reported as failed.
    current = settings;
    return starts("profiler");
}

ProfilerSettings currentSettings() { return current; }
void term() { current = {}; }

}

}
