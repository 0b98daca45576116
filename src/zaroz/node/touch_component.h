// Makes any node react to taps, or keeps touches from what lies below it.
#pragma once

#include "platform/engine/input/event.h"
#include "platform/engine/scene/component.h"

#include <functional>

namespace zaroz {

inline constexpr const char* kTouchComponentName = "TouchComponent";

class TouchComponent : public vestra::Component {
public:
    static TouchComponent* create(); // claims touches inside its owner
    static TouchComponent* createSwallows(); // and lets none of them through
    static TouchComponent* createShield(); // claims every touch, wherever it is
    TouchComponent();
    ~TouchComponent() override;

    std::function<void(vestra::Node* owner, TouchComponent*)> onClick;
    int moveTolerance = 10; // points that a finger may wander in a tap; below 1: any number

    void setTouchEnabled(bool on);
    bool isTouchEnabled() const { return touchEnabled; }
    virtual void setSwallowsTouches(bool on) { listener->setSwallowTouches(on); }
    virtual bool isSwallowsTouches() const { return listener->isSwallowTouches(); }
    virtual void setTouchOwnerBoundsOnly(bool on) { ownerBoundsOnly = on; }
    virtual bool getTouchOwnerBoundsOnly() const { return ownerBoundsOnly; }

    void onAdd() override;
    void onRemove() override;
    virtual bool onTouchBegan(vestra::Touch* touch, vestra::Event* event);
    virtual void onTouchMoved(vestra::Touch* touch, vestra::Event* event);
    virtual void onTouchEnded(vestra::Touch* touch, vestra::Event* event);
    virtual void onTouchCancelled(vestra::Touch* touch, vestra::Event* event);

private:
    bool isInside(const vestra::Touch* touch) const;
    void listen();

    bool tracking = false; // a touch that may still become a tap
    vestra::Vec2 startLocation;
    bool touchEnabled = true;
    bool ownerBoundsOnly = true;
    vestra::RefPtr<vestra::TouchListener> listener;
};

bool isPointInNode(const vestra::Node* node, const vestra::Vec2& worldPoint);
bool isTouchedInNode(const vestra::Node* node, const vestra::Touch* touch);
bool hasHiddenParents(const vestra::Node* node);

// The node itself lets no touch through.
void addSwallowTouchToNode(vestra::Node* node);
void delSwallowTouchToNode(vestra::Node* node);

// Controls whether touches reach what lies below the node. While they must not, a child with the tag 8989 takes them. At a
// z-order from 0 on it keeps touches from the node's own children too.
void setNodeUserEnable(vestra::Node* node, bool enable, int shieldZOrder = -2);

}
