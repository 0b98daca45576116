// The hot update as the SDK's core sees it.
#pragma once

#include "src/tarvik_sdk/services.h"

namespace HotUpdate {

std::unique_ptr<tarvik::HotUpdateService> createService();

}
