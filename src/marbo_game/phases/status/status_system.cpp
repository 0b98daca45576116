/*
 * Keeps the player's level and count of first-try wins in a saved record, and shows them through
 * script scenes that are opened under anchor nodes. The anchors must be set before a scene is
 * shown. At home the start button is opened, refreshed and closed; in a level, onGameStart()
 * brings up the bars and onGameQuit() takes them down. Variables are set on a scene before the
 * script event that uses them is run.
 */
#include "src/marbo_game/phases/status/status_system.h"

#include "platform/engine/scene/node.h"
#include "src/marbo_game/common/scene_helpers.h"
#include "src/zaroz/tools/lib_texture.h"

#include <algorithm>

using kivutils::ScriptCall;
using kivutils::ScriptScene;

namespace z5 {

namespace {

// Both callers close their scenes first. Keep that order, so that no picture is removed while a
// scene may still show it.
void releaseStatusSheet() { _LibTexture.removeTexture("JRQ_游戏状态模块_图片资源.plist", true); }

}

// --- The place in the row of levels -----------------------------------------------------------------------------------

Imp_data_status::Imp_data_status()
    : PhaseRecord("2024_12_20_10_15_StatusModuleData",
        { { "levelID", &levelID }, { "firstPlaySucceedCount", &firstPlaySucceedCount }, { "isThisLevelFail", &thisLevelFail },
            { "isBoardLeftForHome", &boardLeftForHome } })
{
}

void Imp_data_status::initByString(const std::string& text)
{
    // Cleared first, because the record may already hold values from an earlier load that the text
    // does not overwrite.
    levelID = firstPlaySucceedCount = 0;
    thisLevelFail = boardLeftForHome = false;
    PhaseRecord::initByString(text);
    // Levels count from 1, so a text without a level, which leaves 0 here, leads to level 1.
    levelID = std::max(levelID, 1);
}

void Imp_data_status::handleInvalidLevelId(int tutorialLevelNum)
{
    // With three tutorial levels, a stored 2 or 3 goes back to 1, while 4 stays. This changes the
    // record alone and does not refresh the start button.
    if (levelID <= tutorialLevelNum)
        setLevelID(1);
}

void StatusSystem::setNodes(const StatusSystemNodes& anchors)
{
    nodes = anchors;
    // The timer keeps its own handles to its anchors, so it must be told whenever they are
    // replaced.
    levelTimer.setNodes(nodes.timer.get(), nodes.popupLayer.get());
}

void StatusSystem::setLevelID(int level)
{
    record.setLevelID(level);
    startButton.set("P-关卡数", level);
    startButton.run("关卡按钮状态更新");
}

// --- At home ----------------------------------------------------------------------------------------------------------

void StatusSystem::showButtonView()
{
    // The streak belongs to the scene of the label's node and not to the button, so it is set
    // there when the script hands over that node.
    auto showStreak
        = [this](const ScriptCall& call) { ScriptScene::of(call.node).set("P-连胜数", delegate.getWinStreakCount()); };
    startButton = openCentred(nodes.startButton.get(), "JRQ_游戏状态模块_按钮_主游戏入口.quendo",
        {
            { "关卡进入按钮点击", [this] { delegate.onClickEntry(); } },
            { "设置程序节点", "连胜标签", showStreak },
        });
    startButton.set("P-关卡难度", difficultyName(delegate.getHardLevel()));
    startButton.set("P-关卡数", getLevelID());
    startButton.set("P-是否有连胜", delegate.hasWinStreak());
    if (delegate.hasWinStreak())
        startButton.run("设置程序节点");
    // Comes last, because its state update needs the variables that are set above.
    updateMainButton();
}

void StatusSystem::updateMainButton()
{
    startButton.set("P-是否有双倍", delegate.getIsDouble());
    startButton.run("关卡按钮状态更新");
}

void StatusSystem::playCollectAni()
{
    startButton.run("关卡按钮奖励物收集动画", {}, { { "关卡难度", difficultyName(delegate.getHardLevel()) } });
}

void StatusSystem::destoryButtonView()
{
    startButton.close();
    releaseStatusSheet();
}

// --- In a level -------------------------------------------------------------------------------------------------------

// A level may follow another without a quit between them, so whatever is there already is used again.
void StatusSystem::onGameStart(bool hasRoomForNoAdButton)
{
    createOrRefreshCoinBar();
    createOrRefreshLevelLabel();
    onMusicEventChange("游戏开始");
    levelTimer.onGameStart();
    // The close matters when one level follows another: a button from the level before must go if
    // there is no room now or the ads have been removed.
    if (hasRoomForNoAdButton && !delegate.isNoAD())
        initNoAdButton();
    else
        noAdButton.close();
}

void StatusSystem::createOrRefreshCoinBar()
{
    coinBar = openCentred(nodes.coinBar.get(), "JRQ_游戏状态模块_金币栏.quendo");
    coinBar.set("P-持有金币数", delegate.getCoinCount());
    coinBar.run("初始化");
}

void StatusSystem::onGameSucceed()
{
    // The flag stays set from a loss until the next win. Lose level 6 and then win it, and the
    // count stays; win level 7 at the first try, and it rises by one. The flag must therefore be
    // read before it is cleared.
    if (!record.isThisLevelFail())
        record.triggerFirstPlaySucceed();
    record.setThisLevelFail(false);
    onMusicEventChange("游戏成功");
}

void StatusSystem::onGameQuit()
{
    // The music scene has to hear of the quit before the loop closes it.
    onMusicEventChange("游戏退出");
    for (ScriptScene* scene : { &music, &noAdButton, &levelLabel, &coinBar })
        scene->close();
    levelTimer.destoryTimerLabel();
    record.handleInvalidLevelId(delegate.getVariants().tutorialLevelNum);
    releaseStatusSheet();
}

void StatusSystem::createOrRefreshLevelLabel()
{
    const PhaseVariants variants = delegate.getVariants();
    if (variants.hasLeanLayout())
        return;
    const int lessons = variants.tutorialLevelNum;
    // With three lessons, level 3 shows \"1-3\" and level 4 shows \"4\". A tutorial of a single
    // level shows its plain number.
    const bool isLesson = lessons != 1 && getLevelID() <= lessons;
    levelLabel = openCentred(nodes.levelLabel.get(),
        variants.isComboEnabled ? "JRQ_游戏状态模块_等级标签栏_连击Combo.quendo" : "JRQ_游戏状态模块_等级标签栏.quendo");
    levelLabel.set("P-关卡数", isLesson ? "1-" + std::to_string(lessons) : std::to_string(getLevelID()));
    levelLabel.set("P-难度等级", difficultyName(delegate.getHardLevel()));
    levelLabel.run("等级标签栏初始化");
}

void StatusSystem::initNoAdButton()
{
    noAdButton = openCentred(nodes.noAdButton.get(), "JRQ_游戏状态模块_活动入口_免广告活动.quendo",
        { { "免广告按钮点击", [this] { offerNoAds(); } } });
    noAdButton.set("P-是否有免广告按钮", true);
    noAdButton.run("游戏内免广告按钮初始化");
}

void StatusSystem::offerNoAds()
{
    // The ads may have been removed since the button was shown, so this is asked again at the
    // click.
    if (delegate.isNoAD())
        return;
    delegate.setGamePause(true);
    // The game goes on when the window closes, whatever the player chose. The button goes only if
    // the ads are now gone.
    delegate.showRemoveADWindow(lifetime.guard([this] {
        delegate.setGamePause(false);
        if (delegate.isNoAD())
            noAdButton.close();
    }));
}

void StatusSystem::onMusicEventChange(const std::string& event)
{
    music = ScriptScene::openOnce(nodes.popupLayer.get(), "JRQ_游戏状态模块_接口_背景音乐.quendo");
    music.set("P-事件名", event);
    music.run("背景音乐状态控制");
}

}
