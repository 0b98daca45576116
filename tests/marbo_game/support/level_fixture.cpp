/*
 * Gives a test a blank player, a stage and a level system that can be launched repeatedly, then
 * plays the board and reads it back. The group and the fake scenes have to be chosen before
 * launch(), which reads the group and builds the system. The board helpers need a running level,
 * as they reach its controller through the system. Saved values are wiped when the fixture is made
 * and when it ends, not in launch(), so a second launch finds what the first one stored.
 */
#include "tests/marbo_game/support/level_fixture.h"

#include "platform/base/singleton.h"
#include "platform/engine/file/user_defaults.h"
#include "src/kiv_core/json/json_values.h"
#include "src/marbo_game/ab_test/kiv_ab_test.h"
#include "src/quendo/script/bt_manger.h"
#include "src/quendo/script/zappet_bt_loader.h"
#include "src/tullo/config/levels_config_loader.h"
#include "src/tullo/play/game_controller.h"
#include "tests/support/board/fake_board_scenes.h"

using vestra::Node;

namespace z5 {
namespace {

// Saved keys, singletons and the two static configurations are cleared separately; whatever stayed
// behind would carry over into the next test.
void forgetPlayer()
{
    for (const char* key : { "abtest_now_group_id", "abtest_first_group_id", "quob_velt_data_center_in_game_20241206" })
        vestra::UserDefaults::getInstance()->deleteValueForKey(key);
    vestra::UserDefaults::getInstance()->deleteValueForKey(tullo::kGameDataKey);
    os::resetSingletons();
    tullo::LevelsConfigLoader::Instance() = {};
    VersionConfig::current() = {};
}

void reportAnchors(FakeScene& screen)
{
    for (const char* name : { "全屏游戏区域", "游戏动画层", "飞行动画层", "星星飞行动画层", "暂停按钮", "时间栏", "金币栏",
             "等级栏", "金片目标栏", "卡包栏", "星星栏", "连消进度栏", "弹窗层" }) {
        screen.getRootNode()->addChild(Node::create());
        screen.tell("设置程序节点", std::string(name) + "定位点", screen.getRootNode()->getChildren().back());
    }
    for (const char* name : { "道具按钮定位点1", "道具按钮定位点2", "道具按钮定位点3", "道具按钮定位点4" }) {
        // These nodes get a name because boosterButton() finds a button by the name of its parent.
        // The ones above are only reported to the scene.
        screen.getRootNode()->addChild(Node::create(), 0, name);
        screen.tell("设置程序节点", name, screen.getRootNode()->getChildren().back());
    }
}

FakeScenes::Act tellLater(const std::string& name, float seconds)
{
    // The inner callback runs after this one has returned, so it copies the name but refers to the
    // scene, which has to live until then.
    return
        [=](FakeScene& scene) { scene.getRootNode()->scheduleOnce([&scene, name](float) { scene.tell(name); }, seconds, name); };
}

std::vector<std::vector<int>> solutionOf(int level)
{
    return kivcore::jsonToIntArray2(
        kivcore::readJsonFile(tullo::LevelsConfigLoader::Instance().getLevelFilePath(level, 1))["solution"]);
}

}

LevelFixture::LevelFixture()
{
    forgetPlayer();
    tressil::zappetBtLoader::addMetaToKivLader();
    BTManger::getInstance()->startGame();
    for (auto* place : { &nodes.startButtonNode, &nodes.rootNode, &nodes.outerPanelNode }) {
        *place = Node::create();
        scene->addChild(place->get());
    }
}

LevelFixture::~LevelFixture()
{
    system = nullptr;
    scenes = nullptr;
    director->reset();
    // Comes last, so that values written under those keys during the teardown go too.
    forgetPlayer();
}

void LevelFixture::joinGroup(int group) { VersionConfig::current() = VersionConfig::only(group); }

void LevelFixture::useFakeScenes()
{
    KivABTest::getInstance();
    scenes = std::make_unique<FakeBoardScenes>();
    scenes->onRun(z5GameLayout::getKivFileName(), "游戏页面进入初始化", reportAnchors);
    scenes->onRun("JRQ_游戏加载模块_过渡动画.quendo", "加载页面进入", tellLater("加载动画进入播放完毕", 0.3F));
    scenes->onRun("JRQ_游戏加载模块_过渡动画.quendo", "加载页面退出", tellLater("加载动画退出播放完毕", 0.3F));
}

void LevelFixture::launch(LevelPhases phases)
{
    // Destroys the old system before the new one is built. Assigning the new one directly would
    // have both alive for a moment.
    system = nullptr;
    nodes.rootNode->removeAllChildren();
    settings.groupID = KivABTest::getInstance()->getCurrentGroup();
    system = std::make_unique<z5GameSystem>(std::move(phases));
    system->setUp(settings);
    system->setNodes(nodes);
}

FakeScene& LevelFixture::fake(const std::string& file) const { return (*scenes)[file]; }

FakeScene& LevelFixture::boosterButton(ItemType type) const
{
    const std::string anchor = "道具按钮定位点" + std::to_string(boosterOf(type).button);
    for (FakeScene* candidate : scenes->all()) {
        if (candidate->isOpen() && candidate->getRootNode()->getParent()->getName() == anchor)
            return *candidate;
    }
    throw std::runtime_error("no button at " + anchor);
}

tullo::GameController& LevelFixture::board() const
{
    tullo::GameController* controller = control().getSubSystems().board.getController();
    if (!controller)
        throw std::runtime_error("no level is running");
    return *controller;
}

void LevelFixture::clickBottle(int id)
{
    board().getItemPickManager()->onItemClick(board().getSortController()->getController(id));
}

void LevelFixture::playSolution(size_t from, size_t to, float secondsAPour)
{
    const auto pours = solutionOf(board().getLevelId());
    // Plays from `from` up to but not including `to`, capped at the end of the solution: 1 and 3
    // play the second and third pours. A pour is two bottle ids, clicked in turn.
    for (size_t i = from; i < std::min(to, pours.size()); ++i) {
        clickBottle(pours[i][0]);
        clickBottle(pours[i][1]);
        advance(secondsAPour);
    }
}

size_t LevelFixture::solutionLength() const { return solutionOf(board().getLevelId()).size(); }

std::string LevelFixture::bottles() const
{
    std::string text;
    for (const tullo::BoardItemModel* bottle : board().getGameModel().getBoardItems()) {
        // A bottle with colours 0, 0 and 2 followed by an empty one reads "aac||".
        for (const tullo::ItemModel* unit : bottle->getItems())
            text += static_cast<char>('a' + unit->getColor());
        text += '|';
    }
    return text;
}

}
