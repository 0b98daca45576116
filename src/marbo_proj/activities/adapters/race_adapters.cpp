#include "src/marbo_proj/activities/adapters/race_adapters.h"

namespace z5 {

void ShoppingCartRushAdapter::settle(const ActivitySettleParam& result)
{
    const actlib::ALBaseUserData& saved = *system().runtime->userData;
    const int before = saved.getCntResourcesGot();
    BannerRaceAdapter::settle(result);
    stepsToShow += saved.getCntResourcesGot() - before;
}

void ShoppingCartRushAdapter::collect(Done done)
{
    const int steps = std::exchange(stepsToShow, 0);
    steps > 0 ? system().showEfxWhileCollectingRes(steps, false, std::move(done)) : done();
}

// A lost race has no entry and is not active, but its page still has to show.
void ShoppingCartRushAdapter::popup(Outcome done)
{
    hasRunningRound() ? system().updateForPopUp(std::move(done)) : BannerRaceAdapter::popup(std::move(done));
}

}
