// An empty place for the user defaults that keeps its values in memory only; see UserDefaults::setSpaceHook.
#pragma once

#include "platform/engine/file/user_defaults.h"

#include <memory>

namespace vestra {

std::unique_ptr<KeyValueSpace> createMemorySpace();

}
