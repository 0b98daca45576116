/*
 * Gives all behaviour trees one clock and one table of text variables. After startGame the
 * scheduler calls update for each frame, which passes the frame count and the elapsed seconds on
 * to the workspace.
 */
#include "src/quendo/script/bt_manger.h"

#include "platform/base/clock.h"
#include "platform/behaviour/workspace.h"
#include "platform/engine/action/scheduler.h"
#include "platform/engine/scene/director.h"

namespace workspace = tressil::workspace;

BTManger* BTManger::getInstance()
{
    static auto* instance = new BTManger;
    return instance;
}

void BTManger::startGame()
{
    frameCount = 0;
    startTime = os::clock::steadySeconds();
    vestra::Director::getInstance()->getScheduler()->schedulePerFrame(this, 0, false);
}

void BTManger::update(float dt)
{
    // Counted up before it is passed on, so the first frame after startGame is 1.
    workspace::setFramesSinceStart(++frameCount);
    updateTime(dt);
}

void BTManger::updateTime(float)
{
    // Measured from the steady clock instead of summing dt, so rounding doesn't add up.
    double elapsed = os::clock::steadySeconds() - startTime;
    workspace::setTimeSinceStart(elapsed);
    workspace::setDoubleValueSinceStart(elapsed);
}

void BTManger::setGlobalDataVar(const std::string& name, const std::string& value) { globalVariables[name] = value; }

std::string BTManger::getGlobalDataVar(const std::string& name, ZappetErrorInfo& error) const
{
    auto found = globalVariables.find(name);
    if (found != globalVariables.end())
        return found->second;
    // Set only on a miss, which lets a caller tell a missing variable from one that holds "".
    error = { ZappetErrorInfo::NotFound, "没有找到全局变量[" + name + "]" };
    return {};
}
