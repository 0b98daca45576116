// Makes what is installed take effect in the running game, and describes it.
#pragma once

#include "platform/base/json.h"
#include "src/tarvik_sdk/hot_update/state.pb.h"

namespace HotUpdate {

// Puts the patches' folders in front of the package, the newest first, and takes those of uninstalled patches away.
void updateSearchPaths(const LocalState& state);

// Writes the updates that are not yet applied into the user defaults and marks them. False when there was none.
bool applyKVInfos(LocalState& state);

std::string patchSummary(const LocalState& state); // "ui:12_cfg:3"
std::string keyValueSummary(const LocalState& state); // the ids, joined by "_"
json11::Json debugView(const LocalState& state);

}
