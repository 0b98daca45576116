/*
 * Sets up window-sized nodes with touch and keyboard listeners, and draws rectangles filled with
 * one colour or a blend of two. A filled layer rebuilds its four corners on each draw: draw() asks
 * the virtual fillColors() for their colours, converts these to bytes and queues one triangles
 * command. The gradient overrides fillColors() alone and shares the rest of the drawing.
 */
#include "platform/engine/scene/layer.h"

#include "platform/engine/input/touch_methods.h"
#include "platform/engine/render/program.h"
#include "platform/engine/scene/director.h"

#include <algorithm>

namespace vestra {

// --- Layer ------------------------------------------------------------------------------------------------------------

Layer* Layer::create() { return createWith<Layer>(&Layer::init); }

bool Layer::init()
{
    // The position now places the lower-left corner, while scale and rotation still act about the
    // centre because of the 0.5 anchor.
    setIgnoreAnchorPointForPosition(true);
    setAnchorPoint({ 0.5f, 0.5f });
    setContentSize(Director::getInstance()->getWindowSize());
    return true;
}

bool Layer::onTouchBegan(Touch*, Event*) { return false; }

void Layer::setTouchEnabled(bool on) { switchTouches(this, touchListener, on, swallowsTouches); }

void Layer::setSwallowsTouches(bool on)
{
    // Stored even without a listener, because setTouchEnabled() passes the flag along when touches
    // are switched on later.
    swallowsTouches = on;
    if (touchListener)
        touchListener->setSwallowTouches(on);
}

void Layer::setKeyboardEnabled(bool on)
{
    // Without this check, a repeated call with true would register a second listener and lose the
    // handle to the first.
    if (on == static_cast<bool>(keyboardListener.get()))
        return;
    EventDispatcher* dispatcher = Director::getInstance()->getEventDispatcher();
    if (!on) {
        dispatcher->removeEventListener(keyboardListener);
        keyboardListener = nullptr;
        return;
    }
    keyboardListener = KeyboardListener::create();
    keyboardListener->onKeyPressed = [this](KeyCode code, Event* event) { onKeyPressed(static_cast<int>(code), event); };
    keyboardListener->onKeyReleased = [this](KeyCode code, Event* event) { onKeyReleased(static_cast<int>(code), event); };
    // Bound to this node so that ~Node() can remove it: the handlers above capture a raw this and
    // must not outlive the layer.
    dispatcher->addListener(keyboardListener, this);
}

// --- LayerColor -------------------------------------------------------------------------------------------------------

LayerColor* LayerColor::create() { return create(Color4B(0, 0, 0, 0)); }

LayerColor* LayerColor::create(const Color4B& color)
{
    const Size window = Director::getInstance()->getWindowSize();
    return create(color, window.width, window.height);
}

LayerColor* LayerColor::create(const Color4B& color, float width, float height)
{
    return createWith<LayerColor>(&LayerColor::initWithColor, color, width, height);
}

bool LayerColor::initWithColor(const Color4B& color, float width, float height)
{
    if (!Layer::init())
        return false;
    setColor({ color.r, color.g, color.b });
    setOpacity(color.a);
    setContentSize({ width, height });
    return true;
}

static Color4F blended(const Color3B& color, float opacity)
{
    return { color.r / 255.f, color.g / 255.f, color.b / 255.f, opacity / 255.f };
}

void LayerColor::fillColors(std::array<Color4F, 4>& corners) const
{
    corners.fill(blended(getDisplayedColor(), getDisplayedOpacity()));
}

void LayerColor::draw(Renderer* renderer, const Mat4& transform, uint32_t flags)
{
    static uint16_t indices[] = { 0, 1, 2, 2, 1, 3 };
    std::array<Color4F, 4> corners;
    fillColors(corners);
    const Size& size = getContentSize();
    for (int i = 0; i < 4; ++i) {
        // Bit 0 of i selects the right side and bit 1 the top, so corner 2 is the upper left.
        // fillColors() has to use the same order.
        vertices[i].x = i & 1 ? size.width : 0;
        vertices[i].y = i & 2 ? size.height : 0;
        const Color4F& color = corners[i];
        vertices[i].color = { static_cast<uint8_t>(color.r * 255 + 0.5f), static_cast<uint8_t>(color.g * 255 + 0.5f),
            static_cast<uint8_t>(color.b * 255 + 0.5f), static_cast<uint8_t>(color.a * 255 + 0.5f) };
    }
    ProgramState* state = getProgramState() ? getProgramState() : ProgramState::shared(Program::colored, nullptr);
    command.init(getGlobalZOrder(), nullptr, state, blend, { vertices.data(), indices, 4, 6 }, transform, flags);
    renderer->addCommand(&command);
}

// --- LayerGradient ----------------------------------------------------------------------------------------------------

LayerGradient* LayerGradient::create() { return create({ 0, 0, 0, 255 }, { 0, 0, 0, 255 }); }

LayerGradient* LayerGradient::create(const Color4B& start, const Color4B& end, const Vec2& vector)
{
    const Size window = Director::getInstance()->getWindowSize();
    auto* layer = new LayerGradient;
    layer->autorelease();
    // The start alpha goes into startOpacity and the node's own opacity stays 255. Passed here as
    // well, it would count twice: 128 would show as about 64.
    layer->initWithColor(Color4B(start.r, start.g, start.b, 255), window.width, window.height);
    layer->endColor = { end.r, end.g, end.b };
    layer->startOpacity = start.a;
    layer->endOpacity = end.a;
    layer->vector = vector;
    return layer;
}

void LayerGradient::fillColors(std::array<Color4F, 4>& corners) const
{
    const float shown = getDisplayedOpacity() / 255.f;
    const Color4F from = blended(getDisplayedColor(), startOpacity * shown), to = blended(endColor, endOpacity * shown);
    const Vec2 direction = vector.normalized();
    // Dividing by this makes the outermost corners land exactly on 0 and 1, for slanted vectors
    // too. The lower bound keeps the division defined for a direction of zero length.
    const float reach = std::max(std::abs(direction.x) + std::abs(direction.y), 0.0001f); // of the corners along the vector
    for (int i = 0; i < 4; ++i) {
        const Vec2 corner { i & 1 ? 1.f : -1.f, i & 2 ? 1.f : -1.f };
        // For the default vector (0, -1) the lower corners give (1 / 1 + 1) / 2 = 1 and the upper
        // ones 0, so the start colour is on top. For (1, 1) the lower left gets 0, the upper right
        // 1 and the other two 0.5.
        const float share = (corner.dot(direction) / reach + 1) / 2;
        corners[i] = { from.r + (to.r - from.r) * share, from.g + (to.g - from.g) * share, from.b + (to.b - from.b) * share,
            from.a + (to.a - from.a) * share };
    }
}

}
