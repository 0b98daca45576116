/*
 * Implements a button, a check box and a slider on top of StatePictures, which keeps a picture for
 * each press state as protected children of its widget. Loading a picture replaces the child and
 * then has the widget lay out its parts again. A change of the press state switches which child is
 * visible, and for the button also its scale. The check box adds a second set of pictures for its
 * cross, and the slider turns the position of a touch into 0 to 100 percent.
 */
#include "platform/engine/widget/button.h"

#include "platform/engine/action/interval_actions.h"
#include "platform/engine/input/event.h"

#include <algorithm>
#include <cmath>

namespace vestra {

// --- StatePictures ----------------------------------------------------------------------------------------------------

void StatePictures::load(Widget* owner, State state, const std::string& name, int kind, int z)
{
    // The old child is removed first and the pointer cleared, so an empty name simply takes the
    // picture away. Position and size are not set here; the widget has to call place() afterwards.
    auto& picture = pictures[state];
    owner->removeProtectedChild(picture);
    picture = nullptr;
    if (!name.empty())
        picture = kind == Widget::FrameName ? Scale9Sprite::createWithFrameName(name) : Scale9Sprite::create(name);
    if (picture) {
        picture->setAnchorPoint({ 0.5f, 0.5f });
        owner->addProtectedChild(picture, z);
    }
    // Applies the present state to the new picture, which would otherwise show beside the current
    // one.
    show(shown, visible);
}

// A state without a picture falls back to the normal one: with Normal and Disabled loaded, Pressed
// shows Normal. The state asked for is remembered, so a pressed picture loaded later appears at
// once if that state still holds.
void StatePictures::show(State state, bool on)
{
    shown = state;
    visible = on;
    const auto& current = pictures[state] ? pictures[state] : pictures[Normal];
    for (const auto& picture : pictures) {
        if (picture)
            picture->setVisible(on && picture == current);
    }
}

void StatePictures::zoom(float scale)
{
    // Hidden pictures are scaled as well, so that a switch of state does not jump in size. The
    // former action is stopped, or two would pull at the same scale.
    for (const auto& picture : pictures) {
        if (!picture)
            continue;
        picture->stopAllActions();
        picture->runAction(ScaleTo::create(0.05f, scale));
    }
}

// An empty size gives each picture its own original size.
void StatePictures::place(const Vec2& centre, const Size& size)
{
    for (const auto& picture : pictures) {
        if (!picture)
            continue;
        picture->setPosition(centre);
        picture->setContentSize(size == Size() ? picture->getOriginalSize() : size);
    }
}

// The normal picture alone decides; larger pictures for other states do not count.
Size StatePictures::getSize() const { return pictures[Normal] ? pictures[Normal]->getOriginalSize() : Size(); }

// --- Button -----------------------------------------------------------------------------------------------------------

Button* Button::create() { return createWith<Button>(&Button::init); }

bool Button::init()
{
    if (!Widget::init())
        return false;
    setTouchEnabled(true);
    return true;
}

void Button::loadTextureNormal(const std::string& name, int kind) { load(StatePictures::Normal, name, kind); }

void Button::loadTexturePressed(const std::string& name, int kind) { load(StatePictures::Pressed, name, kind); }

void Button::loadTextureDisabled(const std::string& name, int kind) { load(StatePictures::Disabled, name, kind); }

void Button::load(StatePictures::State state, const std::string& name, int kind)
{
    pictures.load(this, state, name, kind);
    updateSize();
}

void Button::setUnifySizeEnabled(bool on)
{
    unifySize = on;
    updateSize();
}

Size Button::getVirtualRendererSize() const { return hasNormalTexture() ? getNormalSize() : Widget::getVirtualRendererSize(); }

void Button::onSizeChanged()
{
    Widget::onSizeChanged();
    const Size& size = getContentSize();
    // Pictures keep their own sizes if the button takes its size from its content and sizes are
    // not unified. Otherwise they are stretched to the button: at 200 x 80, each becomes 200 x 80
    // with its centre at (100, 40).
    pictures.place({ size.width / 2, size.height / 2 }, isIgnoreContentAdaptWithSize() && !unifySize ? Size() : size);
}

void Button::onPressStateChangedToNormal()
{
    pictures.show(StatePictures::Normal);
    pictures.zoom(1);
}

void Button::onPressStateChangedToPressed()
{
    pictures.show(StatePictures::Pressed);
    // `zoomScale` is what is added to the full size: 0.1 would enlarge the pressed button to 1.1.
    pictures.zoom(1 + zoomScale);
}

void Button::onPressStateChangedToDisabled()
{
    pictures.show(StatePictures::Disabled);
    pictures.zoom(1);
}

// --- CheckBox ---------------------------------------------------------------------------------------------------------

CheckBox* CheckBox::create() { return createWith<CheckBox>(&CheckBox::init); }

bool CheckBox::init()
{
    if (!Widget::init())
        return false;
    setTouchEnabled(true);
    // Passes `selected` on to the cross before it has a picture, so that one loaded later starts
    // out shown or hidden correctly.
    show(StatePictures::Normal);
    return true;
}

void CheckBox::loadTextureBackGround(const std::string& name, int kind) { load(background, StatePictures::Normal, name, kind); }

void CheckBox::loadTextureBackGroundSelected(const std::string& name, int kind)
{
    load(background, StatePictures::Pressed, name, kind);
}

void CheckBox::loadTextureBackGroundDisabled(const std::string& name, int kind)
{
    load(background, StatePictures::Disabled, name, kind);
}

void CheckBox::loadTextureFrontCross(const std::string& name, int kind) { load(cross, StatePictures::Normal, name, kind); }

void CheckBox::loadTextureFrontCrossDisabled(const std::string& name, int kind)
{
    load(cross, StatePictures::Disabled, name, kind);
}

void CheckBox::load(StatePictures& pictures, StatePictures::State state, const std::string& name, int kind)
{
    // The cross lies at -1, in front of its background at -2.
    pictures.load(this, state, name, kind, &pictures == &cross ? -1 : -2);
    updateSize();
    setSelected(selected);
}

// Does not call the listener, so code may set the value without being notified of its own change.
// Disabled takes precedence over pressed.
void CheckBox::setSelected(bool on)
{
    selected = on;
    show(!isBright() ? StatePictures::Disabled : isHighlighted() ? StatePictures::Pressed : StatePictures::Normal);
}

void CheckBox::show(StatePictures::State state)
{
    // The background shows in any state, the cross only while selected.
    background.show(state);
    cross.show(state, selected);
}

void CheckBox::onSizeChanged()
{
    Widget::onSizeChanged();
    const Size& size = getContentSize();
    const Vec2 centre { size.width / 2, size.height / 2 };
    background.place(centre, isIgnoreContentAdaptWithSize() ? Size() : size);
    cross.place(centre, isIgnoreContentAdaptWithSize() ? Size() : size);
}

void CheckBox::onPressStateChangedToNormal() { show(StatePictures::Normal); }

void CheckBox::onPressStateChangedToPressed() { show(StatePictures::Pressed); }

void CheckBox::onPressStateChangedToDisabled() { show(StatePictures::Disabled); }

// Toggles when the touch ends inside the box; dragging out before letting go leaves it as it was.
// The new value is set before the listener runs, which therefore sees it.
void CheckBox::onTouchEnded(Touch* touch, Event* event)
{
    if (isInside(touch)) {
        setSelected(!selected);
        const auto called = listener; // it may be replaced meanwhile
        if (called)
            called(this, selected ? Selected : Unselected);
    }
    Widget::onTouchEnded(touch, event);
}

// --- Slider -----------------------------------------------------------------------------------------------------------

Slider* Slider::create() { return createWith<Slider>(&Slider::init); }

bool Slider::init()
{
    if (!Widget::init())
        return false;
    setTouchEnabled(true);
    return true;
}

void Slider::loadBarTexture(const std::string& name, int kind)
{
    // From back to front: the bar at -3, the progress at -2, then the ball.
    bar.load(this, StatePictures::Normal, name, kind, -3);
    updateSize();
}

void Slider::loadProgressBarTexture(const std::string& name, int kind)
{
    removeProtectedChild(progress);
    progress = nullptr;
    Sprite* picture = name.empty() ? nullptr : kind == FrameName ? Sprite::createWithFrameName(name) : Sprite::create(name);
    if (picture) {
        progress = ProgressTimer::create(picture);
        progress->setType(ProgressTimer::BAR);
        // Midpoint and change rate make the bar grow from its left edge to the right at full
        // height. The anchor on the left edge matches the position that onSizeChanged() gives it.
        progress->setMidpoint({ 0, 0.5f });
        progress->setBarChangeRate({ 1, 0 });
        progress->setAnchorPoint({ 0, 0.5f });
        addProtectedChild(progress, -2);
    }
    updateSize();
}

void Slider::loadSlidBallTextureNormal(const std::string& name, int kind) { loadBall(StatePictures::Normal, name, kind); }

void Slider::loadSlidBallTexturePressed(const std::string& name, int kind) { loadBall(StatePictures::Pressed, name, kind); }

void Slider::loadSlidBallTextureDisabled(const std::string& name, int kind) { loadBall(StatePictures::Disabled, name, kind); }

void Slider::loadBall(StatePictures::State state, const std::string& name, int kind)
{
    ball.load(this, state, name, kind);
    // The ball does not affect the slider's size; this puts the new picture at the current
    // percentage.
    setPercent(percent);
}

// Limits the value, so 130 becomes 100, and moves the ball's centre: a width of 300 and 25 percent
// give x = 75. The listener is not called from here, just from follow().
void Slider::setPercent(int value)
{
    percent = std::clamp(value, 0, 100);
    const Size& size = getContentSize();
    ball.place({ size.width * static_cast<float>(percent) / 100, size.height / 2 }, {});
    if (progress)
        progress->setPercentage(static_cast<float>(percent));
}

void Slider::onSizeChanged()
{
    Widget::onSizeChanged();
    const Size& size = getContentSize();
    bar.place({ size.width / 2, size.height / 2 }, size);
    if (progress) {
        const Size picture = progress->getContentSize();
        progress->setPosition(0, size.height / 2);
        // The progress is fitted by scale: a picture 200 wide in a slider 300 wide gets 1.5. A
        // picture without extent is left alone, as it would mean dividing by zero.
        if (picture.width > 0 && picture.height > 0)
            progress->setScale(size.width / picture.width, size.height / picture.height);
    }
    // The ball's place depends on the width, so the unchanged percentage is applied again.
    setPercent(percent);
}

bool Slider::onTouchBegan(Touch* touch, Event* event)
{
    if (!Widget::onTouchBegan(touch, event))
        return false;
    // The ball jumps to the finger at the first touch, without waiting for a move.
    follow(touch);
    return true;
}

void Slider::onTouchMoved(Touch* touch, Event* event)
{
    Widget::onTouchMoved(touch, event);
    follow(touch);
}

void Slider::follow(const Touch* touch)
{
    const int former = percent;
    // At least 1, so that a slider without a width does not divide by zero.
    const float width = std::max(getContentSize().width, 1.f);
    // Rounds to whole percent: x = 100 in a width of 300 gives 33. A finger left of the slider
    // gives a negative number, which setPercent() raises to 0.
    setPercent(static_cast<int>(std::lround(touchToNodeSpace(touch).x / width * 100)));
    const auto called = listener; // it may be replaced meanwhile
    // Small moves within the same percent do not reach the listener.
    if (called && percent != former)
        called(this, 0);
}

}
