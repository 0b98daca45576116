// Shows a part of a sprite's picture: a sector or a bar.
#pragma once

#include "platform/engine/draw/sprite.h"

namespace vestra {

class ProgressTimer : public Node {
public:
    enum Type { RADIAL = 0, BAR = 1 };

    static ProgressTimer* create(Sprite* sprite); // null allowed
    ProgressTimer();

    // The sprite may be empty, and may stand elsewhere in the tree, hidden or not.
    void setSprite(Sprite* newSprite);
    Sprite* getSprite() const { return sprite; }
    void resetBySpriteFrame(); // the sprite has another picture

    void setPercentage(float percent); // 0 to 100
    float getPercentage() const { return percentage; }
    void setType(Type newType);
    Type getType() const { return type; }
    void setMidpoint(const Vec2& point); // the sector's centre, or where the bar begins
    const Vec2& getMidpoint() const { return midpoint; }
    void setBarChangeRate(const Vec2& rate); // 0: this axis does not change
    const Vec2& getBarChangeRate() const { return barChangeRate; }
    void setReverseDirection(bool reverse); // counter-clockwise
    bool isReverseDirection() const { return reversed; }

    void draw(Renderer* renderer, const Mat4& transform, uint32_t flags) override;
    bool onMergeFinished(const MergeResult& result) override;

private:
    void updateVertices();
    void addRadial();
    void addBar();
    void addVertex(Vec2 point);
    void updateColors();

    RefPtr<Sprite> sprite;
    Type type = RADIAL;
    float percentage = 0;
    Vec2 midpoint { 0.5f, 0.5f }, barChangeRate { 1, 1 };
    bool reversed = false;
    bool dirty = true;
    Sprite::Picture picture;
    std::vector<Vertex> vertices;
    std::vector<uint16_t> indices;
    TrianglesCommand command;
};

}
