#include "src/marbo_proj/home/task_handler.h"

#include "src/kivutils/node_helpers.h"
#include "src/marbo_game/ab_test/kiv_ab_test.h"
#include "src/marbo_proj/ads/ad_service.h"
#include "src/marbo_proj/features/shielded_chain.h"
#include "src/tullo/config/levels_config_loader.h"
#include "src/tullo/rules/serializer.h"

#include <algorithm>

namespace z5 {

namespace {

bool willOfferToContinue()
{
    const int level = feature<IGamePlayFeature>().getMaxLevelID();
    return KivABTest::getInstance()->isContinueWndEnable() && level > tullo::LevelsConfigLoader::Instance().getTutorialCount()
        && tullo::Serializer::canDeserialize(level);
}

// The last task of a launch, so that no other popup opens over its window. An earlier popup may have led the player into a level;
// then there is nothing to ask.
Task continueTask()
{
    return instantTask("显示继续窗口", [] {
        if (!feature<INavigatorFeature>().isInGameScene())
            feature<IGamePlayFeature>().showContinueWindow();
    });
}

Task ratingTask()
{
    return Task::create("评星页面", [](TaskPtr* task) {
        feature<IMainTabFeature>().showRatedStarLayer([running = *task] { running.finishCurrentTask(""); });
    });
}

// A house ad may open when the player leaves a level. The tasks wait until it is closed, or their animations would play unseen
// behind it.
void finishAfterHouseAd(TaskPtr task)
{
    if (feature<IAdService>().isHouseAdShowing())
        kivutils::RU_addCallBack([task] { finishAfterHouseAd(task); }, 0.1F);
    else
        task.finishCurrentTask("");
}

Tasks settlementTasks(const z5GamePlayData& playData)
{
    Tasks tasks { Task::create("等待自家广告关闭", [](TaskPtr* task) { finishAfterHouseAd(*task); }) };
    const auto add = [&tasks](const std::optional<Task>& task) {
        if (task)
            tasks.push_back(*task);
    };
    add(feature<ICoinFeature>().createTaskWhenGameQuit(playData));
    // The guild's task has its place between the activities' collecting and their popups.
    const std::optional<Task> guildTask = feature<IGuildFeature>().createGuildTask(playData.hardType);
    std::ranges::for_each(feature<IActvityFeature>().getTasksOnGameQuit(guildTask), add);
    if (playData.isSucceed)
        add(ratingTask());
    add(feature<ICardFeature>().createCardGuidance());
    add(feature<ICardFeature>().createCardPreview(playData.isSucceed));
    return tasks;
}

}

void z5MainTabTaskHandler::onNavigatorFirstEnterDone()
{
    // Somebody with a saved board wants to play, and is spared the offer to remove ads.
    const bool hasSavedBoard = willOfferToContinue();
    Tasks tasks = feature<IActvityFeature>().getTasksOnGameLaunch(!hasSavedBoard);
    if (hasSavedBoard)
        tasks.push_back(continueTask());
    isLaunching = true;
    launchChain.run(tasks, lifetime.guard([this] { isLaunching = false; }));
}

void z5MainTabTaskHandler::onApplicationDidEnterForeground(const GameFlowEvent::ApplicationDidEnterForeground& event)
{
    if (event.tab == z5NavTabType::home)
        foregroundChain.run(feature<IActvityFeature>().getGameEnterForegroundTaskList());
}

void z5MainTabTaskHandler::onGameQuit(const z5GamePlayData& playData)
{
    const Tasks tasks = settlementTasks(playData);
    isSettling = true;
    settlementChain.run(tasks, lifetime.guard([this] { isSettling = false; }));
}

}
