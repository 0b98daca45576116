/*
 * Puts an edit box over an optional stretched background and forwards its text and return events
 * to replaceable functions. The background sprite is made when a picture is first named; later
 * loads change that same sprite, and insets have an effect only once it exists. getEvents ties the
 * two classes together: the box owns the delegate made there and uses it until another one is set.
 */
#include "src/engine_ext/control/kiv_edit_box.h"

using vestra::Scale9Sprite;

static Scale9Sprite* makeBackground(const std::string& name, bool isFrameName)
{
    return isFrameName ? Scale9Sprite::createWithFrameName(name) : Scale9Sprite::create(name);
}

bool KIVEditBox::init() { return initWithSizeAndBackgroundSprite({ 100, 30 }, "", File); }

bool KIVEditBox::initWithSizeAndBackgroundSprite(const vestra::Size& size, const std::string& backgroundName, int resourceType)
{
    if (!Widget::init())
        return false;
    initInput(size);
    setInputMode(0);
    if (!backgroundName.empty())
        setBackground(makeBackground(backgroundName, resourceType != File));
    return true;
}

void KIVEditBox::loadBackgroundTexture(const std::string& name, int resourceType)
{
    if (name.empty()) {
        // The sprite stays and only its image goes, so a later load takes the branches for an
        // existing background.
        if (background)
            background->clearImage();
    } else if (resourceType != File && resourceType != FrameName) {
        return;
    } else if (!background) {
        setBackground(makeBackground(name, resourceType == FrameName));
    } else if (resourceType == FrameName) {
        background->setSpriteFrame(name);
    } else {
        background->setTexture(name);
    }
    onSizeChanged(); // the new picture is stretched over the box too
}

void KIVEditBox::setInsetLeft(float points)
{
    if (background)
        background->setInsetLeft(points);
}

void KIVEditBox::setInsetTop(float points)
{
    if (background)
        background->setInsetTop(points);
}

void KIVEditBox::setInsetRight(float points)
{
    if (background)
        background->setInsetRight(points);
}

void KIVEditBox::setInsetBottom(float points)
{
    if (background)
        background->setInsetBottom(points);
}

KIVEditBoxDelegate& KIVEditBox::getEvents()
{
    if (auto* present = dynamic_cast<KIVEditBoxDelegate*>(getDelegate()))
        return *present;
    // Reached with no delegate or one of another type. Assigning destroys a delegate made here
    // earlier, so references to that one end with this call.
    events = std::make_unique<KIVEditBoxDelegate>();
    setDelegate(events.get());
    return *events;
}

void KIVEditBoxDelegate::editBoxTextChanged(vestra::EditBox* box, const std::string&)
{
    const Callback called = textChanged; // it may be replaced meanwhile
    if (called)
        called(box);
}

void KIVEditBoxDelegate::editBoxReturn(vestra::EditBox* box)
{
    // The copy keeps the function's captures alive when it sets another return event from within
    // itself.
    const Callback called = returned;
    if (called)
        called(box);
}
