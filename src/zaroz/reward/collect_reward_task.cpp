/*
 * Passes reward messages on to the callback and strikes off what has arrived. Every flight must be
 * added before the first arrival, or the end of all is told too early.
 */
#include "src/zaroz/reward/collect_reward_task.h"

#include <algorithm>

namespace kivcomps {

void RCCollectRewardTask::tell(CollectMess mess, const PropRewardData& data) const
{
    if (callback)
        callback(mess, data);
}

void RCCollectRewardTask::Notification(
    const std::string& batch, const std::string& order, CollectMess mess, const PropRewardData& data)
{
    const bool isArrival = mess == CollectMess::PropCollectRewardEnd || mess == CollectMess::CoinCollectRewardEnd;
    if (isArrival || mess == CollectMess::CoinReachCollectEnd)
        tell(mess, data);
    if (!isArrival)
        return;
    // Comes before the check, so that the last arrival finds the map empty.
    swapTasks(batch, order);
    if (pending.empty())
        tell(CollectMess::AllCollectRewardEnd, {});
}

// Erases every entry equal to the order: of "a", "a", "b", one call for "a" leaves "b". An emptied
// batch must go too, since pending.empty() decides whether all is done.
void RCCollectRewardTask::swapTasks(const std::string& batch, const std::string& order)
{
    const auto found = pending.find(batch);
    if (found != pending.end() && std::erase(found->second, order) > 0 && found->second.empty())
        pending.erase(found);
}

}
