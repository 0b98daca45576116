// Nodes as large as the window that can take touches, plain or filled with a colour.
#pragma once

#include "platform/engine/input/event.h"
#include "platform/engine/render/renderer.h"
#include "platform/engine/scene/node.h"

#include <array>

namespace vestra {

// The size is read from the window once, in init(). Touch and keyboard input start switched off,
// and a listener pointer that is not null is itself the record that the input is on.
class Layer : public Node {
public:
    static Layer* create();
    bool init() override;

    virtual bool onTouchBegan(Touch* touch, Event* event); // claims nothing
    virtual void onTouchMoved(Touch*, Event*) { }
    virtual void onTouchEnded(Touch*, Event*) { }
    virtual void onTouchCancelled(Touch*, Event*) { }

    virtual void setTouchEnabled(bool on);
    // Tells whether a listener exists; there is no separate flag to keep in step.
    bool isTouchEnabled() const { return touchListener; }
    virtual void setSwallowsTouches(bool on);
    bool isSwallowsTouches() const { return swallowsTouches; }
    TouchListener* getTouchListener() const { return touchListener; }

    void setKeyboardEnabled(bool on);
    virtual void onKeyPressed(int, Event*) { }
    virtual void onKeyReleased(int, Event*) { }

    void setAccelerometerEnabled(bool on) { accelerometerEnabled = on; } // stored only
    bool isAccelerometerEnabled() const { return accelerometerEnabled; }

private:
    RefPtr<TouchListener> touchListener;
    RefPtr<KeyboardListener> keyboardListener;
    // Outlives the listener, so the choice survives switching touches off and on.
    bool swallowsTouches = true;
    bool accelerometerEnabled = false;
};

// The fill follows the node's content size, displayed colour and displayed opacity as they are at
// each draw, so changing them needs no further call.
class LayerColor : public Layer, public BlendProtocol {
public:
    static LayerColor* create();
    static LayerColor* create(const Color4B& color);
    static LayerColor* create(const Color4B& color, float width, float height);
    bool initWithColor(const Color4B& color, float width, float height);

    void setBlendFunc(const BlendFunc& newBlend) override { blend = newBlend; }
    const BlendFunc& getBlendFunc() const override { return blend; }
    void draw(Renderer* renderer, const Mat4& transform, uint32_t flags) override; // also at opacity 0: it serves as a stencil

protected:
    // Called by draw() on every frame drawn. An override must set all four entries, as floats from
    // 0 to 1, because the array arrives without values.
    virtual void fillColors(std::array<Color4F, 4>& corners) const; // lower left, lower right, upper left, upper right

private:
    BlendFunc blend = BlendFunc::ALPHA_NON_PREMULTIPLIED;
    TrianglesCommand command;
    // A member rather than a local of draw(), since the command is given a pointer to it.
    std::array<Vertex, 4> vertices;
};

// Runs from the start colour to the end colour along the vector.
class LayerGradient : public LayerColor {
public:
    static LayerGradient* create();
    static LayerGradient* create(const Color4B& start, const Color4B& end, const Vec2& vector = { 0, -1 });

    // The start colour is the node's own colour, so it takes part in colour cascading.
    void setStartColor(const Color3B& color) { setColor(color); }
    const Color3B& getStartColor() const { return getColor(); }
    void setEndColor(const Color3B& color) { endColor = color; }
    const Color3B& getEndColor() const { return endColor; }
    // Multiplied by the displayed opacity when drawn, so setOpacity() fades both ends in
    // proportion: 128 here under a displayed 128 gives about 64.
    void setStartOpacity(uint8_t value) { startOpacity = value; }
    uint8_t getStartOpacity() const { return startOpacity; }
    void setEndOpacity(uint8_t value) { endOpacity = value; }
    uint8_t getEndOpacity() const { return endOpacity; }
    void setVector(const Vec2& direction) { vector = direction; }
    const Vec2& getVector() const { return vector; }

protected:
    void fillColors(std::array<Color4F, 4>& corners) const override;

private:
    Color3B endColor;
    uint8_t startOpacity = 255, endOpacity = 255;
    // Only the direction counts, as fillColors() normalises it; (0, -1) and (0, -5) look alike.
    Vec2 vector { 0, -1 };
};

}
