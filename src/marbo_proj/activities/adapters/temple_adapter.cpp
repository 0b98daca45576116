/*
 * Passes questions and events between the temple system and the dig game, and turns won levels
 * into pickaxes. settle() adds them to the dig at once and remembers the number, which collect()
 * later uses for the animation alone. When the dig reports a changed count, the entry's dot and
 * the quick pass button are worked out anew.
 */
#include "src/marbo_proj/activities/adapters/temple_adapter.h"

#include "src/kiv_core/text.h"

#include <algorithm>

namespace z5 {

HiddenTempleAdapter::HiddenTempleAdapter(const ActivityRow& row, ActivityContext& context) : AdapterOf(row, context)
{
    dig.setDelegate(this);
}

void HiddenTempleAdapter::settle(const ActivitySettleParam& result)
{
    AdapterOf::settle(result);
    if (!result.won || !isActive() || !hasRunningRound())
        return;
    // With a perLevel of 2, a multiplier of 3 and a double collect, the gain is 2 * 3 * 2 = 12.
    const int gain = numberSetting("perLevel") * result.multiplier * (result.isDoubleCollect ? 2 : 1);
    pickaxesToShow += gain;
    dig.setPickaxesCount(dig.getPickaxesCount() + gain);
}

void HiddenTempleAdapter::collect(Done done)
{
    if (const int count = std::exchange(pickaxesToShow, 0); count > 0)
        system().showEfxWhileCollectingRes(count, false, std::move(done));
    else
        done();
}

void HiddenTempleAdapter::addActivityCoin(int count)
{
    dig.setPickaxesCount(dig.getPickaxesCount() + count);
    system().runtime->refreshEntry();
}

// --- For the temple ---------------------------------------------------------------------------------------------------

void HiddenTempleAdapter::onStartANewCycle()
{
    constexpr int firstPickaxes = 3;
    // Gains of the old cycle are forgotten, or collect() would still animate them in the new one.
    pickaxesToShow = 0;
    dig.reset();
    dig.setPickaxesCount(firstPickaxes);
    system().runtime->refreshEntry();
}

void HiddenTempleAdapter::quitWhileTimeOut(const std::function<void(bool)>& done)
{
    // The left time is -1 off the activity's days, so a round that was kept beyond them ends here.
    // The caller hears whether that happened.
    const bool quits = hasRunningRound() && getLeftTime() < 0;
    if (quits)
        system().endRound();
    done(quits);
}

// Until the guide has been played the gems lie where the file puts them, since it points at one.
void HiddenTempleAdapter::createStage(const std::string& levelFile, bool firstLoad, vestra::Node* parent)
{
    const bool isTaught = system().isPlayedGuide();
    dig.parentNodeRemoved();
    dig.createGame(levelFile, isTaught, firstLoad, isTaught && system().getStage() == 1 && dig.getPickaxesCount() > 0);
    dig.setParentNode(parent);
    updateEntryDot();
}

bool HiddenTempleAdapter::isQuickPassGame()
{
    // With 8 bricks left, 8 pickaxes are enough and 7 are not.
    return system().isInLastStage() && dig.getValidBricksCount() > 0 && dig.getPickaxesCount() >= dig.getBricksLeftInLevel();
}

void HiddenTempleAdapter::quickPassGame()
{
    if (isQuickPassGame())
        dig.breakAllBricks();
}

void HiddenTempleAdapter::onCustomEvent(const std::string& name)
{
    // Any name other than firstGuideTap reads guide2. A setting of "3,4" breaks the bricks at { 3,
    // 4 }, and one without exactly two parts breaks nothing.
    const std::vector<std::string> grid = kivcore::split(setting(name == firstGuideTap ? "guide1" : "guide2"), ",");
    if (grid.size() == 2)
        dig.breakBricks({ kivcore::leadingInt(grid[0]), kivcore::leadingInt(grid[1]) });
}

// --- For the dig game -------------------------------------------------------------------------------------------------

actlib::DigTargetInfo HiddenTempleAdapter::getTargetInfo(int objectId)
{
    return { system().getTargetWorldPosition(objectId), system().getTargetScale(objectId) };
}

void HiddenTempleAdapter::onPickaxesCountChanged(int)
{
    updateEntryDot();
    system().setQuickPassButton(isQuickPassGame());
}

void HiddenTempleAdapter::updateEntryDot()
{
    // At least one pickaxe is asked for, since with no valid bricks and no pickaxes 0 >= 0 would
    // light the dot.
    system().setIsEntryShowKivTips(dig.getPickaxesCount() >= std::max(1, dig.getValidBricksCount()));
}

}
