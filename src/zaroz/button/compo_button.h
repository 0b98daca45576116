// Turns the raw events of a control button into gestures, and puts invisible buttons over a node or below it.
//
//     CompoButton::GetOrCreateFrom(button)->setClick([=](vestra::Ref* sender, int event) {
//         CompoButton::press(sender, event, [=](bool held) { change(held ? 10 : 1); }, 0.08f, 0.5f);
//     });
#pragma once

#include "platform/engine/widget/control_button.h"
#include "src/zaroz/node/node_animation.h"
#include "src/zaroz/node/node_component.h"
#include "src/zaroz/tools/control_looks.h"

#include <functional>

namespace zaroz {

using vestra::ControlButton;
using vestra::Ref;
using vestra::Vec2;

class CompoButton : public NodeComponent<CompoButton> {
public:
    static constexpr const char* Name = "CompoButton_";
    static constexpr int allEvents = 511;
    using Action = std::function<void()>;
    using ClickHandler = std::function<void(Ref* sender, int event)>;

    using NodeComponent::GetOrCreateFrom;
    static CompoButton* GetOrCreateFrom(Ref* object); // Returns null if the object is not a node.

    void setClick(const ClickHandler& handler) { clickHandler = handler; } // every event of the button
    void addClick(const ClickHandler& handler) { clickHandler = handler; } // also replaces
    void setEasyClick(const Action& action) { easyClickHandler = action; }
    void onClick(Ref* sender, int event);
    void onEasyClick(Ref* sender, int event) { click(sender, event, easyClickHandler); }

    // --- Gestures, for the events as they come ------------------------------------------------------------------------------
    // At most once in 0.3 s.
    static void click(Ref* sender, int event, const Action& action);
    // The same with animations of a node. The next click is ignored until the click animation has ended.
    static void click(Ref* sender, int event, const Action& action, Node* animationNode, const std::string& downAnimation,
        const std::string& clickAnimation, const std::string& sound, const std::string& releaseAnimation);
    // While the button is held, calls back with true at every interval. If it is released early, calls back once with false.
    static void press(Ref* sender, int event, const std::function<void(bool)>& handler, float interval, float threshold);
    // While the finger is above or below the button, that side's callback gets true at every interval. At the end the other
    // side gets false. The gesture works only from the second touch on, because the first one installs the listener.
    static void drag(
        Ref* sender, int event, const std::function<void(bool)>& above, const std::function<void(bool)>& below, float interval);

    template <typename T>
    static void addTargetWithActionForControlEvents(vestra::Control* control, T* target, void (T::*action)(Ref*, int))
    {
        control->addTarget(
            target, [=](Ref* sender, int event) { (target->*action)(sender, event); }, allEvents);
    }

    // --- Titled buttons for tools; the title is asked for in every frame ----------------------------------------------------
    using Title = std::function<std::string(ControlButton*)>;
    ControlButton* addDebugClickButton(const Vec2& percent, const Vec2& anchor, const Action& action, const Title& title);
    ControlButton* addDebugPressButton(const Vec2& percent, const Vec2& anchor, const Action& action, const Title& title);
    ControlButton* addDebugDragButton(
        const Vec2& percent, const Vec2& anchor, const Action& above, const Action& below, const Title& title);
    static ControlButton* addClickButton(
        Node* parent, const Vec2& percent, const Vec2& anchor, const Action& action, const Title& title);
    static ControlButton* addPressButton(
        Node* parent, const Vec2& percent, const Vec2& anchor, const Action& action, const Title& title);
    static ControlButton* addDragButton(
        Node* parent, const Vec2& percent, const Vec2& anchor, const Action& above, const Action& below, const Title& title);

    // --- Shields -------------------------------------------------------------------------------------------------------------
    // Adds one blocker for each z-order, which swallows all touches. The tag is logged when it is touched.
    void addShield(int zOrder, const std::string& tag);
    void removeShield(int zOrder);
    void onShieldClick(Ref* sender, int event);
    // An invisible button over the whole owner.
    ControlButton* addShieldButton(bool swallow, int zOrder, const Action& action);
    ControlButton* addCustomShieldButton(bool swallow, int zOrder, const ClickHandler& handler);

    // --- Looks ---------------------------------------------------------------------------------------------------------------
    static void setTitle(Ref* object, const std::string& title, bool fit) { looks::setTitle(object, title, fit); }
    static void setFontSize(Ref* object, float size) { looks::setFontSize(object, size); }
    static void setBackground(Ref* object, const std::string& normal, const std::string& highlighted, const std::string& disabled,
        const std::string& selected)
    {
        looks::setBackground(object, normal, highlighted, disabled, selected);
    }
    static vestra::SpriteFrame* getSpriteFrameU(const std::string& name) { return looks::getSpriteFrameU(name); }
    static ControlButton* createDebugButton(const std::string& title, float size)
    {
        return looks::createDebugButton(title, size);
    }
    static ControlButton* createEmptyButton() { return looks::createEmptyButton(); }
    static void playAni(Node* node, const std::string& name, int track, bool loop) { zaroz::playAni(node, name, track, loop); }
    static float getAniTime(Node* node, const std::string& name) { return zaroz::getAniTime(node, name); }

    static void ReadMe(); // An example of its use, in usage_examples.cpp.

    void onAdd() override;
    void onRemove() override;

private:
    struct DragHandlers {
        std::function<void(bool)> above, below;
        float interval = 0;
    };
    void followDrag(const vestra::Touch* touch);
    void endDrag();
    void repeatDrag(const char* key, const char* otherKey, const std::function<void(bool)>& handler);

    ClickHandler clickHandler;
    Action easyClickHandler;
    std::string shieldTag;
    vestra::RefPtr<vestra::TouchListener> dragListener;
    DragHandlers dragHandlers; // of the latest touch
    bool dragActive = false;
};

}
