/*
 * Passes posted functions to the scheduler, whose header callbacks.h thus need not include.
 */
#include "platform/engine/object/callbacks.h"

#include "platform/engine/action/scheduler.h"

namespace vestra {

void Lifetime::post(std::function<void()> function) { runOnEngineThread(std::move(function)); }

}
