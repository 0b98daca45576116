/*
 * Opens the home page scene, hands out its anchor nodes, and changes what hangs on them as the
 * player moves between tabs. createLayout() has to come first, because the other methods look
 * their nodes up in the anchors that it fills. Entering the home tab creates or renews the
 * background, and the tab value none takes the background and the mask away. backgroundPicture
 * holds the file name of the picture on display: a renewal compares against it, and the removal
 * needs it to drop the texture.
 */
#include "src/marbo_proj/home/main_tab_layout.h"

#include "platform/engine/draw/sprite.h"
#include "src/marbo_game/ab_test/kiv_ab_test.h"
#include "src/zaroz/tools/lib_texture.h"

using kivutils::ScriptScene;

namespace z5 {

namespace {

constexpr float backgroundHeight = 2400; // In points, whatever the picture has in pixels.

const std::map<HolidayType, std::string> holidayBackgrounds {
    { HolidayType::none, "Z5P_主页模块_bg_start.webp" },
    { HolidayType::halloween, "Z5P_主页模块_bg_start_Halloween.jpg" },
    { HolidayType::thanksgiving, "Z5P_主页模块_bg_start_感恩节.jpg" },
    { HolidayType::christmas, "Z5P_主页模块_bg_start_圣诞节.jpg" },
};

}

z5HomeNodes z5MainTabLayout::createLayout(vestra::Node* homePage)
{
    const bool hasAvatar = KivABTest::getInstance()->getTemplateType() == 0;
    page = ScriptScene::openOnce(
        homePage, hasAvatar ? "Z5P_主页模块_界面_主页.quendo" : "Z5P_主页模块_界面_主页_去除个人头像.quendo", { anchors.row() });
    // The script binds the scene's nodes to the anchors, so it has to run before the first get().
    page.run("设置程序节点");
    anchors.removeAllChildren();
    return getLayoutNodes();
}

z5HomeNodes z5MainTabLayout::getLayoutNodes() const
{
    z5HomeNodes nodes {
        .settingsButton = anchors.get("设置按钮定位点"),
        .coinBar = anchors.get("金币栏定位点"),
        .lifeBar = anchors.get("生命栏定位点"),
        .avatar = anchors.get("公会头像定位点"),
        .startButton = anchors.get("关卡按钮定位点"),
        .goldSheetProgress = anchors.get("金片活动进度条位置"),
        .propFlightLayer = anchors.get("道具飞行层"),
        .propFlightEnd = anchors.get("道具奖励飞行终点"),
    };
    // The scene numbers its entries from 1, so index 0 takes 活动入口_左1 and 活动入口_右1. One loop fills
    // both sides, which relies on rightEntries being no shorter than leftEntries.
    for (size_t i = 0; i < nodes.leftEntries.size(); ++i) {
        nodes.leftEntries[i] = anchors.get("活动入口_左" + std::to_string(i + 1));
        nodes.rightEntries[i] = anchors.get("活动入口_右" + std::to_string(i + 1));
    }
    return nodes;
}

void z5MainTabLayout::onTabChange(z5NavTabType, z5NavTabType to)
{
    // A change to another tab does nothing here, so the background stays in place for the way
    // back.
    if (to == z5NavTabType::home) {
        createOrUpdateBackground();
    } else if (to == z5NavTabType::none) {
        destoryBackground();
        destoryPropFlyLayer();
    }
}

void z5MainTabLayout::createOrUpdateBackground()
{
    const auto picture = holidayBackgrounds.find(feature<IActvityFeature>().getNowHolidayType());
    vestra::Node* anchor = anchors.get("主页背景定位点");
    // A holiday without an entry in the map keeps the picture that is already showing.
    if (!anchor || picture == holidayBackgrounds.end() || picture->second == backgroundPicture)
        return;
    // Has to run before backgroundPicture is overwritten, since it takes the name of the old
    // texture from there.
    destoryBackground();
    background = vestra::Sprite::create(picture->second);
    if (!background)
        return;
    // Stored only once the sprite exists. After a failed load the name stays empty, and the next
    // visit to the home tab tries again.
    backgroundPicture = picture->second;
    // The height decides and the width follows in proportion: a picture 1200 points high is
    // doubled, one of 4800 is halved.
    background->setScale(backgroundHeight / background->getContentSize().height);
    background->setPosition({ anchor->getContentSize().width / 2, anchor->getContentSize().height / 2 });
    anchor->addChild(background.get());
}

void z5MainTabLayout::destoryBackground()
{
    if (background)
        background->removeFromParent();
    background = nullptr;
    // The exchange empties the name in the same step, so a second call finds no texture to remove.
    if (!backgroundPicture.empty())
        _LibTexture.removeTexture(std::exchange(backgroundPicture, {}), true);
}

void z5MainTabLayout::createOrUpdatePropFlyLayer(Done gone)
{
    mask = ScriptScene::openOnce(
        anchors.get("道具飞行层"), "Z5P_主页模块_飞行动画蒙版.quendo", { { "蒙版退出动画完成", [gone] { callIfSet(gone); } } });
    if (!mask) // Without its exit animation nobody else would call back, and a task chain may be waiting.
        return callIfSet(gone);
    mask.run("蒙版进入");
}

}
