#include "src/tarvik_sdk/hot_update/hot_update_controller.h"

#include "platform/base/clock.h"
#include "platform/engine/action/scheduler.h"
#include "platform/engine/file/file_utils.h"
#include "src/kiv_core/storage/seal.h"
#include "src/tarvik_sdk/hot_update/commit.h"
#include "src/tarvik_sdk/hot_update/downloads.h"
#include "src/tarvik_sdk/hot_update/patch_files.h"
#include "src/tarvik_sdk/hot_update/updated_files.h"

#include <fmt/core.h>

namespace HotUpdate {

using json11::Json;

namespace {

constexpr int64_t secondsBetweenRuns = 1200;
const std::map<HotUpdateTiming, std::string> kHotUpdateTimingMap { { Normal, "Normal" }, { OnStart, "OnStart" } };

bool endsRun(HotUpdateStage stage) { return stage == Waiting || stage == HotUpdateComplete || stage == Error; }

DownloadSummary summaryOf(const DownloadState& run)
{
    DownloadSummary summary { run.stage() == HotUpdateComplete, int32_t(run.downloadedsize()), run.downloadedcount() };
    for (const PatchUpdateInfo& patch : run.patches()) {
        if (patch.commitstage() == PATCH_COMMIT_ERROR)
            continue;
        for (const AssetCommitState& asset : patch.assetcommitstates()) {
            const std::string& path = asset.assetrelativepath();
            summary.changedFiles.push_back(path.substr(path.starts_with('/') ? 1 : 0));
        }
    }
    return summary;
}

}

HotUpdateController::HotUpdateController(Surroundings given)
    : surroundings(std::move(given))
    , progress(surroundings.host.empty() ? "" : surroundings.dataDir, std::ref(onChange))
{
    if (surroundings.host.empty())
        return;
    vestra::FileUtils::getInstance()->createFolder(progress.dataDir);
    progress.restore();
    progress.local.set_started(1);
    _applyLocalPatchSync();

    isStarting = true;
    vestra::runOnEngineThread(lifetime.guard([this] {
        isStarting = false;
        _addHotUpdateTask(OnStart, {});
    }));
}

// Organising moves installed files, which is safest now, before the game reads them. The run tries again if it fails.
void HotUpdateController::_applyLocalPatchSync()
{
    organizeLocalPatch(progress);
    for (const LocalPatchInfo& patch : progress.local.patches()) {
        if (patch.version() != 0 && patch.temppaths().empty())
            kivcore::seal(patch.mainpath());
    }
    updateSearchPaths(progress.local);
    progress.run.set_stage(applyKVInfos(progress.local) ? ApplyLocalPatchComplete : HotUpdateComplete);
    progress.checkpoint();
}

bool HotUpdateController::startHotUpdate(const Json::object& extra)
{
    if (surroundings.host.empty() || stopping || isStarting || _taskWorker.isBusy())
        return false;
    _addHotUpdateTask(Normal, extra);
    return true;
}

void HotUpdateController::forceUpdate()
{
    if (!surroundings.host.empty())
        _addHotUpdateTask(Normal, {});
}

void HotUpdateController::onResume()
{
    if (getCurrentLocalState().lastlocalrequesttime() <= os::clock::wholeSeconds() - secondsBetweenRuns)
        startHotUpdate();
}

void HotUpdateController::stop()
{
    {
        const std::lock_guard lock(stopMutex);
        if (stopping.exchange(true))
            return;
    }
    stopped.notify_all();
    _taskWorker.cancelPendingTasks();
    progress.store();
}

void HotUpdateController::_addHotUpdateTask(HotUpdateTiming timing, const Json::object& extra)
{
    _taskWorker.submitTask([this, timing, extra, player = surroundings.describePlayer(), errand = os::Errand()]() mutable {
        errand.adopt();
        runningErrand = &errand;
        // The start of the game has already applied what a killed run left behind. This run only reports its completion.
        if (progress.run.stage() == ApplyLocalPatchComplete)
            _execHotUpdate(timing);
        _setToStartState(Json(mergeJson(getHotUpdateDefaultClientInfo(player, progress.local), extra)).dumpCompact());
        _execHotUpdate(timing);
    });
}

// --- A run ------------------------------------------------------------------------------------------------------------

void HotUpdateController::_setToStartState(const std::string& body)
{
    progress.run.Clear();
    progress.run.set_stage(Start);
    progress.run.set_requestbody(body);
    progress.local.set_lastlocalrequesttime(os::clock::wholeSeconds());
    progress.checkpoint();
}

void HotUpdateController::_execHotUpdate(HotUpdateTiming timing)
{
    onHotUpdateStart();
    while (!endsRun(progress.run.stage()) && !stopping) {
        runStep(timing);
        progress.checkpoint();
    }
    if (!stopping)
        endRun();
}

void HotUpdateController::runStep(HotUpdateTiming timing)
{
    switch (progress.run.stage()) {
    case Start: return _syncHotUpdatePatchs();
    case SyncComplete: return _fetchHotUpdateInstructions(timing);
    case FetchListComplete:
        return downloadResources(progress, { stopping, surroundings.secondsForFile, surroundings.largestFile });
    case DownloadResourcesComplete: return commitResources(progress);
    case CommitComplete: return _applyLocalPatch();
    default: progress.run.set_stage(HotUpdateComplete); return postEvent("HotUpdateComplete");
    }
}

void HotUpdateController::_syncHotUpdatePatchs()
{
    if (!organizeLocalPatch(progress))
        return;
    progress.run.set_stage(Syncing);
    cleanPatch(progress.local);
    progress.run.set_stage(SyncComplete);
}

void HotUpdateController::_fetchHotUpdateInstructions(HotUpdateTiming timing)
{
    const SdkHttpUtils::HttpRequestConfig request {
        .path = fmt::format("{}/{}", "/hot-update", kHotUpdateTimingMap.at(timing)),
        .body = progress.run.requestbody(),
        .retryDelaySec = surroundings.retryDelaySec,
    };
    progress.run.set_stage(FetchingList);
    const auto [status, body] = requestWithRetry(surroundings.host, request, stopping, [this](int s) { waitBeforeRetry(s); });
    if (status != 200) {
        progress.fail(status == 0 ? body : fmt::format("请求失败: {} body: {}", status, body));
        return;
    }
    std::string error;
    const Json instructions = Json::parse(body, error);
    if (!error.empty()) {
        progress.fail(error);
        return;
    }
    if (const auto upgrade = processInstructions(instructions, progress))
        onAskUpgradeTrigger(*upgrade);
    progress.run.set_stage(FetchListComplete);
}

void HotUpdateController::waitBeforeRetry(int seconds)
{
    if (seconds <= 0)
        return;
    runningErrand->end();
    std::unique_lock lock(stopMutex);
    stopped.wait_for(lock, std::chrono::seconds(seconds), [this] { return stopping.load(); });
}

// The remote settings are written before the state file marks them as applied, so that a kill in between cannot lose them.
void HotUpdateController::_applyLocalPatch()
{
    vestra::runOnEngineThread(lifetime.guard([installed = progress.local] { updateSearchPaths(installed); }));
    progress.run.set_stage(applyKVInfos(progress.local) ? ApplyLocalPatchComplete : HotUpdateComplete);
}

void HotUpdateController::endRun()
{
    const DownloadSummary summary = summaryOf(progress.run);
    const std::string& error = progress.run.lasterrormsg();
    if (!error.empty())
        logFailure(error);
    if (!error.empty() && !progress.run.patches().empty()) // A phone that is merely offline reports nothing.
        postEvent("HotUpdateFail", { { "error_msg", error } });
    if (summary.success && !summary.changedFiles.empty())
        vestra::runOnEngineThread(lifetime.guard([files = summary.changedFiles] { updatedFiles().emit(files); }));
    onHotUpdateEnd(summary);
}

void HotUpdateController::postEvent(const std::string& name, EventParameters parameters)
{
    parameters["hotupdate_patch_info"] = patchSummary(progress.local);
    parameters["hotupdate_kv_info"] = keyValueSummary(progress.local);
    vestra::runOnEngineThread(lifetime.guard([this, name, parameters] { surroundings.sendEvent(name, parameters); }));
}

}
