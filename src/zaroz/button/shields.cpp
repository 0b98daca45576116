/*
 * Covers the owner with invisible buttons, either as named shields that log touches or as plain
 * buttons with a handler. Shields are found again by a name made of owner and z-order. The plain
 * buttons get no name, so removeShield does not reach them.
 */
#include "src/zaroz/button/compo_button.h"

#include "platform/engine/object/log.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/scene/scene.h"

namespace zaroz {

namespace {

std::string shieldName(const Node* owner, int zOrder)
{
    return vestra::format("CompoButton::Shield_%p_%d", static_cast<const void*>(owner), zOrder);
}

}

void CompoButton::addShield(int zOrder, const std::string& tag)
{
    Node* owner = getOwner();
    // One tag serves all shields of this object, and a second call for the same z-order changes
    // only the tag.
    shieldTag = tag;
    const std::string name = shieldName(owner, zOrder);
    if (owner->getChildByName(name))
        return;
    const bool isScene = dynamic_cast<vestra::Scene*>(owner);
    const bool isScreen = isScene || dynamic_cast<vestra::Layer*>(owner);
    const vestra::Size size = isScene ? vestra::Director::getInstance()->getWindowSize() : owner->getContentSize();
    ControlButton* shield = createEmptyButton();
    shield->setAnchorPoint({ 0.5f, 0.5f });
    // A scene of 100 by 200 gets a shield of 300 by 600 around its middle, which reaches one full
    // width or height beyond each edge.
    shield->setPreferredSize(size * (isScreen ? 3 : 1)); // what slides in is covered too
    shield->setPosition(size.width * 0.5f, size.height * 0.5f);
    addTargetWithActionForControlEvents(shield, this, &CompoButton::onShieldClick);
    owner->addChild(shield, zOrder, name);
    owner->sortAllChildren();
}

void CompoButton::removeShield(int zOrder) { getOwner()->removeChildByName(shieldName(getOwner(), zOrder)); }

void CompoButton::onShieldClick(Ref*, int event)
{
    if (event == vestra::Control::TouchDown)
        vestra::log("bl/cbas_%s", shieldTag.c_str());
}

ControlButton* CompoButton::addShieldButton(bool swallow, int zOrder, const Action& action)
{
    ControlButton* button = addCustomShieldButton(swallow, zOrder, {});
    GetOrCreateFrom(button)->setEasyClick(action);
    return button;
}

ControlButton* CompoButton::addCustomShieldButton(bool swallow, int zOrder, const ClickHandler& handler)
{
    ControlButton* button = createEmptyButton();
    // The size is taken once, so the button does not follow an owner that is resized later.
    button->setPreferredSize(getOwner()->getContentSize());
    button->setAnchorPoint({});
    getOwner()->addChild(button, zOrder);
    GetOrCreateFrom(button)->setClick(handler);
    button->setControlSwallowTouches(swallow);
    return button;
}

}
