// All that the hot update knows, and the two files that keep it. It belongs to the thread that runs the update.
#pragma once

#include "src/tarvik_sdk/hot_update/state.pb.h"

#include <functional>
#include <mutex>

namespace HotUpdate {

class Progress {
public:
    using Observer = std::function<void(const DownloadState&)>;

    Progress(std::string dataDir, Observer observer) : dataDir(std::move(dataDir)), observer(std::move(observer)) { }

    void restore();
    void store(); // writes nothing without a data folder
    void notify() const { observer(run); }
    void checkpoint(); // stores and notifies
    bool fail(const std::string& message); // sets the stage to Error; always false

    LocalState lastStoredLocalState() const; // Any thread may ask, also during a run.

    const std::string dataDir;
    DownloadState run;
    LocalState local;

private:
    void dropFoldersOutsideDataDir();

    Observer observer;
    mutable std::mutex mutex; // for the copy below
    LocalState storedLocal;
};

}
