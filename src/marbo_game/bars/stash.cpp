/*
 * Sets up a bar at the start of a level and takes it down again, with its timers registered under
 * the bar itself. createNode begins with destoryNode, so it can be called for one level after
 * another without old timers or scenes staying behind.
 */
#include "src/marbo_game/bars/stash.h"

#include "platform/engine/scene/director.h"
#include "platform/engine/scene/node.h"

namespace z5 {
namespace {

vestra::Scheduler& barTimers() { return *vestra::Director::getInstance()->getScheduler(); }

}

Stash::~Stash() { barTimers().unscheduleAll(this); }

void Stash::createNode(vestra::Node* barParent, vestra::Node* flightParent, bool enabled)
{
    destoryNode();
    parent = barParent;
    flyLayer = flightParent;
    isEnabled = enabled;
    count = 0;
    if (isEnabled)
        build();
}

void Stash::destoryNode()
{
    // The timers stop before the scenes they work on are closed. isEnabled is cleared last because
    // CardPackStash::tearDown still reads it.
    barTimers().unscheduleAll(this);
    tearDown();
    scene.close();
    isEnabled = false;
}

void Stash::every(float seconds, int times, const std::string& key, std::function<void()> function)
{
    // The scheduler counts the repeats after the first run, so 3 times become 2 repeats.
    const int repeats = times == vestra::Scheduler::forever ? times : times - 1;
    barTimers().schedule([function = std::move(function)](float) { function(); }, this, seconds, repeats, 0, false, key);
}

void Stash::stop(const std::string& key) { barTimers().unschedule(key, this); }

}
