/*
 * Turns a touch into the activation of one item. Touch begin, move and end run the same hit test,
 * itemAt, and hand its result to select, which keeps the highlight on one item at most. Lifting
 * the finger over an item activates it; lifting it elsewhere or a cancelled touch just clears the
 * highlight. Image items pick their picture anew when a frame or a state is set.
 */
#include "platform/engine/widget/menu.h"

#include "platform/engine/input/event.h"

namespace vestra {

// --- Items ------------------------------------------------------------------------------------------------------------

void MenuItem::activate()
{
    // The callback may drop the last other reference to this item; this one keeps it alive until
    // the call returns.
    const RefPtr<MenuItem> alive = this;
    const Callback called = callback; // it may be replaced meanwhile
    if (enabled && called)
        called(this);
}

MenuItemImage* MenuItemImage::create() { return createWith<MenuItemImage>(&MenuItemImage::init); }

bool MenuItemImage::init()
{
    setAnchorPoint({ 0.5f, 0.5f });
    setCascadeOpacityEnabled(true);
    setCascadeColorEnabled(true);
    picture = Sprite::create();
    picture->setAnchorPoint({});
    addChild(picture);
    return true;
}

void MenuItemImage::setNormalSpriteFrame(SpriteFrame* frame)
{
    normal = frame;
    showPicture();
}

void MenuItemImage::setSelectedSpriteFrame(SpriteFrame* frame)
{
    selectedFrame = frame;
    showPicture();
}

void MenuItemImage::setDisabledSpriteFrame(SpriteFrame* frame)
{
    disabled = frame;
    showPicture();
}

void MenuItemImage::setEnabled(bool on)
{
    MenuItem::setEnabled(on);
    showPicture();
}

void MenuItemImage::setSelected(bool on)
{
    MenuItem::setSelected(on);
    showPicture();
}

void MenuItemImage::showPicture()
{
    const auto& own = !isEnabled() ? disabled : isSelected() ? selectedFrame : normal;
    SpriteFrame* frame = own ? own.get() : normal.get();
    picture->setVisible(frame);
    if (frame)
        picture->setSpriteFrame(frame);
    // The size follows the normal frame whatever the state, so the area that itemAt tests stays
    // the same when the picture changes.
    if (normal)
        setContentSize(normal->getOriginalSize());
}

// --- Menu -------------------------------------------------------------------------------------------------------------

Menu* Menu::create() { return createWith<Menu>(&Menu::init); }

bool Menu::init()
{
    if (!Layer::init())
        return false;
    setTouchEnabled(true);
    return true;
}

MenuItem* Menu::itemAt(const Touch* touch) const
{
    const auto& children = getChildren();
    // Backwards, so of two overlapping items the one later in the list wins.
    for (auto child = children.rbegin(); child != children.rend(); ++child) {
        auto* item = dynamic_cast<MenuItem*>(child->get());
        if (item && item->isVisible() && item->isEnabled()
            && Rect({}, item->getContentSize()).containsPoint(item->touchToNodeSpace(touch)))
            return item;
    }
    return nullptr;
}

void Menu::select(MenuItem* item)
{
    MenuItem* former = selected.get();
    if (former == item)
        return;
    selected = item;
    if (former)
        former->setSelected(false);
    if (item)
        item->setSelected(true);
}

bool Menu::onTouchBegan(Touch* touch, Event*)
{
    if (pressed || !isVisible() || !hasVisibleParents())
        return false;
    select(itemAt(touch));
    // With no item under the finger, pressed stays false and the touch isn't claimed.
    pressed = selected.get();
    return pressed;
}

void Menu::onTouchMoved(Touch* touch, Event*) { select(itemAt(touch)); }

void Menu::onTouchEnded(Touch* touch, Event*)
{
    select(itemAt(touch));
    // The menu is reset before the callback runs, which thus finds it ready for a new touch; this
    // reference carries the item past select(nullptr), which clears selected.
    const RefPtr<MenuItem> item = selected.get();
    pressed = false;
    select(nullptr);
    if (item)
        item->activate();
}

void Menu::onTouchCancelled(Touch*, Event*)
{
    pressed = false;
    select(nullptr);
}

}
