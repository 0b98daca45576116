// A sprite with a picture for each language.
#pragma once

#include "platform/engine/draw/sprite.h"
#include "platform/engine/object/value.h"

class SpriteI18n : public vestra::Sprite {
public:
    static SpriteI18n* create();
    bool init() override;

    // Language code to a list of two texts: the sheet and the frame's name, or "" or "Use regular file" and a picture file.
    void setSpriteFrameI18n(const vestra::ValueMap& table) { _spriteFrameI18n = table; }
    const vestra::ValueMap& getSpriteFrameI18n() const { return _spriteFrameI18n; }

private:
    void showFrameOfLanguage();

    vestra::ValueMap _spriteFrameI18n;
};
