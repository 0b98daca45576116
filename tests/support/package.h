// The built content package, for tests that play in it. Their folder's CMakeLists.txt says add_dependencies(test_NAME content).
#pragma once

#include "platform/base/device.h"

struct ContentPackage {
    ContentPackage();
    ~ContentPackage();
};
