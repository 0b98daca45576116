/*
 * Keeps named timers as entries of the engine's scheduler, keyed by this object's address and the
 * name, so equal names in two objects do not clash.
 */
#include "src/tarvik_sdk/report/timers.h"

#include "platform/engine/action/scheduler.h"
#include "platform/engine/scene/director.h"

namespace tarvik {

namespace {

vestra::Scheduler& engineScheduler() { return *vestra::Director::getInstance()->getScheduler(); }

}

Timers::~Timers() { engineScheduler().unscheduleAll(this); }

void Timers::every(float seconds, const std::string& name, std::function<void()> tick)
{
    // Removing the old entry first makes the new one replace it, however the scheduler treats a
    // name in use.
    stop(name);
    engineScheduler().schedule([tick = std::move(tick)](float) { tick(); }, this, seconds, false, name);
}

void Timers::once(float seconds, const std::string& name, std::function<void()> tick)
{
    stop(name);
    // No interval and no repeat: the seconds are the delay before the single tick.
    engineScheduler().schedule([tick = std::move(tick)](float) { tick(); }, this, 0, 0, seconds, false, name);
}

bool Timers::isRunning(const std::string& name) { return engineScheduler().isScheduled(name, this); }

void Timers::stop(const std::string& name) { engineScheduler().unschedule(name, this); }

}
