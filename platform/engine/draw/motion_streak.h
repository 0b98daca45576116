// A textured trail along the path on which the node has moved.
#pragma once

#include "platform/engine/render/renderer.h"
#include "platform/engine/scene/node.h"
#include "platform/engine/texture/texture.h"

#include <deque>

namespace vestra {

class MotionStreak : public Node, public TextureProtocol {
public:
    // A point is added after every `minSegment` points of movement, and fades out within `fade` seconds.
    static MotionStreak* create(float fade, float minSegment, float stroke, const Color3B& color, const std::string& textureFile);
    static MotionStreak* create(float fade, float minSegment, float stroke, const Color3B& color, Texture2D* texture);

    void reset(); // Clears the trail.
    void setTexture(Texture2D* newTexture) override { texture = newTexture; }
    Texture2D* getTexture() const override { return texture; }
    void setBlendFunc(const BlendFunc& newBlend) override { blend = newBlend; }
    const BlendFunc& getBlendFunc() const override { return blend; }

    void update(float dt) override;
    void draw(Renderer* renderer, const Mat4& transform, uint32_t flags) override;

private:
    struct Point {
        Vec2 place; // in the parent's space
        float life; // 1 at first
    };

    float fade = 1, minSegment = 0, stroke = 1;
    RefPtr<Texture2D> texture;
    BlendFunc blend = BlendFunc::ALPHA_NON_PREMULTIPLIED;
    std::deque<Point> points;
    std::vector<Vertex> vertices;
    std::vector<uint16_t> indices;
    TrianglesCommand command;
};

}
