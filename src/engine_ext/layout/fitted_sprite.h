// A sprite that shows every picture as large as fits into its box, without distorting it.
#pragma once

#include "platform/engine/draw/sprite.h"

#include <algorithm>

class FittedSprite : public vestra::Sprite {
public:
    static FittedSprite* create() { return vestra::createWith<FittedSprite>(&FittedSprite::init); }

    void setBox(const vestra::Size& size)
    {
        box = size;
        setContentSize(getContentSize());
    }

    void setContentSize(const vestra::Size& size) override
    {
        if (box.width <= 0 || size.width <= 0 || size.height <= 0)
            return Sprite::setContentSize(size);
        const float factor = std::min(box.width / size.width, box.height / size.height);
        Sprite::setContentSize({ size.width * factor, size.height * factor });
    }

private:
    vestra::Size box;
};
