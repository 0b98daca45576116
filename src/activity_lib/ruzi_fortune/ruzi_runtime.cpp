/*
 * Takes the price of a spin, turns its symbols into winnings and moves the track on by the bones
 * won. All of this is settled in one batch before `spin` returns, so the page only has to show the
 * result. Coins and the other rewards of the steps go to the owed list until handOver gives them;
 * dog coins and free spins are credited at once.
 */
#include "src/activity_lib/ruzi_fortune/ruzi_runtime.h"

#include "platform/store/batch.h"
#include "src/activity_lib/ruzi_fortune/views/ruzi_entry.h"
#include "src/activity_lib/ruzi_fortune/views/spin_page.h"
#include "src/kiv_core/text.h"

#include <algorithm>

using kivcore::leadingInt;

namespace actlib {

namespace {
constexpr int freeSpinsOfJackpot = 3;
constexpr int statOfBones = 9, statOfStepZero = 21;
}

// --- The round --------------------------------------------------------------------------------------------------------

bool RuziCtlRuntime::startANewRound()
{
    // The new round and its entry coins are saved together. A refused start gives no coins.
    const kv::Batch together;
    if (!ALBaseRuntime::startANewRound())
        return false;
    saved().someResourcesGot(ruziConf().getEntryDogCoins());
    return true;
}

// --- Spinning ---------------------------------------------------------------------------------------------------------

void RuziCtlRuntime::addDogCoins(int count)
{
    saved().someResourcesGot(count);
    // addBones also calls this with 0 when no step paid dog coins, and that isn't worth a report.
    if (count > 0)
        report(BehavStat::tokensCollected, count);
}

std::optional<Spin> RuziCtlRuntime::spin(bool isFree, std::optional<SpinResult> fixed)
{
    const kv::Batch together;
    // The track is checked first, so that a finished one costs nothing. Paying must come before
    // winningsOf, because it may lower the stage that sets the factor.
    if (isTrackFinished() || !payForSpin(isFree))
        return {};
    const int drySpins = saved().getCntWithoutBigReward();
    Spin made = winningsOf(fixed ? *fixed : generateSort(ruziConf().odds(), drySpins));
    // A fixed result leaves the count of dry spins alone. After a drawn one, 7 becomes 8, or 0 for
    // three alike.
    if (!fixed)
        saved().setCntWithoutBigReward(made.outcome == SpinClass::threeAlike ? 0 : drySpins + 1);
    // It adds, so the 0 of an ordinary spin changes nothing.
    saved().setFreeCnt(made.freeSpins);
    if (made.coins > 0)
        owed::add(conf->withPictures({ { "coin", std::to_string(made.coins) } }));
    // Each reel is reported by itself, while the track gets the sum in one go.
    for (const int bones : made.bones) {
        if (bones > 0)
            report(statOfBones, bones);
    }
    if (made.allBones() > 0)
        made.dogCoins = addBones(made.allBones());
    return made;
}

void RuziCtlRuntime::handOver(const std::string& kind, const std::string& count)
{
    const kv::Batch together;
    // Kind and count must be the ones the reward was owed with, or the entry to remove won't
    // match.
    owed::remove(conf->withPictures({ { kind, count } }));
    delegate->giveRewardSilently(kind, count);
}

bool RuziCtlRuntime::payForSpin(bool isFree)
{
    // A free spin leaves the stage as it is, so its winnings are still multiplied by the factor of
    // that stage.
    if (isFree) {
        if (saved().getFreeCnt() < 1)
            return false;
        saved().setFreeCnt(-1);
        return true;
    }
    // Goes down to the first stage the player can pay. With prices 1, 2 and 5, stage 3 and 3 dog
    // coins, 5 is too much and 2 fits: stage 2 is saved and 1 coin stays.
    for (int stage = saved().getRewardTimesStage(); stage >= 1; stage--) {
        if (const int price = ruziConf().getRewardTimes(stage); price <= saved().getCntResourcesGot()) {
            saved().setRewardTimesStage(stage);
            saved().someResourcesGot(-price);
            return true;
        }
    }
    return false;
}

Spin RuziCtlRuntime::winningsOf(const SpinResult& result) const
{
    const RuziConf& table = ruziConf();
    // A "cnt" of 4 at a factor of 5 gives 20. A negative amount becomes 0.
    const auto amount = [&, times = table.getRewardTimes(saved().getRewardTimesStage())](int symbol, const char* name) {
        return std::max(0, leadingInt(table.getJackPotParam(symbol, name)) * times);
    };
    Spin made { result };
    // Without three alike, every reel with a "normal" symbol pays its own bones, and the other
    // symbols pay nothing.
    if (result.outcome != SpinClass::threeAlike) {
        std::ranges::transform(result.symbols, made.bones.begin(),
            [&](int symbol) { return table.getJackPotParam(symbol, "type") == "normal" ? amount(symbol, "cnt") : 0; });
        return made;
    }
    const int symbol = result.symbols[0];
    const std::string& type = table.getJackPotParam(symbol, "type");
    // The whole win goes into one entry, so it is added and reported once and not for each reel.
    if (type == "normal")
        made.bones[1] = amount(symbol, "bigReward");
    else if (type == "coin")
        made.coins = amount(symbol, "cnt");
    else if (type == "free")
        made.freeSpins = freeSpinsOfJackpot;
    return made;
}

int RuziCtlRuntime::addBones(int count)
{
    int bones = saved().getCurBoneCnt() + count, dogCoins = 0;
    // One win can fill several steps. With 8 bones saved, 5 won and steps of 10 and 6, 13 - 10
    // leaves 3; the first step pays, and 3 bones stay for the second.
    for (int step = saved().getStepIndex(); !isTrackFinished() && bones >= ruziConf().getStepBoneCnt(step); step++) {
        bones -= ruziConf().getStepBoneCnt(step);
        for (const auto& [kind, amount] : ruziConf().paraseRewardItemAt(step).parts()) {
            // Dog coins are summed up and credited after the loop, not owed. The sum is returned
            // so that the spin can show it.
            if (kind == dogCoinKind)
                dogCoins += leadingInt(amount);
            else
                owed::add(conf->withPictures({ { kind, amount } }));
        }
        saved().updateStepIndex(step + 1);
        report(statOfStepZero + step, 0);
    }
    // Bones left over at the end of the track are dropped.
    saved().setCurBoneCnt(isTrackFinished() ? 0 : bones);
    addDogCoins(dogCoins);
    return dogCoins;
}

// --- Pages ------------------------------------------------------------------------------------------------------------

ALBaseEntry* RuziCtlRuntime::createEntry() { return vestra::keepForFrame(vestra::makeRef<RuziCtlEntry>()); }

void RuziCtlRuntime::showDetailPage(Done closed) { ALBaseDetailPage::show<RuziCtlDetailPage>(this, std::move(closed)); }

void RuziCtlRuntime::showClaimPopup(const RewardPairs& rewards, const Done& done, bool thenSettle, bool thenEndRound)
{
    // Holds a reference to the runtime, which thus lives until the page has finished. `done` runs
    // after the settling page is asked for and before the round ends.
    const auto finish = [self = vestra::RefPtr(this), done, thenSettle, thenEndRound] {
        if (thenSettle)
            self->showSetlePage();
        callIfSet(done);
        if (thenEndRound)
            self->endRoundAndLeave();
    };
    const kv::Batch together;
    saved().saveRewardData({});
    showClaimPage(conf->getPageResName("rewardPage"), rewards, finish,
        [&rewards](const ScriptScene& scene) { scene.set("P-奖励物数量", rewards.size()); });
}

}
