/*
 * Adapts the entry, start page and detail page of a race. The entry compares the prize state it
 * last showed with the current one whenever its time label is updated. The start page fills its
 * prize slots from the reward for first rank, while the detail page adjusts the list's size and
 * scrolling and tells the host when a prize is taken.
 */
#include "src/activity_lib/stars_rush/stars_rush_runtime.h"

#include "src/activity_lib/pages/base_entry.h"
#include "src/activity_lib/race/race_page.h"
#include "src/activity_lib/stars_rush/stars_rush_system.h"

namespace actlib {

namespace {

class StarsRushCtlEntry : public ALBaseEntry {
    void setZappetVars() override
    {
        ALBaseEntry::setZappetVars();
        scene.set("P-是否可领取", showsPrize = isFirstPrizeWaiting());
    }

    int showTimeLeft(vestra::Node* label) override
    {
        // A prize can start to wait merely because time runs out, so the countdown is used to
        // notice it. Comparing with the last shown state avoids a refresh at every update.
        if (showsPrize != isFirstPrizeWaiting())
            refresh();
        return ALBaseEntry::showTimeLeft(label);
    }

    bool isFirstPrizeWaiting() const
    {
        // The bots are tested first, so the player's rank is not asked for before there are any.
        return runtime->bots && runtime->isRoundRunning() && runtime->isRoundTimeout() && rankOfPlayer(*runtime) == 1
            && !runtime->userData->isRewardClaimed();
    }

    bool showsPrize = false;
};

class StarsRushCtlDetailPage : public PPCtlDetailPage {
    ScriptTable answers() override
    {
        return ScriptTable { { "弹框屏蔽按钮被点击", [this] { pageClicked(false); } } } + PPCtlDetailPage::answers();
    }

    // The list hangs from its upper edge. A long one reaches down to the foot of the page.
    void doAfterDisplayed() override
    {
        constexpr int playersOfLongList = 6;
        if (scrollArea && runtime->conf->getPlayersCnt() >= playersOfLongList)
            scrollArea->setContentSize({ scrollArea->getContentSize().width, scrollArea->getPosition().y });
        PPCtlDetailPage::doAfterDisplayed();
        awaitingRank = false; // This race does not report a wait that was given up.
    }

    void showAllPlayers() override
    {
        PPCtlDetailPage::showAllPlayers();
        if (botsList)
            botsList->tips().setTableViewScrollable(false);
    }

    void onPrizeTaken() override
    {
        // StarsRushDelegate inherits its base virtually, so a static_cast cannot go down to it. A
        // host of another type is passed over.
        if (auto* host = dynamic_cast<StarsRushDelegate*>(delegate.get()))
            host->onClaimRewards();
    }
};

}

ALBaseEntry* StarsRushCtlRuntime::createEntry() { return vestra::keepForFrame(vestra::makeRef<StarsRushCtlEntry>()); }

void StarsRushCtlRuntime::showStartupPage(Outcome done)
{
    constexpr size_t prizeSlots = 3;
    const auto page = vestra::makeRef<StartupPage>(this, std::move(done));
    page->ownRows = { { "点击提示", [this] { showInfoPage(); } } };
    // The index is captured by value, as the rows run after the loop has ended. Names count from 1
    // and prize parts from 0, so the third row shows part 2.
    for (size_t i = 0; i < prizeSlots; i++)
        page->ownRows.emplace_back(
            "奖励物" + std::to_string(i + 1), [this, i](const ScriptScene& slot) { updateSubZappetVars(slot, i); });
    page->show();
}

void StarsRushCtlRuntime::setZappet4StartupPage(const ScriptScene& page)
{
    page.set("P-是否结束", yesOrNo(system->hasFinished()));
}

void StarsRushCtlRuntime::showDetailPage(Done closed)
{
    startupPageWanted = detailPageWanted = false;
    ALBaseDetailPage::show<StarsRushCtlDetailPage>(this, std::move(closed));
}

void StarsRushCtlRuntime::updateSubZappetVars(const ScriptScene& slot, size_t index) const
{
    constexpr PrizeWords words { .typeOfLives = "道具", .typeOfUnknown = "金币", .gradeOfWildCard = "万能" };
    const RewardPairs prize = conf->getRewardItemForRank(1).content;
    // A slot beyond the prize's parts shows one coin: with two parts, index 2 gets "coin" and "1".
    const auto [kind, count] = index < prize.size() ? prize[index] : RewardPairs::value_type("coin", "1");
    words.describe(slot, *conf, kind, count);
}

}
