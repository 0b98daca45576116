/*
 * Collects named answers and reports once whether they all succeeded, or false at the timeout. A
 * set onOver marks a running wait.
 */
#include "src/guild/team_event/server_wait.h"

#include "platform/engine/action/scheduler.h"
#include "platform/engine/scene/director.h"

namespace guild {

void ServerWait::start(std::set<std::string> answers, std::function<void(bool)> whenOver)
{
    cancel();
    missing = std::move(answers);
    hasFailed = false;
    onOver = std::move(whenOver);
    vestra::Director::getInstance()->getScheduler()->schedule([this](float) { end(false); }, this, patience, false, "timeOut");
}

void ServerWait::hear(const std::string& answer, bool isSuccess)
{
    // Repeated or unexpected answers are ignored. A failure is noted, but the wait goes on for the
    // rest.
    if (!awaits(answer))
        return;
    missing.erase(answer);
    hasFailed |= !isSuccess;
    if (missing.empty())
        end(!hasFailed);
}

void ServerWait::cancel()
{
    if (std::exchange(onOver, nullptr))
        vestra::Director::getInstance()->getScheduler()->unscheduleAll(this);
}

void ServerWait::end(bool allSucceeded)
{
    // The callback is copied and the wait cancelled first, so that the callback can start a new
    // wait.
    const std::function<void(bool)> whenOver = onOver;
    cancel();
    whenOver(allSucceeded);
}

}
