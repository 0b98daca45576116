/*
 * Takes packing jobs one at a time and passes their results to the tasks. When the packer reports
 * ready, the new sheets enter the caches and the task switches over to them; a later report tells
 * whether the files were written. Any status but ready ends the attempt and lets the queue go on.
 * A task may vanish in between, so each report tests it again.
 */
#include "src/engine_ext/atlas/merge/merge_center.h"

#include "platform/base/log.h"
#include "platform/base/singleton.h"
#include "platform/engine/action/scheduler.h"
#include "platform/engine/scene/director.h"
#include "src/engine_ext/atlas/packer/pack_images.h"
#include "src/engine_ext/atlas/packer/packer_files.h"

namespace mtp {

namespace {

constexpr int mostAttempts = 3;
constexpr float pauseBeforeRetry = 5;

Names sheetNamesOf(const pkr::CallBackParam& report)
{
    Names names;
    for (const std::string& path : report.plist_paths)
        names.insert(pkr::lastPathComponent(path));
    return names;
}

}

MergeCenter* MergeCenter::getInstance() { return os::singleton<MergeCenter>(); }

// A waiting retry holds `this` and must not run after the center is gone.
MergeCenter::~MergeCenter() { vestra::Director::getInstance()->getScheduler()->unscheduleAll(this); }

void MergeCenter::startMerge(TaskInterface* task, NameSets plists, Names frames, Names textures)
{
    queue.add({ task, std::move(plists), std::move(frames), std::move(textures) });
}

pkr::PackCfg MergeCenter::configOf(const Task& job)
{
    pkr::PackCfg config;
    for (const auto& [sheet, names] : job.plists) {
        if (sheet.empty())
            config.image_files.assign(names.begin(), names.end());
        else
            config.plists.push_back({ sheet, { names.begin(), names.end() } });
    }
    config.width = config.height = job.task->getTextureMaxWH();
    config.max_size = true;
    config.output_name = job.task->getSaveFileNamePrefix();
    config.webp = job.task->useWebpTexture();
    config.scale = job.task->getMergeScale();
    return config;
}

void MergeCenter::pack(const Task& job)
{
    // Even a job without a task has to be finished, or those behind it would not get their turn.
    if (!job.task)
        return queue.finish();
    // The callback has its own copy of the job, so it does not depend on the reference staying
    // valid until the reports come.
    pkr::packImages(configOf(job), life.guard([this, job](const pkr::CallBackParam* report) {
        // Returns without finish(), because the job still has its files to write.
        if (report->status == pkr::CallBackParam::ready)
            return job.task ? dealTextureFinish(job, *report) : void();
        if (job.task && report->status == pkr::CallBackParam::written)
            job.task->dealTextureSaved(sheetNamesOf(*report), job.frames);
        else if (job.task)
            dealTextureSavedFail(job);
        queue.finish();
    }));
}

void MergeCenter::dealTextureFinish(const Task& job, const pkr::CallBackParam& report)
{
    // The old frames leave before the new sheets are cached, so that the removal cannot hit new
    // frames of the same names.
    job.task->removePreloadSpriteFrame(job.frames);
    pkr::cacheParamsImages(&report);
    job.task->finishLoadMergePlist(sheetNamesOf(report));
    job.task->mustHoldDicForNextMergeClearCache(report.dictionaries);
    job.task->notifyQuendoRefreshSprite();
    job.task->removeAppointedTextures(job.textures);
}

// A full disk rarely mends itself, so the job waits behind the others and is given up in the end.
void MergeCenter::dealTextureSavedFail(Task job)
{
    job.task->onSheetsNotWritten();
    // The count travels with this copy of the job: failures 1 and 2 lead to another attempt, the
    // third to the log.
    if (++job.failures == mostAttempts)
        return os::log(
            os::LogError, "merge", job.task->getSaveFileNamePrefix() + " cannot be written; the source sheets stay in use");
    // The number gives each timer a key of its own, so two jobs that wait at the same time do not
    // share one.
    vestra::Director::getInstance()->getScheduler()->schedule(
        [this, job](float) { queue.add(job); }, this, 0, 0, pauseBeforeRetry, false, "retry" + std::to_string(++retries));
}

}
