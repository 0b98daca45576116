// The scene files' edit box, and a delegate made of two functions.
#pragma once

#include "platform/engine/widget/edit_box.h"

#include <memory>

class KIVEditBoxDelegate : public vestra::EditBoxDelegate {
public:
    using Callback = std::function<void(vestra::Ref* box)>;
    void setTextChangeEvent(Callback callback) { textChanged = std::move(callback); }
    void setReturnEvent(Callback callback) { returned = std::move(callback); }

    void editBoxTextChanged(vestra::EditBox* box, const std::string& text) override;
    void editBoxReturn(vestra::EditBox* box) override;

private:
    Callback textChanged, returned;
};

class KIVEditBox : public vestra::EditBox {
public:
    bool init() override; // 100 x 30, without a background

    // The type: 0 a file, 1 the name of a sprite frame.
    bool initWithSizeAndBackgroundSprite(const vestra::Size& size, const std::string& backgroundName, int resourceType);
    void loadBackgroundTexture(const std::string& name, int resourceType); // an empty name empties the picture

    // Borders of the background; without one they are 0 and stay so.
    void setInsetLeft(float points);
    void setInsetTop(float points);
    void setInsetRight(float points);
    void setInsetBottom(float points);
    float getInsetLeft() const { return background ? background->getInsetLeft() : 0; }
    float getInsetTop() const { return background ? background->getInsetTop() : 0; }
    float getInsetRight() const { return background ? background->getInsetRight() : 0; }
    float getInsetBottom() const { return background ? background->getInsetBottom() : 0; }

    // Returns the present function-based delegate, or creates one.
    KIVEditBoxDelegate& getEvents();

private:
    std::unique_ptr<KIVEditBoxDelegate> events;
};
