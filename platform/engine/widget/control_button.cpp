/*
 * Keeps a partial look for each state and applies the one that fits the current state to a label
 * and a background sprite. The look setters record a value and call needsLayout(), as the base
 * does when the state changes. There lookOf() fills gaps from the normal state, and the result
 * sets text, picture and size together. The children must exist first, so layouts asked for during
 * the base's init() do nothing.
 */
#include "platform/engine/widget/control_button.h"

#include <algorithm>

namespace vestra {

ControlButton* ControlButton::create() { return createWith<ControlButton>(&ControlButton::init); }

bool ControlButton::init()
{
    if (!ZoomingControl::init())
        return false;
    // Added before the label, so that the title is drawn over it.
    background = Scale9Sprite::create();
    addChild(background);
    label = Label::create("", "", 12);
    label->setAnchorPoint({ 0.5f, 0.5f });
    addChild(label);
    setCascadeOpacityEnabled(true);
    setCascadeColorEnabled(true);
    return true;
}

void ControlButton::setTitleForState(const std::string& title, int state)
{
    looks[state].title = title;
    needsLayout();
}

void ControlButton::setTitleTTFForState(const std::string& fontName, int state)
{
    looks[state].fontName = fontName;
    needsLayout();
}

void ControlButton::setTitleTTFSizeForState(float size, int state)
{
    looks[state].fontSize = size;
    needsLayout();
}

void ControlButton::setTitleColorForState(const Color3B& color, int state)
{
    looks[state].color = color;
    needsLayout();
}

void ControlButton::setBackgroundSpriteFrameForState(SpriteFrame* frame, int state)
{
    // A null frame still fills the optional, which keeps the normal state's background from
    // standing in.
    looks[state].background = frame;
    needsLayout();
}

void ControlButton::setLabelAnchorPoint(const Vec2& anchor)
{
    label->setAnchorPoint(anchor);
    needsLayout();
}

void ControlButton::setPreferredSize(const Size& size)
{
    // Leaves the content size to needsLayout(), because (0, 0) here means fitting the contents,
    // not an empty button.
    preferredSize = size;
    needsLayout();
}

ControlButton::Look ControlButton::lookOf(int state) const
{
    Look result;
    // The asked state comes first and the normal one fills what is still unset. If Highlighted has
    // a title alone, its colour and font come from Normal.
    for (const int source : { state, static_cast<int>(Normal) }) {
        const auto found = looks.find(source);
        if (found == looks.end())
            continue;
        const Look& look = found->second;
        if (!result.title)
            result.title = look.title;
        if (!result.fontName)
            result.fontName = look.fontName;
        if (!result.fontSize)
            result.fontSize = look.fontSize;
        if (!result.color)
            result.color = look.color;
        if (!result.background)
            result.background = look.background;
    }
    return result;
}

void ControlButton::needsLayout()
{
    // The base's init() lays out before the label has been made.
    if (!label)
        return;
    const Look look = lookOf(getState());
    // With no font in either look the label keeps its present one, whereas colour and title fall
    // back to white and empty.
    if (look.fontName)
        label->setSystemFontName(*look.fontName);
    if (look.fontSize)
        label->setSystemFontSize(*look.fontSize);
    label->setColor(look.color.value_or(Color3B::WHITE));
    label->setString(look.title.value_or(std::string()));

    SpriteFrame* frame = look.background ? look.background->get() : nullptr;
    if (frame)
        background->setSpriteFrame(frame);
    else
        background->clearImage();

    Size size = preferredSize;
    // Measured after font and text are set. A title of 80 by 20 on a picture of 60 by 40 gives 80
    // by 40.
    if (size == Size()) {
        const Size title = label->getContentSize();
        const Size picture = frame ? frame->getOriginalSize() : Size();
        size = { std::max(title.width, picture.width), std::max(title.height, picture.height) };
    }
    setContentSize(size);
    background->setAnchorPoint({ 0.5f, 0.5f });
    background->setContentSize(size);
    background->setPosition(size.width / 2, size.height / 2);
    label->setPosition(size.width / 2, size.height / 2);
}

}
