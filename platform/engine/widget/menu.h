// A menu: a layer whose items are chosen by touch.
#pragma once

#include "platform/engine/draw/sprite.h"
#include "platform/engine/scene/layer.h"

#include <functional>

namespace vestra {

class MenuItem : public Node {
public:
    using Callback = std::function<void(Ref* item)>;

    void setCallback(Callback newCallback) { callback = std::move(newCallback); }
    virtual void setEnabled(bool on) { enabled = on; }
    bool isEnabled() const { return enabled; }
    virtual void setSelected(bool on) { selected = on; }
    bool isSelected() const { return selected; }
    void activate();

private:
    Callback callback;
    bool enabled = true, selected = false;
};

// Shows a picture for each state; a missing one is stood in for by the normal one.
class MenuItemImage : public MenuItem {
public:
    static MenuItemImage* create();
    bool init() override;

    void setNormalSpriteFrame(SpriteFrame* frame);
    void setSelectedSpriteFrame(SpriteFrame* frame);
    void setDisabledSpriteFrame(SpriteFrame* frame);
    void setEnabled(bool on) override;
    void setSelected(bool on) override;

private:
    void showPicture();

    RefPtr<SpriteFrame> normal, selectedFrame, disabled;
    RefPtr<Sprite> picture;
};

class Menu : public Layer {
public:
    static Menu* create();
    bool init() override;

    bool onTouchBegan(Touch* touch, Event* event) override;
    void onTouchMoved(Touch* touch, Event* event) override;
    void onTouchEnded(Touch* touch, Event* event) override;
    void onTouchCancelled(Touch* touch, Event* event) override;

private:
    MenuItem* itemAt(const Touch* touch) const;
    void select(MenuItem* item);

    Weak<MenuItem> selected;
    bool pressed = false; // by one finger at a time
};

}
