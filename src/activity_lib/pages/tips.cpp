/*
 * Builds the bubbles and decides when those of a list open and close. A bubble opens its scene at
 * the point it explains, makes a box of items or a line of text, and shifts that box sideways
 * while the pointer stays put. For a list, a press on a button is only remembered, and the end of
 * the list's touch opens the tip, because only then is it known whether the player scrolled. Tips
 * and controls are held weakly, so either may vanish at any time.
 */
#include "src/activity_lib/pages/tips.h"

#include "platform/engine/draw/scale9_sprite.h"
#include "platform/engine/object/callbacks.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/texture/sprite_frame_cache.h"
#include "platform/engine/widget/control.h"
#include "src/activity_lib/pages/effects.h"
#include "src/engine_ext/text/kiv_label.h"
#include "src/engine_ext/text/localization_mgr_v2.h"
#include "src/kivutils/list/ru_table_view.h"

using vestra::Node;
using vestra::Size;
using vestra::Vec2;

namespace actlib {

namespace {

// Gives the x of the bubble's centre, measured from the pointer. For `left` the right edge lies
// 120 beyond the pointer whatever the width, and for `right` the left edge lies 80 before it; the
// far variants use 70 and 30.
float shiftOfBubble(TipPos pos, float width, float pointerX)
{
    constexpr float margin = 20;
    const float half = width / 2;
    switch (pos) {
    case TipPos::middle: return 0;
    case TipPos::left: return margin + 100 - half;
    case TipPos::right: return margin + half - 100;
    case TipPos::farLeft: return margin + 50 - half;
    case TipPos::farRight: return margin + half - 50;
    case TipPos::onScreen: break;
    }
    // For example, a bubble 300 wide with its pointer at 100 has a reach of 170, so the shift is
    // 20 + 70 = 90 and its left edge stands at 40.
    const float reach = half + margin, roomOnRight = vestra::Director::getInstance()->getWindowSize().width - pointerX;
    return margin + (pointerX < reach ? reach - pointerX : std::min(0.F, roomOnRight - reach));
}

// The content area has room for two rows of three.
Size sizeOfBox(Size area, size_t items)
{
    // Indexed by the number of items less one, so there must be at least one item; showAt() makes
    // a box only then. Two items in an area of 300 by 200 give 300 * 0.66 + 40 = 238 by 200 * 0.5
    // + 20 = 120.
    constexpr float widths[] { 0.33F, 0.66F, 1, 0.6F, 1, 1, 1.32F, 1.32F, 1.5F };
    const float width = items <= std::size(widths) ? widths[items - 1] : 1;
    return { area.width * width + 40, area.height * (items <= 3 ? 0.5F : 1) + 20 };
}

void fillBoxItem(quendo::ZappetKivManager& scripts, const BoxItemInTips& item)
{
    // The order matters: lives and coins are told by name before the count is looked at, so a life
    // with a duration does not become a general timed reward. Only the last type gets an "x", as
    // in "x3".
    const std::string type = item.reward == "life" ? "限时体力"
        : item.reward == "coin"                    ? "金币奖励"
        : isDuration(item.cnt)                     ? "限时奖励"
                                                   : "普通奖励";
    scripts.setCoderDataVar("P-类型", type);
    scripts.setCoderDataVar("P-奖励数量", type == "普通奖励" ? "x" + item.cnt : item.cnt);
    scripts.setCoderDataVar("P-tPngPlist", item.plist);
    scripts.setCoderDataVar("P-tPng", item.png);
    scripts.runTressilWhitFunName("显示", {}, {});
}

// The large font has only Latin letters. Other languages use their own, which is half as large.
KivLabel* makeTipLabel(const std::string& key)
{
    const std::string language = LocalizationMgrV2::getInstance()->getCurrentLanguageCode();
    const bool isLatin = language != "zh-cn" && language != "ar";
    KivLabel* label = KivLabel::create();
    label->setFrontBMFontFilePath(isLatin ? "通用_字体_拉丁语_纯白字体.fnt" : language + "_48.fnt");
    label->setBackBMFontFilePath(isLatin ? "通用_字体_拉丁语_描边字体.fnt" : language + "_48_shadow.fnt");
    label->setBackColor({ 64, 111, 35 });
    label->setFrontColor({ 243, 240, 207 });
    label->setScale(isLatin ? 0.4F : 0.8F);
    showWord(label, key);
    return label;
}

}

// --- One bubble -------------------------------------------------------------------------------------------------------

CtlTip* CtlTip::showOver(Node* node, Node* parent, PicturedRewards items, const std::string& text, TipPos pos)
{
    if (!node || !parent)
        return nullptr;
    CtlTip* tip = create();
    tip->setContent({}, text);
    tip->setBoxItems(std::move(items));
    const Size size = node->getContentSize();
    // The middle of the upper edge goes from the node's space through the world's into the
    // parent's, so the two need not be related.
    tip->showAt(parent, parent->convertToNodeSpace(node->convertToWorldSpace({ size.width / 2, size.height })), pos);
    return tip;
}

void CtlTip::showAt(Node* parent, Vec2 position, TipPos pos)
{
    // Shared, because the closure may stay with the scene after this function has returned and
    // must not refer to a local variable.
    const auto holder = std::make_shared<vestra::Weak<Node>>();
    if (!open(parent, "common_奖励提示_底部尖角.quendo",
            { { "绑定内容节点", [holder](const ScriptCall& call) { *holder = call.node; } } }))
        return;
    scene.node()->setTag(Node::noTag); // A tip does not count as an open page.
    scene.node()->setPosition(position);
    scene.run("初始化");
    Size size;
    Node* box = boxItems.empty() ? _getTextNode(size) : _getBoxNode(size);
    box->setPositionX(shiftOfBubble(pos, size.width, parent->convertToWorldSpace(position).x));
    (*holder ? holder->get() : scene.node())->addChild(box);
    scene.run("显示");
}

void CtlTip::disappear(bool immediately)
{
    if (immediately)
        return close();
    scene.run("隐藏");
    // Leaves one second for the hiding animation before the page goes.
    closeAfter(1);
}

Node* CtlTip::_getTextNode(Size& size)
{
    KivLabel* label = makeTipLabel(text);
    const Size letters = label->getBoundingBox().size;
    size = { letters.width + 60, letters.height + 50 };
    return onBackground(label, size, 3);
}

Node* CtlTip::_getBoxNode(Size& size)
{
    Node* content = Node::create();
    vestra::Weak<Node> area;
    vestra::RefVector<quendo::ZappetKivManager> bound;
    const ScriptScene box = ScriptScene::open(content, "common_奖励提示_内容.quendo",
        { { "绑定内容区域", &area }, { "绑定奖励", [&bound](const ScriptCall& call) { bound.push_back(call.scripts); } } });
    centreInParent(box.node());
    box.set("P-奖励数量", boxItems.size());
    box.run("初始化");
    // The scene may report fewer or more places than there are items; what is left over on either
    // side is skipped.
    for (size_t i = 0; i < std::min(bound.size(), boxItems.size()); i++)
        fillBoxItem(*bound[i], boxItems[i]);
    box.run("显示");
    size = sizeOfBox(area ? area->getContentSize() : Size(), boxItems.size());
    return onBackground(content, size, 5);
}

Node* CtlTip::onBackground(Node* content, Size size, float lift) const
{
    Node* box = Node::create();
    box->setCascadeOpacityEnabled(true);
    vestra::SpriteFrameCache::getInstance()->addSpriteFramesWithFile("activity_tips.plist");
    if (auto* background = vestra::Scale9Sprite::createWithFrameName("common_奖励提示_底.png", backgroundInsets)) {
        // Twice the size at half the scale gives the wanted size, but with the fixed borders of
        // the image drawn half as thick.
        background->setContentSize({ 2 * size.width, 2 * size.height });
        background->setScale(0.5F);
        background->setAnchorPoint({ 0.5F, 0 });
        box->addChild(background);
    }
    content->setCascadeOpacityEnabled(true);
    // The origin of the box is the middle of its lower edge. A height of 90 with a lift of 3 puts
    // the centre of the content at 48.
    centreOn(content, { 0, size.height / 2 + lift });
    box->addChild(content);
    return box;
}

// --- The bubbles of a list --------------------------------------------------------------------------------------------

void CtlTableViewTip::setTableView(kivutils::RUTableView* list)
{
    tableView = list;
    list->touchBeganCallback = vestra::guard(this, [this] {
        // The frame in which a tip opened and the two after it do not count, so a tip opened in
        // frame 100 can be closed by a touch from frame 103 on.
        if (vestra::Director::getInstance()->getFrameCount() > openFrame + 2)
            hideTip();
    });
    list->touchMovedCallback = vestra::guard(this, [this](bool) { hideTip(); });
    list->touchEndedCallback = vestra::guard(this, [this](bool isScrolling) { onListTouchEnded(isScrolling); });
}

void CtlTableViewTip::setTableViewScrollable(bool on)
{
    if (!tableView)
        return;
    tableView->setTableTouchEnabled(on);
    scrollable = on;
}

void CtlTableViewTip::addItemClickable(vestra::Control* control, Factory factory)
{
    // Entries of dead controls go first. Otherwise a new control at the same address would be
    // taken for a registered one and get no target.
    std::erase_if(factories, [](const auto& entry) { return !entry.second.first; });
    if (!control || !factories.try_emplace(control, control, std::move(factory)).second)
        return;
    // The list must see the touch as well, both to scroll and to report its end.
    control->setControlSwallowTouches(false);
    control->addTarget(
        this, [this](Ref* sender, int event) { onButtonClick(sender, event); },
        vestra::Control::TouchDown | vestra::Control::TouchUpInside);
}

void CtlTableViewTip::hideTip()
{
    // currentControl is left as it is, since onListTouchEnded() still has to compare it with the
    // pressed button.
    if (CtlTip* tip = std::exchange(currentTip, nullptr).get())
        tip->disappear(false);
}

void CtlTableViewTip::onButtonClick(Ref* sender, int event)
{
    if (event == vestra::Control::TouchDown) {
        pressedControl = sender;
        hideTip();
    } else if (!scrollable) {
        // With scrolling off, the tip opens here instead of at the end of the list's touch.
        showTipOf(sender);
    }
}

void CtlTableViewTip::onListTouchEnded(bool isScrolling)
{
    Ref* pressed = std::exchange(pressedControl, nullptr).get();
    // Clearing this on each touch makes taps on one button alternate: the first opens the tip, the
    // second only closes it, and the third finds no previous control and opens it again.
    Ref* previous = std::exchange(currentControl, nullptr).get();
    if (isScrolling || !pressed)
        hideTip();
    else if (pressed != previous) // A second tap on the same button has only closed its tip.
        showTipOf(pressed);
}

void CtlTableViewTip::showTipOf(Ref* control)
{
    const auto entry = factories.find(control);
    if (!isEnabled || entry == factories.end())
        return;
    // Runs a copy, because showing a tip might change the map and destroy the stored function
    // during its own call.
    currentTip = Factory(entry->second.second)();
    currentControl = currentTip ? control : nullptr;
    openFrame = vestra::Director::getInstance()->getFrameCount();
}

}
