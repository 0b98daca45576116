#include "src/marbo_game/phases/status/status_adapter.h"

#include "src/audio/kiv_wise.h"
#include "src/marbo_game/common/game_notify.h"
#include "src/tullo/config/levels_config_loader.h"
#include "src/tullo/rules/serializer.h"

#include <algorithm>

namespace z5 {

// The offer to remove ads stands in the place of the gold sheets' bar, so it shows only in levels without gold sheets.
void z5GameStatusAdapter::onStart(const z5GameStartParams& start)
{
    isPlaying = true;
    isRestart = true; // A board that was left for the home page no longer waits.
    videoShowCount = 0;
    system.getDataInterface().setBoardLeftForHome(false);
    system.onGameStart(
        std::ranges::all_of(start.collectTypes, [](auto type) { return type > z5GameCollectType::lastGoldSheet; }));
}

void z5GameStatusAdapter::onFail(const z5GameOverParams&)
{
    isPlaying = false;
    system.onGameFail();
}

void z5GameStatusAdapter::onUserBreak(const z5GameOverParams& over)
{
    onFail(over);
    system.getDataInterface().setBoardLeftForHome(over.isBackHome);
}

void z5GameStatusAdapter::onSucceed(const z5GameOverParams& over)
{
    constexpr int firstPlayPercentIndex = 18;
    isPlaying = false;
    system.onGameSucceed();
    const double share = static_cast<double>(getFirstPlaySucceedCount()) / std::max(over.levelID, 1);
    host().setCustomInt(firstPlayPercentIndex, static_cast<int>(share * 100));
}

// The window has no way home, so it does not ask a player who has chosen to go there. The start button takes up the board.
void z5GameStatusAdapter::showContinueWindow()
{
    const int level = getLevelID();
    const bool hasBoard
        = level > tullo::LevelsConfigLoader::Instance().getTutorialCount() && tullo::Serializer::canDeserialize(level);
    if (hasBoard && !system.getDataInterface().isBoardLeftForHome())
        createContinueWindow();
}

void z5GameStatusAdapter::tryShowVideoAD(vestra::Node*, z5GameADType type, Done onReward, Done onFailed, Done onNoVideo)
{
    auto countAndReward = [this, onReward = std::move(onReward)] {
        ++videoShowCount;
        if (onReward)
            onReward();
    };
    host().tryShowVideoAD(type, lifetime.guard(countAndReward), std::move(onFailed), std::move(onNoVideo));
}

void z5GameStatusAdapter::onPlaced()
{
    system.setNodes({
        .popupLayer = nodes.popupLayer,
        .startButton = nodes.startButtonNode,
        .timer = nodes.timeBar,
        .coinBar = nodes.coinBar,
        .levelLabel = nodes.levelBar,
        .noAdButton = nodes.goldSheetBar,
    });
}

void z5GameStatusAdapter::onClickEntry() { notify().onBeforeStartTasksOuter(); }

bool z5GameStatusAdapter::getMusicEnable() { return KivWise::getInstance()->isBGMEnable(); }

}
