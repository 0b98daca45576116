/*
 * Styles buttons and labels. A background name goes through getSpriteFrameU, which first puts the
 * built-in colours into the engine's caches and then looks for a frame, a cached texture and a
 * picture file, in that order. The title and font setters find out at run time whether they were
 * given a button or a label; setBackground acts on buttons only. The two create functions put a
 * ready button together from these setters.
 */
#include "src/zaroz/tools/control_looks.h"

#include "platform/engine/scene/director.h"
#include "platform/engine/texture/sprite_frame_cache.h"
#include "platform/engine/texture/texture_cache.h"
#include "platform/engine/widget/control_button.h"
#include "src/zaroz/tools/quiet_files.h"

#include <vector>

namespace zaroz::looks {

using vestra::Control;
using vestra::ControlButton;
using vestra::Label;
using vestra::SpriteFrame;
using vestra::Texture2D;

namespace {

constexpr float margin = 1.2f;

struct Color {
    const char* name;
    uint8_t r, g, b, a;
};
constexpr Color colors[] = {
    { red, 220, 60, 50, 255 },
    { black, 0, 0, 0, 255 },
    { grey, 96, 96, 96, 255 },
    { empty, 0, 0, 0, 0 },
};

vestra::TextureCache& textures() { return *vestra::Director::getInstance()->getTextureCache(); }

// The rectangle is counted in pixels: a built-in colour, 2 x 2, gets (0, 0, 2, 2).
SpriteFrame* wholeFrame(Texture2D* texture)
{
    const vestra::Rect whole(0, 0, float(texture->getPixelWidth()), float(texture->getPixelHeight()));
    return SpriteFrame::create(texture, whole);
}

}

void setTitle(vestra::Ref* object, const std::string& title, bool fit)
{
    if (auto* button = dynamic_cast<ControlButton*>(object)) {
        for (const int state : { Control::Disabled, Control::Highlighted, Control::Normal, Control::Selected })
            button->setTitleForState(title, state);
        // All four states carry the same title, so the label's size holds for each of them: a text
        // of 100 x 20 makes a button of 120 x 24.
        if (fit)
            button->setPreferredSize(button->getTitleLabel()->getContentSize() * margin);
    } else if (auto* label = dynamic_cast<Label*>(object)) {
        label->setString(title);
        if (fit)
            label->setContentSize(label->getContentSize() * margin);
    }
}

void setFontSize(vestra::Ref* object, float size)
{
    if (auto* button = dynamic_cast<ControlButton*>(object))
        button->getTitleLabel()->setSystemFontSize(size);
    else if (auto* label = dynamic_cast<Label*>(object))
        label->setSystemFontSize(size);
}

void setBackground(vestra::Ref* object, const std::string& normal, const std::string& highlighted, const std::string& disabled,
    const std::string& selected)
{
    auto* button = dynamic_cast<ControlButton*>(object);
    if (!button)
        return;
    // The pairs refer to the parameters instead of copying them, so this table must not outlive
    // the call.
    const std::pair<int, const std::string&> states[] = {
        { Control::Normal, normal },
        { Control::Highlighted, highlighted },
        { Control::Disabled, disabled },
        { Control::Selected, selected },
    };
    // With red, black and grey given, the selected state has an empty name and so gets the red of
    // the normal state.
    for (const auto& [state, name] : states)
        button->setBackgroundSpriteFrameForState(getSpriteFrameU(name.empty() ? normal : name), state);
}

SpriteFrame* getSpriteFrameU(const std::string& name)
{
    // Runs on every call, but cacheImage returns early for a colour whose texture is cached. It
    // must come before the lookup, or the first use of a colour would find no frame and be tried
    // as a file.
    for (const auto& [known, r, g, b, a] : colors) {
        const uint8_t pixels[16] = { r, g, b, a, r, g, b, a, r, g, b, a, r, g, b, a };
        cacheImage(known, pixels);
    }
    if (SpriteFrame* frame = vestra::SpriteFrameCache::getInstance()->getSpriteFrameByName(name))
        return frame;
    Texture2D* texture = textures().getTexture(name); // A plain colour has no file, and its frame may have been dropped.
    if (!texture)
        texture = textures().addImage(name);
    return texture ? wholeFrame(texture) : nullptr;
}

void cacheImage(const std::string& name, const uint8_t pixels[16])
{
    const QuietFiles quiet;
    if (textures().getTexture(name))
        return;
    const auto image = vestra::makeRef<vestra::Image>();
    // 16 bytes are 2 x 2 pixels with 4 channels of 8 bits.
    image->loadRaw(pixels, 16, 2, 2, 8, false);
    if (Texture2D* texture = textures().addImage(image, name))
        vestra::SpriteFrameCache::getInstance()->addSpriteFrame(wholeFrame(texture), name);
}

ControlButton* createDebugButton(const std::string& title, float fontSize)
{
    ControlButton* button = ControlButton::create();
    // The font size comes first because setTitle measures the text to size the button.
    setFontSize(button, fontSize);
    setTitle(button, title, true);
    setBackground(button, red, black, grey);
    button->setPreferredSize(button->getTitleLabel()->getContentSize() * margin);
    button->setZoomOnTouchDown(false);
    return button;
}

ControlButton* createEmptyButton()
{
    ControlButton* button = ControlButton::create();
    setTitle(button, "", true);
    setBackground(button, empty);
    button->setZoomOnTouchDown(false);
    return button;
}

}
