// Tells the engine thread which files a successful hot update has changed. The search paths lead to the new ones by then.
#pragma once

#include "platform/engine/object/callbacks.h"

#include <string>
#include <vector>

namespace HotUpdate {

// The names are relative to the package, as in "ad_worth_event.json". A run that changed nothing is not told.
vestra::Signal<const std::vector<std::string>&>& updatedFiles();

vestra::Connection whenFileUpdated(const std::string& name, std::function<void()> reload);

}
