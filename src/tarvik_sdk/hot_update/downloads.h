// Fetches the files of the offered patches, each patch into a folder of its own, and unpacks the archives among them.
// The folder's name depends only on the patch and its version, so a later run goes on where an earlier one was cut off.
#pragma once

#include "src/tarvik_sdk/hot_update/progress.h"

#include <atomic>

namespace HotUpdate {

struct DownloadRules {
    const std::atomic<bool>& cancelled;
    double secondsForFile;
    uint64_t largestFile; // unpacked
};

// Ends in DownloadResourcesComplete, in HotUpdateComplete when nothing was offered, or in Error at the first patch that fails.
void downloadResources(Progress& progress, const DownloadRules& rules);

}
