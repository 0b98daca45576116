/*
 * Loads the level's screen once, collects the named anchors its script reports, and hands them to
 * the modules as LevelNodes. createLayout has to run first, since the anchors and the scene that
 * the other methods use come from it. It leaves the screen hidden; show makes it visible, sets the
 * background and starts the delayed prefetch.
 */
#include "src/marbo_game/hud/game_layout.h"

#include "platform/engine/draw/sprite.h"
#include "src/kiv_core/text.h"
#include "src/kivutils/node_parent.h"
#include "src/marbo_game/ab_test/kiv_ab_test.h"
#include "src/tullo/config/game_config_loader.h"
#include "src/zaroz/tools/lib_texture.h"

using kivutils::ScriptCall;
using kivutils::ScriptScene;
using tullo::GameConfigLoader;
using vestra::Node;

namespace z5 {
namespace {

constexpr char defaultBackground[] = "JRQ_主游戏模块_bg0.webp";
constexpr int boosterButtonCount = 4;
constexpr int enterAnimationWithSound = 2;
constexpr float secondsBeforePrefetch = 1; // The transition and the bottles' entry have ended by then.

}

// The first matching case wins: outside bag mode neither banner nor combo matters, and in bag mode
// a disabled banner hides the combo variant even if the combo is enabled.
std::string z5GameLayout::getKivFileName()
{
    const auto& config = GameConfigLoader::getInstance();
    if (!config.isBagMode())
        return "JRQ_主游戏模块_界面_游戏界面.quendo";
    if (!config.isBannerADEnabled())
        return "KIV玩法_主游戏模块_界面_游戏界面_无广告banner.quendo";
    if (KivABTest::getInstance()->isComboEnabled())
        return "KIV玩法_主游戏模块_界面_游戏界面_连击Combo.quendo";
    return "KIV玩法_主游戏模块_界面_游戏界面.quendo";
}

// The timer set in show hangs on the scene's node and captures this, so the scene is closed before
// the members go.
z5GameLayout::~z5GameLayout() { scene.close(); }

void z5GameLayout::createLayout(Node* root)
{
    const auto takeAnchor = [this](const ScriptCall& call) {
        // An anchor is emptied before it is recorded, so that nothing placed in the scene file
        // remains beneath what the modules add.
        if (call.node)
            call.node->removeAllChildren();
        anchors.set(call.value, call.node);
    };
    // The script's value is a shift, not a position: a bar at y 100 with the value -20 ends at 80.
    const auto moveBottomBar = [](const ScriptCall& call) {
        if (call.node)
            call.node->setPositionY(call.node->getPositionY() + static_cast<float>(kivcore::leadingDouble(call.value)));
    };
    parent = root;
    scene
        = ScriptScene::openOnce(root, getKivFileName(), { { "设置程序节点", takeAnchor }, { "设置底部UI位置", moveBottomBar } });
    scene.set("P-当前平台", "安卓");
    // Has to come before the offsets below, which need the anchors the script has reported.
    scene.run("游戏页面进入初始化");
    destoryGameView();

    // The test is for a result, not for a value other than zero: an offset of 0 is saved too,
    // while nullopt leaves the configuration as it is. The second pass measures the layout without
    // the collect area.
    if (const auto offset = centringOffset(""))
        GameConfigLoader::getInstance().saveBoardItemsNodeDeltaY(*offset);
    if (const auto offset = centringOffset("_无收集区域"))
        GameConfigLoader::getInstance().saveBoardItemsNodeDeltaYWithoutCollectArea(*offset);
}

// How far the game area must move up to stand in the middle between the two bars. Nothing when it does not fit there.
std::optional<float> z5GameLayout::centringOffset(const std::string& anchorSuffix) const
{
    const Node* area = anchors.get("游戏区域定位点" + anchorSuffix);
    const Node* areaTop = anchors.get("游戏区域上边沿" + anchorSuffix);
    const Node* topBar = anchors.get("顶部栏下边沿" + anchorSuffix);
    // Takes no suffix, because both layouts share the bottom bar.
    const Node* bottomBar = anchors.get("底部栏上边沿");
    if (!area || !areaTop || !topBar || !bottomBar)
        return std::nullopt;

    const float top = kivutils::worldPosition(topBar).y;
    const float bottom = kivutils::worldPosition(bottomBar).y;
    // The distance from the area's anchor to its upper edge is half its height. With the bars at
    // 1000 and 200, a half of 300 needs 800 and fits; a half of 400 would reach 1000 and counts as
    // not fitting.
    if (top <= bottom + 2 * (areaTop->getPositionY() - area->getPositionY()))
        return std::nullopt;
    const auto middle = static_cast<float>((top - bottom) * 0.5 + bottom);
    // The middle, 600 for bars at 1000 and 200, is brought into the parent's space, since the
    // offset is added to a local position. If it becomes 500 there and the area stands at 450, the
    // result is 50.
    return area->getParent()->convertToNodeSpace({ kivutils::worldPosition(area).x, middle }).y - area->getPositionY();
}

LevelNodes z5GameLayout::getPosNodes(const z5GameSystemNodes& hostNodes) const
{
    LevelNodes nodes { hostNodes };
    nodes.popupLayer = getWindowParent();
    nodes.board = anchors.get("全屏游戏区域定位点");
    nodes.animationLayer = anchors.get("游戏动画层定位点");
    nodes.flyLayer = anchors.get("飞行动画层定位点");
    nodes.starFlyLayer = anchors.get("星星飞行动画层定位点");
    nodes.pauseButton = anchors.get("暂停按钮定位点");
    nodes.timeBar = anchors.get("时间栏定位点");
    nodes.coinBar = anchors.get("金币栏定位点");
    nodes.levelBar = anchors.get("等级栏定位点");
    nodes.goldSheetBar = anchors.get("金片目标栏定位点");
    nodes.cardPackBar = anchors.get("卡包栏定位点");
    nodes.starBar = anchors.get("星星栏定位点");
    nodes.comboBar = anchors.get("连消进度栏定位点");
    // The anchors are numbered from 1, the vector from 0. An entry is added for each number, found
    // or not, so that a button keeps its index.
    for (int button = 1; button <= boosterButtonCount; ++button)
        nodes.boosterButtons.emplace_back(anchors.get("道具按钮定位点" + std::to_string(button)));
    return nodes;
}

void z5GameLayout::show(const std::string& background)
{
    if (scene) {
        scene.node()->setVisible(true);
        scene.node()->scheduleOnce([this](float) { prefetch.start(); }, secondsBeforePrefetch, "prefetch");
    }
    scene.set("P-是否播放入场音效", GameConfigLoader::getInstance().enterAnimationVersion() == enterAnimationWithSound);
    scene.run("UI栏初始化");

    for (const char* name : { "背景图片", "背景图片2" }) {
        if (auto* sprite = dynamic_cast<vestra::Sprite*>(anchors.get(name))) {
            // A new texture can bring its own size, so the old one is put back and the background
            // goes on filling the same space.
            const vestra::Size size = sprite->getContentSize();
            sprite->setTexture(background);
            sprite->setContentSize(size);
        }
    }
    // Frees the default picture once both sprites have been given another; it must stay while it
    // is the one shown.
    if (background != defaultBackground)
        _LibTexture.removeTexture(defaultBackground, true);
}

void z5GameLayout::setBarVisible(bool visible) const
{
    scene.set("P-是否显示顶底部栏", visible);
    scene.run("设置栏的状态");
}

void z5GameLayout::destoryGameView() const
{
    if (scene)
        scene.node()->setVisible(false);
}

void z5GameLayout::showUnreadableNotice()
{
    // A second request replaces a notice that is still showing. Otherwise the notice closes itself
    // when its script reports the end.
    notice.close();
    notice = ScriptScene::open(
        parent.get(), "JRQ_主游戏模块_提示_关卡无法读取.quendo", { { "提示结束", [this] { notice.close(); } } });
    notice.run("显示提示");
}

}
