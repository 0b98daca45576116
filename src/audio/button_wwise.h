// Starts the sound engine with its settings, finds its banks, and stops it again.
#pragma once

#include "platform/sound/start.h"

#include <string>
#include <vector>

struct WwiseSetting {
    sound::MemorySettings memory;
    sound::StreamSettings streams;
    sound::StreamDeviceSettings streamDevice;
    sound::EngineSettings engine;
    sound::PlatformSettings platform;
    sound::MusicSettings music;
    std::vector<std::string> searchPaths; // in the order added
};

class ButtonWwise {
public:
    static constexpr sound::ObjectId listener = 1;

    static ButtonWwise* GetInstance(); // made on first use
    static void TerminateWwise(); // the next GetInstance begins anew

    bool Initialize(const std::string& basePath); // false: logged, and the game runs silent
    void UpdateWwise(); // once a frame
    bool AddSearchPath(const std::string& path); // true when it is new and exists

    sound::Id GetDefaultAudioDeviceSharesetId() const;
    sound::Id GetSpatialAudioSharesetId() const { return 0; }
    sound::Id GetDefaultAudioDeviceId() const { return 0; }
    std::vector<std::string> GetSupportedAudioDeviceSharesets() const { return { "System" }; }
    bool isCommunicationEnabled() const { return true; }

private:
    bool initComponents();
    bool startSoundEngine();

    WwiseSetting settings; // the blocks come with the sound engine's defaults
    std::string errorText;
    uint64_t outputId = 0;
};
