#include "src/guild/team_event/event_rules.h"

#include "platform/base/clock.h"
#include "src/guild/core/dorl_func.h"

#include <fmt/core.h>

namespace guild {

bool TeamEventRules::showsEntry() const
{
    const bool isCurrent = isRunning() || isWaitingSettlement() || rewardKeepsEntry() || !memory.isDelayComplete();
    return isCurrent && !isShutOut() && (isJoinedGuild() || !isEnded());
}

// An event ends only when the server says so. If its end time passes before that, the countdown starts again at twelve hours.
std::string TeamEventRules::getCountdownText(int64_t now) const
{
    constexpr int64_t day = os::clock::secondsPerDay, halfDay = day / 2;
    if (isEnded())
        return "结束";
    int64_t seconds = static_cast<int64_t>(std::min<uint64_t>(event.endTime, INT64_MAX)) - now;
    if (seconds < 0)
        seconds = halfDay - -seconds % halfDay;
    const int64_t days = std::min<int64_t>(seconds / day, 365), hours = seconds % day / 3600;
    if (days < 1)
        return DorlFunc::toClockString(seconds);
    if (days >= 3)
        return fmt::format("{} days", days);
    return hours == 0 ? fmt::format("{}d", days) : fmt::format("{}d {}h", days, hours);
}

}
