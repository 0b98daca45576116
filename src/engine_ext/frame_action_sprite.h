// A sprite that shows one frame of a numbered sequence: prefix, index, ".png".
#pragma once

#include "platform/engine/draw/sprite.h"

class VYQFrameActionSprite : public vestra::Sprite {
public:
    static VYQFrameActionSprite* create() { return vestra::createWith<VYQFrameActionSprite>(&VYQFrameActionSprite::init); }

    void setFrameNamePrefix(const std::string& prefix) { frameNamePrefix = prefix; } // shows with the next index
    void setFrameIndex(int index);
    int getFrameIndex() const { return frameIndex; }
    void updateFramePrefixAndIndex(); // keeps its picture when there is no such frame

private:
    std::string frameNamePrefix;
    int frameIndex = -1;
};
