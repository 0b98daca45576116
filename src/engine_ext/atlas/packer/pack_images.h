// Packs frames of sheets and single pictures into as few new sheets as possible, on a worker, and writes them to files.
#pragma once

#include "src/engine_ext/atlas/packer/pack_job.h"

#include <functional>

namespace pkr {

// The callback comes later, on the engine thread: with `ready` or `measured` and at once again with `written`, or only with
// `failed` when a file could not be written. Pictures that cannot be packed are left out, so there may be no sheet at all.
void packImages(const PackCfg& config, std::function<void(CallBackParam*)> callback);

void cacheParamsImages(const CallBackParam* report); // puts ready sheets into the texture and frame caches

}
