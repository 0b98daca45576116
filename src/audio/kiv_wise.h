// The audio manager: the one object through which the game makes sound.
//
//   KivWise::getInstance()->postEvent("Bottle_full", true);
//
// It knows the events of every bank from the banks' info tables, and loads a bank when one of its events is first posted.
// Problems are appended to an error text and a warning text, which some operations return in their result.
// Engine thread only; end callbacks arrive there too.
#pragma once

#include "src/audio/bank_info.h"
#include "src/audio/button_wwise.h"
#include "src/audio/cache/bank_cache.h"
#include "src/audio/cache/emitter_cache.h"
#include "src/audio/cache/event_cache.h"
#include "src/audio/cache/volume_cache.h"
#include "src/audio/json_data.h"
#include "src/kiv_core/formats/lib_csv.h"

#include <memory>
#include <optional>

struct KivWiseParams {
    std::string renameTable; // The path of a table with event names in its first column and their new names in the second.
    bool enable = false;
};

class KivWise {
public:
    using EndCallback = std::function<void()>;
    using BankCache = ::BankCache;
    using EventCache = ::EventCache;
    using EmitterCache = ::EmitterCache;
    using VolumeCache = ::VolumeCache;
    static constexpr uint64_t defaultObject = ButtonWwise::listener;
    static constexpr uint32_t noInstance = 14; // a playing ID that stands for none

    static KivWise* getInstance(); // made and started on first use
    RWReturn clearAndReset(); // Destroys the manager; the next getInstance() starts a new one.
    void setUp(const KivWiseParams& params);

    // --- Posting: without force nothing happens while the event still sounds ---------------------------------------
    RWReturn postEvent(const std::string& eventName, bool isForce, EndCallback onEnd = {});
    RWReturn postEvent(uint32_t eventID, uint64_t gameObject, bool isForce, EndCallback onEnd = {});
    RWReturn postEventByBnk(const std::string& bankFile, const std::string& eventName);
    RWReturn postEventByBnk(
        const std::string& bankFile, const std::string& eventName, const std::vector<RWQuendoParam>& params, bool isForce);
    int post3DEvent(const std::string& eventName, vestra::Node* node, EndCallback onEnd = {}); // The sound follows the node.
    std::string getNewName(const std::string& eventName) const;

    void stop(const std::string& eventName);
    void stop(const RWReturn& posted, int fadeMilliseconds = 0, sound::Curve curve = sound::Linear);
    void stopAllEvent(float fadeSeconds);
    void pauseAllEvent(float fadeSeconds);
    void resumeAllEvent(float fadeSeconds);

    // --- Parameters, switches, states, volumes (kiv_wise_controls.cpp) ----------------------------------------------
    RWReturn setParameter(const std::string& parameter, float value);
    RWReturn setParameter(const std::string& eventName, uint32_t playingID, const std::string& parameter, bool postOwner,
        bool isForce, float value);
    RWReturn setParameterByEvent(const std::string& eventName, const std::string& parameter, float value);
    int setSwitch(const std::string& group, const std::string& value, uint64_t gameObject);
    int setState(const std::string& group, const std::string& value);
    RWReturn postEventBySwitch(
        const std::string& eventName, const std::string& group, const std::string& value, bool isForce, EndCallback onEnd = {});
    RWReturn postEventByState(
        const std::string& eventName, const std::string& group, const std::string& value, bool isForce, EndCallback onEnd = {});
    bool postEventBySwitch(const std::string& value, bool isForce, EndCallback onEnd = {}); // the event that it drives
    bool postEventByState(const std::string& value, bool isForce, EndCallback onEnd = {});
    void setVolume(int percent);
    RWReturn setEventVolume(const std::string& bankFile, const std::string& eventName, int percent);

    // --- The player's switches, kept over restarts (kiv_wise_switches.cpp) ------------------------------------------
    bool isSFXEnable() const { return isOn(Slot::Effects); }
    bool isBGMEnable() const { return isOn(Slot::Music); }
    bool isVibrateEnable() const { return isOn(Slot::Vibration); }
    void setSFXEnable(bool on);
    void setBGMEnable(bool on);
    void setVibrateEnable(bool on);
    void switchSFXStatus() { setSFXEnable(!isSFXEnable()); }
    void switchBGMStatus() { setBGMEnable(!isBGMEnable()); }
    void switchVibrateStatus() { setVibrateEnable(!isVibrateEnable()); }
    void stashSFXStatus() { switches.set(Slot::StashedEffects, isSFXEnable()); }
    void stashBGMStatus() { switches.set(Slot::StashedMusic, isBGMEnable()); }
    void stashVibrateStatus() { switches.set(Slot::StashedVibration, isVibrateEnable()); }
    void applyStashedSFXStatus() { setSFXEnable(isOn(Slot::StashedEffects)); }
    void applyStashedBGMStatus() { setBGMEnable(isOn(Slot::StashedMusic)); }
    void applyStashedVibrateStatus() { setVibrateEnable(isOn(Slot::StashedVibration)); }

    // --- Banks and their info tables (kiv_wise_banks.cpp) -----------------------------------------------------------
    int retainBank(const std::string& bankName, const EndCallback& onLoaded = {});
    int releaseBank(const std::string& bankName, const EndCallback& onUnloaded = {});
    std::vector<std::string> getAllBanks() const;
    RWQuendoInfo getEventsByBnk(const std::string& bankFile);

    // Look-ups between an event and the controls that drive it. They return the first match, or nothing.
    struct Owner {
        std::string event, group, bank;
    };
    std::optional<Owner> searchSwitch(const std::string& value) const;
    std::optional<Owner> searchState(const std::string& value) const;
    std::optional<Owner> searchParameter(const std::string& parameter) const;
    int searchEventByID(uint32_t eventID, RWEventInfo& event) const; // 5 when found, 4 when not

    // --- The application's life ---------------------------------------------------------------------------------------
    void update(float dt);
    void applicationDidEnterBackground();
    void applicationWillEnterForeground();
    void applicationWillTerminate();
    void terminateWwise();
    int setApplicationName(const std::string& name); // Names the game in the profiler. Returns 8 on success and 9 on failure.

private:
    struct Slot {
        enum { Effects = 1, Music, StashedEffects, StashedMusic, Vibration, StashedVibration };
    };

    KivWise() = default;
    void init();
    void ended(uint32_t eventID, uint32_t playingID);

    std::string getDirForVestraIO(const std::string& fileName) const;
    std::string addSearchPathByBnk(const std::string& bankFile);
    void readBankInfo();
    std::shared_ptr<RWBankInfo> readOneBank(const std::string& bankName);
    std::vector<std::string> getAllBanksName(const std::string& directory) const;
    bool makeBankKnown(const std::string& bankFile);
    RWEventInfo* findEvent(const std::string& eventName) const; // of the first bank that has it

    void loadSwitches();
    bool isOn(int slot) const { return switches.get(slot, 1) != 0; }

    vestra::Lifetime life;
    RWLogs logs;
    std::unordered_map<std::string, std::shared_ptr<RWBankInfo>> banks; // by name
    EmitterCache emitters { life };
    EventCache events;
    BankCache loadedBanks { logs, life };
    VolumeCache volumes;
    rw::JsonData switches;
    KivWiseParams renaming;
    std::shared_ptr<rw::LibCsv> renameTable;
};
