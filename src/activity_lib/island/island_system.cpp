/*
 * Keeps the player's place on the track and hands out its rewards. takeCurrentStep() gives a free
 * step at once and leaves a priced one to the delegate; both ways end in the same closure, which
 * moves the saved step on, gives the rewards and then reports back. A round that ends passes
 * through endRound(), which first gives the free steps still open after a purchase. Writes that
 * belong together share a kv::Batch.
 */
#include "src/activity_lib/island/island_system.h"

#include "platform/store/batch.h"
#include "src/activity_lib/island/island_page.h"
#include "src/activity_lib/pages/base_entry.h"
#include "src/zaroz/tools/lib_texture.h"

#include <algorithm>
#include <ranges>

namespace actlib {

namespace {

class IslandCtlEntry : public ALBaseEntry {
    int secondsLeftToPlay() override { return static_cast<IslandCtlRuntime*>(runtime)->getLeftTime(); }

    void doBeforeExit() override
    {
        ALBaseEntry::doBeforeExit();
        _LibTexture.removeTexture("海岛宝藏活动_活动入口.plist", true);
    }
};

}

IslandUserData::StepState IslandUserData::getStepState(int step) const
{
    return step > current ? StepState::locked : step == current ? StepState::current : StepState::taken;
}

// --- The runtime ------------------------------------------------------------------------------------------------------

void IslandCtlRuntime::doAfterInit()
{
    ALBaseRuntime::doAfterInit();
    if (!isRoundRunning() || !isRoundTimeout())
        return;
    system->removeEntry();
    endRound(0);
}

bool IslandCtlRuntime::startANewCycle()
{
    const kv::Batch together;
    if (!ALBaseRuntime::startANewCycle())
        return false;
    startANewRound();
    return true;
}

void IslandCtlRuntime::endRound(Stamp stamp)
{
    const kv::Batch together;
    // Comes before the base class ends the round, because it goes on from the step that this round
    // has reached.
    giveStepsOfPurchase();
    ALBaseRuntime::endRound(stamp);
}

ALBaseEntry* IslandCtlRuntime::createEntry() { return vestra::keepForFrame(vestra::makeRef<IslandCtlEntry>()); }

void IslandCtlRuntime::showDetailPage(Done closed) { ALBaseDetailPage::show<IslandCtlDetailPage>(this, std::move(closed)); }

void IslandCtlRuntime::takeCurrentStep(const Done& taken, const Done& failed)
{
    if (!delegate)
        return failed();
    const int step = saved().getCurrentStep(), index = islandConf().getRewardIndex(step);
    // `step` is captured, not read again, so a late payment gives the rewards that were paid for,
    // wherever the track stands by then.
    const Done give = vestra::guard(this, [this, step, taken] {
        {
            const kv::Batch together;
            if (saved().getCurrentStep() == step) // A late payment may find the track begun anew.
                saved().setCurrentStep(step + 1);
            giveSilently(rewardsOf(step));
            if (!isRoundRunning())
                giveStepsOfPurchase();
        }
        taken();
    });
    // A free step is given, and `taken` called, before this method returns, so the caller must
    // have its own state ready.
    if (islandConf().isFree(index))
        give();
    else
        delegate->userWantToBuy(islandConf().getIAPId(index), islandConf().getRewardCost(index), 0, 0, give, failed);
}

RewardPairs IslandCtlRuntime::rewardsOf(int step) const
{
    RewardPairs rewards;
    for (const ALRewardItem& item : islandConf().paraseRewardItemAt(islandConf().getRewardIndex(step)))
        std::ranges::copy(item.parts(), std::back_inserter(rewards));
    return rewards;
}

int IslandCtlRuntime::getLeftTime() const
{
    // ALBaseDelegate is a virtual base, from which a static_cast down is not allowed. Without a
    // fitting host the -1 reads as over, and the page refuses the claim.
    auto* host = dynamic_cast<IslandTreasureDelegate*>(delegate.get());
    return host ? host->getLeftTime() : -1;
}

void IslandCtlRuntime::giveStepsOfPurchase()
{
    const auto isFree = [this](int step) { return islandConf().isFree(islandConf().getRewardIndex(step)); };
    // `last` limits the loop to one length of the configured track. If the repeated steps were all
    // free, it would have no other end.
    const int next = saved().getCurrentStep(), last = next + islandConf().getTotalSteps();
    // Say 2 and 5 have a price and the steps around them are free. From 3, step 2 was bought, so 3
    // and 4 are given and the track stops at 5. From 2, nothing has been bought yet and nothing is
    // given.
    const bool hasBought = !std::ranges::all_of(std::views::iota(0, next), isFree);
    for (int step = next; hasBought && isFree(step) && step < last; step++) {
        saved().setCurrentStep(step + 1);
        giveSilently(rewardsOf(step));
    }
}

// --- The system -------------------------------------------------------------------------------------------------------

IslandTreasureSystem* IslandTreasureSystem::create(const std::string& path)
{
    return assemble<IslandTreasureSystem, IslandCtlRuntime, IslandConf, IslandUserData>(path);
}

void IslandTreasureSystem::updateForPopUp(Done done)
{
    const IslandConf& conf = island().islandConf();
    // `done` is handed to the page or called here, so the caller hears back even when no page
    // opens.
    if (!isWithoutEntry() && conf.isFree(conf.getRewardIndex(island().saved().getCurrentStep())))
        runtime->showDetailPage(std::move(done));
    else
        callIfSet(done);
}

std::vector<std::pair<std::string, std::string>> IslandTreasureSystem::getIAPIds_2() const
{
    const IslandConf& conf = island().islandConf();
    std::vector<std::pair<std::string, std::string>> products;
    // Goes through the configured steps, not the track, so repeats add nothing. Two steps with the
    // same product give two entries.
    for (int index = 0; index < conf.getTotalSteps(); index++) {
        if (!conf.getIAPId(index).empty())
            products.emplace_back(conf.getIAPId(index), conf.getRewardCost(index));
    }
    return products;
}

}
