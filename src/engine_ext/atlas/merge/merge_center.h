// Has the sheets of one task after another packed, and tells each task when its sheets are in the caches and on the disk.
#pragma once

#include "platform/engine/object/callbacks.h"
#include "src/engine_ext/atlas/merge/merge_utils.h"
#include "src/engine_ext/atlas/merge/serial_queue.h"
#include "src/engine_ext/atlas/packer/pack_job.h"

namespace mtp {

class TaskInterface : public vestra::Watchable {
public:
    virtual ~TaskInterface() = default;

    virtual std::string getSaveFileNamePrefix() = 0;
    virtual float getMergeScale() = 0;
    virtual int getTextureMaxWH() { return 4096; }
    virtual bool useWebpTexture() { return true; }

    // In the order of the calls. The new sheets enter the caches after the first.
    virtual void removePreloadSpriteFrame(const Names& frames) = 0;
    virtual void finishLoadMergePlist(const Names& sheetNames) = 0;
    virtual void mustHoldDicForNextMergeClearCache(const std::vector<vestra::ValueMap>& /*sheets*/) { }
    virtual void notifyQuendoRefreshSprite() = 0;
    virtual void removeAppointedTextures(const Names& textures) = 0;
    virtual void dealTextureSaved(const Names& sheetNames, const Names& frames) = 0;

    virtual void onSheetsNotWritten() = 0; // in place of all the above, for each attempt that fails
};

class MergeCenter {
public:
    static MergeCenter* getInstance();
    ~MergeCenter();

    // `plists` has the frames to take from each sheet, and the single pictures under the empty name.
    // The last two sets are only handed back to the task.
    void startMerge(TaskInterface* task, NameSets plists, Names frames = {}, Names textures = {});

private:
    struct Task {
        vestra::Watched<TaskInterface> task;
        NameSets plists;
        Names frames, textures;
        int failures = 0;
    };

    static pkr::PackCfg configOf(const Task& job);
    void pack(const Task& job);
    static void dealTextureFinish(const Task& job, const pkr::CallBackParam& report);
    void dealTextureSavedFail(Task job);

    SerialQueue<Task> queue { [this](const Task& job) { pack(job); } };
    int retries = 0;
    vestra::Lifetime life;
};

}
