/*
 * Answers a request at once if the value is there, and otherwise queues its callback and polls
 * from a timer. check() and checkReferrer() empty the whole queue when they have an answer and
 * stop their timer.
 */
#include "src/tarvik_sdk/conversion/idfa_tool.h"

#include "platform/base/singleton.h"
#include "src/tarvik_sdk/bridge/tarvik_platform.h"
#include "src/tarvik_sdk/report/report_basics.h"

#include <utility>

namespace {

constexpr int mostIdPolls = 30, mostLevelPolls = 10;

}

IDFATool* IDFATool::getInstance() { return os::singleton<IDFATool>(); }

std::string IDFATool::getIDFAForUnity() { return tarvik::userDefaults().getStringForKey("adsource_idfa_real"); }

int IDFATool::getReferrerMaxLevelSync() { return TarvikPlatform::getReferrerMaxLevel(); }

void IDFATool::getIdfa(std::function<void(const std::string&)> callback)
{
    if (const std::string id = getIDFAForUnity(); !id.empty())
        return callback(id);
    idCallbacks.push_back(std::move(callback));
    if (!idTimer.isPending())
        idTimer.every(1, [this] { check(); });
}

void IDFATool::getReferrerMaxLevel(std::function<void(int)> callback)
{
    if (const int level = getReferrerMaxLevelSync(); level >= 0)
        return callback(level);
    levelCallbacks.push_back(std::move(callback));
    if (!levelTimer.isPending())
        levelTimer.every(1, [this] { checkReferrer(); });
}

void IDFATool::check()
{
    const std::string id = getIDFAForUnity();
    // The count is not reset when the timer stops. After 30 looks without an id the callbacks stay
    // queued, and a later getIdfa() brings one more look, which can still answer them all.
    if (!id.empty() || ++idPolls >= mostIdPolls)
        idTimer.cancel();
    if (id.empty())
        return;
    // The queue is emptied first, so a callback may ask again without changing the vector that is
    // being walked.
    for (const auto& callback : std::exchange(idCallbacks, {}))
        callback(id);
}

void IDFATool::checkReferrer()
{
    const int level = getReferrerMaxLevelSync();
    if (level < 0 && ++levelPolls < mostLevelPolls)
        return;
    levelTimer.cancel();
    for (const auto& callback : std::exchange(levelCallbacks, {}))
        callback(std::max(level, -1));
}
