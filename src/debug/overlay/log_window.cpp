/*
 * Builds a window of scrolling text with a close button, and marks scenes that are to have none.
 * The mark is an empty named child, so it goes with its scene and needs no list here.
 * openLogWindow() does not look at the mark, so takesLogWindows() has to be asked first.
 */
#include "src/debug/overlay/log_window.h"

#include "platform/engine/scene/director.h"
#include "platform/engine/widget/scroll_view.h"
#include "src/debug/overlay/compo_debug_button.h"
#include "src/debug/overlay/placing.h"

namespace zaroz::libdebug {

using namespace vestra;

namespace {

constexpr char skipSceneNodeName[] = "2022_03_09_15_50_LibDebug_SkipSceneNodeName";
constexpr float closeButtonShare = 0.2f; // of the screen's height

Node* createScrollingText(const std::string& text, float fontSize, Size screen)
{
    Label* label = Label::create();
    label->setSystemFontSize(fontSize);
    label->setTextColor({ 255, 0, 0, 255 });
    label->setAnchorPoint({});
    label->setString(text);
    // A label 500 wide on a screen 1000 wide is scaled by 2. The floor of 1 prevents a division by
    // zero when the text is empty.
    label->setScale(screen.width / std::max(label->getContentSize().width, 1.f));
    const Size whole = label->getContentSize() * label->getScale();

    // On a screen 1000 high the view gets at most 800, and the button has the 200 below. A longer
    // text keeps its whole height as content size and scrolls.
    ScrollView* view = ScrollView::create({ screen.width, std::min(whole.height, (1 - closeButtonShare) * screen.height) });
    view->setDirection(ScrollView::Direction::Vertical);
    view->setBounceable(false);
    view->setContentSize(whole);
    view->addChild(label);
    view->setPosition(0, closeButtonShare * screen.height);
    return view;
}

Node* createCloseButton(Node* window, Size screen)
{
    ControlButton* button = CompoDebugButton::createDebugButton("点击关闭", 30);
    button->setPreferredSize({ screen.width, closeButtonShare * screen.height });
    button->setPosition(screen.width / 2, closeButtonShare * screen.height / 2);
    button->addTarget(
        window, [window](Ref*, int) { window->removeFromParent(); }, Control::TouchUpInside);
    return button;
}

}

Node* textLayer(const std::string& text, float fontSize)
{
    const Size screen = Director::getInstance()->getVisibleSize();
    Node* window = LayerColor::create({ 0, 0, 0, 200 }, screen.width, screen.height);
    window->addChild(createScrollingText(text, fontSize, screen));
    window->addChild(createCloseButton(window, screen));
    addShield(window, ShieldPos::Bottom);
    return window;
}

// One step below topmost, the order that Panel::update() gives the main switch, so the switch
// stays above the window.
void openLogWindow(Scene* scene, const std::string& text) { scene->addChild(textLayer(text, 20), topmost - 1); }

void keepLogWindowsOut(Scene* scene)
{
    // Also false for a null scene and for one already marked, so repeated calls add no second
    // mark.
    if (takesLogWindows(scene))
        scene->addChild(Node::create(), 0, skipSceneNodeName);
}

bool takesLogWindows(const Scene* scene) { return scene && !scene->getChildByName(skipSceneNodeName); }

}
