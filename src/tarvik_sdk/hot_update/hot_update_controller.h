// Keeps the game's files and remote settings up to date between releases.
//
// A run tidies what is installed, asks the server, downloads, commits and applies. It runs on a worker thread and stores its
// state after every step, so the game may be killed at any point. The operations are for the engine thread.
#pragma once

#include "platform/base/errand.h"
#include "platform/engine/object/callbacks.h"
#include "src/tarvik_sdk/hot_update/async_worker.h"
#include "src/tarvik_sdk/hot_update/installed.h"
#include "src/tarvik_sdk/hot_update/instructions.h"
#include "src/tarvik_sdk/hot_update/listeners.h"

#include <map>

namespace HotUpdate {

enum HotUpdateTiming { Normal, OnStart };

struct DownloadSummary {
    bool success = false;
    int32_t downloadedSize = 0;
    int32_t downloadedCount = 0;
    std::vector<std::string> changedFiles; // relative to the package
};

class HotUpdateController {
public:
    using EventParameters = std::map<std::string, std::string>;

    struct Surroundings {
        std::string host; // Without one the controller does nothing.
        std::string dataDir;
        std::function<json11::Json::object()> describePlayer; // These two are called on the engine thread.
        std::function<void(const std::string& name, EventParameters)> sendEvent;
        int retryDelaySec = SdkHttpUtils::HttpRequestConfig().retryDelaySec;
        double secondsForFile = 1800;
        uint64_t largestFile = 128 << 20; // The whole package is smaller.
    };

    static HotUpdateController* getInstance();

    // Applies what is installed at once. The first run starts with the next frame, so that listeners do not miss it.
    explicit HotUpdateController(Surroundings surroundings);
    ~HotUpdateController() { stop(); }

    bool startHotUpdate(const json11::Json::object& extra = {}); // false while a run is queued or running
    void forceUpdate();
    void onResume(); // starts a run when the last one is twenty minutes old
    void stop(); // for good; it interrupts a transfer or a wait

    // --- What is installed. Any thread may ask, also a listener ---------------------------------------------------
    LocalState getCurrentLocalState() const { return progress.lastStoredLocalState(); }
    std::string getCurrentHotUpdatePatchInfo() const { return patchSummary(getCurrentLocalState()); }
    std::string getCurrentHotUpdateKVInfo() const { return keyValueSummary(getCurrentLocalState()); }
    json11::Json getCurrentLocalStateDebugInfo() const { return debugView(getCurrentLocalState()); }

    // --- Called on the worker thread. See also updated_files.h ----------------------------------------------------
    Listeners<> onHotUpdateStart;
    Listeners<DownloadState> onChange;
    Listeners<AskForUpdateConfig> onAskUpgradeTrigger;
    Listeners<DownloadSummary> onHotUpdateEnd;

private:
    void _applyLocalPatchSync();
    void _addHotUpdateTask(HotUpdateTiming timing, const json11::Json::object& extra);

    // --- On the worker thread -------------------------------------------------------------------------------------
    void _setToStartState(const std::string& body);
    void _execHotUpdate(HotUpdateTiming timing);
    void runStep(HotUpdateTiming timing);
    void _syncHotUpdatePatchs();
    void _fetchHotUpdateInstructions(HotUpdateTiming timing);
    void waitBeforeRetry(int seconds);
    void _applyLocalPatch();
    void endRun();
    void postEvent(const std::string& name, EventParameters parameters = {});

    const Surroundings surroundings;
    Progress progress;
    vestra::Lifetime lifetime;
    bool isStarting = false;
    os::Errand* runningErrand = nullptr;

    std::atomic<bool> stopping = false;
    std::mutex stopMutex;
    std::condition_variable stopped;
    AsyncWorker _taskWorker;
};

}
