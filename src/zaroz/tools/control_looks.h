// Titles and backgrounds of buttons and labels, with four built-in colours for those that need no pictures.
#pragma once

#include <cstdint>
#include <string>

namespace vestra {
class ControlButton;
class Ref;
class SpriteFrame;
}

namespace zaroz::looks {

inline constexpr const char* red = "CompoButton::DebugButtonRed";
inline constexpr const char* black = "CompoButton::DebugButtonBlack";
inline constexpr const char* grey = "CompoButton::DebugButtonGrey";
inline constexpr const char* empty = "CompoButton::DebugButtonEmpty"; // transparent

// Other objects are left alone. Fit: the button or label becomes a fifth larger than its text.
void setTitle(vestra::Ref* object, const std::string& title, bool fit);
void setFontSize(vestra::Ref* object, float size);
// Empty names stand for the normal one.
void setBackground(vestra::Ref* object, const std::string& normal, const std::string& highlighted = {},
    const std::string& disabled = {}, const std::string& selected = {});

vestra::SpriteFrame* getSpriteFrameU(const std::string& name); // a built-in colour, a frame or a whole picture; else null
void cacheImage(const std::string& name, const uint8_t pixels[16]); // 2 x 2, RGBA

vestra::ControlButton* createDebugButton(const std::string& title, float fontSize); // red
vestra::ControlButton* createEmptyButton(); // invisible

}
