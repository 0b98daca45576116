// Widgets that show pictures and are pressed: buttons, check boxes, sliders.
#pragma once

#include "platform/engine/draw/progress_timer.h"
#include "platform/engine/draw/scale9_sprite.h"
#include "platform/engine/widget/widget.h"

#include <array>

namespace vestra {

// One picture for each of a widget's states, as its protected children; a missing one is stood in for by the first.
class StatePictures {
public:
    // The states index the picture array, and Count gives its length, so a new state must go
    // before Count.
    enum State { Normal, Pressed, Disabled, Count };

    void load(Widget* owner, State state, const std::string& name, int kind, int z = -1); // an empty name: none
    void show(State state, bool visible = true);
    void zoom(float scale); // over 0.05 s
    void place(const Vec2& centre, const Size& size); // the size is the pictures' own when it is (0, 0)
    Size getSize() const; // of the normal picture
    bool has(State state) const { return pictures[state]; }

private:
    // Indexed by State, so three slots. An empty pointer marks a state without a picture of its
    // own.
    std::array<RefPtr<Scale9Sprite>, Count> pictures;
    State shown = Normal;
    bool visible = true;
};

// A button has one set of pictures, and the press hooks inherited from Widget tell it when its
// state changes. The public loaders each name a state in their own name, while the private load()
// takes it as a parameter.
class Button : public Widget {
public:
    static Button* create(); // without pictures
    bool init() override;

    void loadTextureNormal(const std::string& name, int kind = File);
    void loadTexturePressed(const std::string& name, int kind = File);
    void loadTextureDisabled(const std::string& name, int kind = File);
    // Asks for the normal picture alone: a button with just a pressed picture answers false.
    bool hasNormalTexture() const { return pictures.has(StatePictures::Normal); }

    // Stores the number and touches nothing on screen. With the default of 0.1, a button at scale
    // 1 is pressed at 1.1; 0 means no zoom.
    void setZoomScale(float scale) { zoomScale = scale; } // added to the scale while pressed
    float getZoomScale() const { return zoomScale; }
    void setUnifySizeEnabled(bool on); // all states are as large as the normal one
    bool isUnifySizeEnabled() const { return unifySize; }
    // Virtual, so that a subclass can report another size than that of the normal picture.
    virtual Size getNormalSize() const { return pictures.getSize(); }
    Size getVirtualRendererSize() const override;

protected:
    void onSizeChanged() override;
    void onPressStateChangedToNormal() override;
    void onPressStateChangedToPressed() override;
    void onPressStateChangedToDisabled() override;

private:
    void load(StatePictures::State state, const std::string& name, int kind);

    StatePictures pictures;
    float zoomScale = 0.1f;
    bool unifySize = false;
};

// Two sets of pictures make up the box: the background, and the cross that marks it as selected.
// The cross has loaders for the normal and disabled states, but none for the pressed one.
class CheckBox : public Widget {
public:
    // Selected is 0, so a listener must compare its int with these names and not use it as a truth
    // value.
    enum Change { Selected = 0, Unselected = 1 };
    static CheckBox* create();
    bool init() override;

    void loadTextureBackGround(const std::string& name, int kind = File);
    void loadTextureBackGroundSelected(const std::string& name, int kind = File); // while pressed
    void loadTextureBackGroundDisabled(const std::string& name, int kind = File);
    void loadTextureFrontCross(const std::string& name, int kind = File);
    void loadTextureFrontCrossDisabled(const std::string& name, int kind = File);

    void setSelected(bool on);
    bool isSelected() const { return selected; }
    // One listener is held at a time: a second call replaces the first.
    void addEventListener(std::function<void(Ref*, int)> newListener) { listener = std::move(newListener); } // taps only

    // The background alone decides the size; a cross that is larger does not widen the box.
    Size getVirtualRendererSize() const override { return background.getSize(); }

protected:
    void onSizeChanged() override;
    void onPressStateChangedToNormal() override;
    void onPressStateChangedToPressed() override;
    void onPressStateChangedToDisabled() override;
    void onTouchEnded(Touch* touch, Event* event) override;

private:
    // Takes the set as a parameter because it serves both background and cross.
    void load(StatePictures& pictures, StatePictures::State state, const std::string& name, int kind);
    void show(StatePictures::State state);

    StatePictures background, cross;
    bool selected = false;
    std::function<void(Ref*, int)> listener;
};

// The ball shows the press state and the bar gives the size. The progress picture is a
// ProgressTimer, apart from the state pictures.
class Slider : public Widget {
public:
    static Slider* create();
    bool init() override;

    void loadBarTexture(const std::string& name, int kind = File);
    void loadProgressBarTexture(const std::string& name, int kind = File);
    void loadSlidBallTextureNormal(const std::string& name, int kind = File);
    void loadSlidBallTexturePressed(const std::string& name, int kind = File);
    void loadSlidBallTextureDisabled(const std::string& name, int kind = File);

    void setPercent(int value); // 0 to 100
    int getPercent() const { return percent; }
    void addEventListener(std::function<void(Ref*, int)> newListener) { listener = std::move(newListener); } // by touch only

    // Measured on the bar alone, so a ball taller than the bar adds nothing to the height.
    Size getVirtualRendererSize() const override { return bar.getSize(); }

protected:
    void onSizeChanged() override;
    // Just the ball follows the press state; these three hooks leave the bar as it is.
    void onPressStateChangedToNormal() override { ball.show(StatePictures::Normal); }
    void onPressStateChangedToPressed() override { ball.show(StatePictures::Pressed); }
    void onPressStateChangedToDisabled() override { ball.show(StatePictures::Disabled); }
    // Beginning and moving are overridden here, ending is not, so a release takes Widget's own
    // path.
    bool onTouchBegan(Touch* touch, Event* event) override;
    void onTouchMoved(Touch* touch, Event* event) override;

private:
    void loadBall(StatePictures::State state, const std::string& name, int kind);
    void follow(const Touch* touch);

    StatePictures bar, ball;
    RefPtr<ProgressTimer> progress;
    // A whole number, so a position between two percents cannot be kept.
    int percent = 0;
    std::function<void(Ref*, int)> listener;
};

}
