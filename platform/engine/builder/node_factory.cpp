/*
 * Sets node properties from JSON by name and finds the factory for a class name. A property goes
 * first to the special case for particle images, then to a table of fixed setters, and only a name
 * missing from both reaches applyProperty(). The setters test the type of the node themselves, so
 * a property that does not suit the node is dropped without a word. Factories start from one
 * shared set of defaults; create() hands out a copy, which can be extended without changing the
 * others.
 */
#include "platform/engine/builder/node_factory.h"

#include "platform/engine/builder/property_actions.h"
#include "platform/engine/draw/particle_system.h"
#include "platform/engine/draw/scale9_sprite.h"
#include "platform/engine/draw/sprite.h"
#include "platform/engine/scene/config.h"
#include "platform/engine/widget/control_button.h"

#include <algorithm>

namespace vestra::builder {

namespace {

using Setter = std::function<void(Node&, const Json&)>;

// Turns a setter for one class into one for any Node, which does nothing if the node is not a T. T
// has to be named at each use, because it cannot be deduced from a lambda, and the lambda must
// capture nothing to become a function pointer.
template <typename T> Setter on(void (*set)(T&, const Json&))
{
    return [set](Node& node, const Json& value) {
        if (auto* typed = dynamic_cast<T*>(&node))
            set(*typed, value);
    };
}

// Files come from a server, so what would cost memory is limited.
int fontSizeOf(const Json& value) { return std::clamp(value.int_value(), 1, 256); }
// [-5, 9000] becomes 0 by 8192.
Size sizeOf(const Json& value)
{
    return { std::clamp(numberOf(value[0]), 0.0F, 8192.0F), std::clamp(numberOf(value[1]), 0.0F, 8192.0F) };
}

// Unlike sizes, these four numbers are passed on without limits.
Color4F shadeOf(const Json& value) { return { numberOf(value[0]), numberOf(value[1]), numberOf(value[2]), numberOf(value[3]) }; }

void setParticleFrame(ParticleNode& system, const Json& value)
{
    SpriteFrame* frame = frameOf(value);
    // Without a frame the system keeps its present image and its position type.
    if (!frame)
        return;
    system.setDisplayFrame(frame);
    if (VestraConfig::isParticlePositionTypeGroupWhenSetTexture())
        system.positionType = ParticleNode::GROUPED;
}

// The properties that cannot be animated.
const std::multimap<std::string, Setter>& fixedProperties()
{
    using Value = const Json&;
    // A multimap, since one name can serve several classes: "preferedSize" stands here for
    // Scale9Sprite and for ZoomingControl, and each entry checks for its own. Names are compared
    // exactly, so the keys must stay spelled as the files have them.
    static const std::multimap<std::string, Setter> setters = {
        { "anchorPoint", [](Node& node, Value value) { node.setAnchorPoint(pointOf(value)); } },
        { "ignoreAnchorPointForPosition",
            [](Node& node, Value value) { node.setIgnoreAnchorPointForPosition(value.bool_value()); } },
        { "contentSize", [](Node& node, Value value) { node.setContentSize(sizeOf(value)); } },
        { "tag", [](Node& node, Value value) { node.setTag(value.int_value()); } },
        { "flip", on<Sprite>([](Sprite& sprite, Value value) {
             // Takes an array: [true, false] mirrors the sprite along x only.
             sprite.setFlippedX(value[0].bool_value()), sprite.setFlippedY(value[1].bool_value());
         }) },

        { "spriteFrame", on<Scale9Sprite>([](Scale9Sprite& sprite, Value value) { sprite.setSpriteFrame(frameOf(value)); }) },
        { "preferedSize", on<Scale9Sprite>([](Scale9Sprite& sprite, Value value) { sprite.setPreferredSize(sizeOf(value)); }) },
        { "insetLeft", on<Scale9Sprite>([](Scale9Sprite& sprite, Value value) { sprite.setInsetLeft(numberOf(value)); }) },
        { "insetTop", on<Scale9Sprite>([](Scale9Sprite& sprite, Value value) { sprite.setInsetTop(numberOf(value)); }) },
        { "insetRight", on<Scale9Sprite>([](Scale9Sprite& sprite, Value value) { sprite.setInsetRight(numberOf(value)); }) },
        { "insetBottom", on<Scale9Sprite>([](Scale9Sprite& sprite, Value value) { sprite.setInsetBottom(numberOf(value)); }) },

        { "string", on<Label>([](Label& label, Value value) { label.setString(value.string_value()); }) },
        { "fontName", on<Label>([](Label& label, Value value) { label.setSystemFontName(value.string_value()); }) },
        { "fontSize", on<Label>([](Label& label, Value value) { label.setSystemFontSize(fontSizeOf(value)); }) },
        { "dimensions",
            on<Label>([](Label& label, Value value) { label.setDimensions(sizeOf(value).width, sizeOf(value).height); }) },
        { "horizontalAlignment", on<Label>([](Label& label, Value value) { label.setHorizontalAlignment(value.int_value()); }) },
        { "verticalAlignment", on<Label>([](Label& label, Value value) { label.setVerticalAlignment(value.int_value()); }) },

        { "enabled", on<Control>([](Control& control, Value value) { control.setEnabled(value.bool_value()); }) },
        { "preferedSize",
            on<ZoomingControl>([](ZoomingControl& button, Value value) { button.setPreferredSize(sizeOf(value)); }) },
        { "zoomOnTouchDown",
            on<ZoomingControl>([](ZoomingControl& button, Value value) { button.setZoomOnTouchDown(value.bool_value()); }) },
        { "title|1", on<ControlButton>([](ControlButton& button, Value value) {
             // The "|1" is part of the key, and the entries that have it set the Normal state. A
             // title key with another ending is not in this table and goes on to applyProperty().
             button.setTitleForState(value.string_value(), Control::Normal);
         }) },
        { "titleTTFSize|1", on<ControlButton>([](ControlButton& button, Value value) {
             button.setTitleTTFSizeForState(fontSizeOf(value), Control::Normal);
         }) },
        { "titleColor|1", on<ControlButton>([](ControlButton& button, Value value) {
             button.setTitleColorForState(colorOf(value), Control::Normal);
         }) },
        { "backgroundSpriteFrame|1", on<ControlButton>([](ControlButton& button, Value value) {
             button.setBackgroundSpriteFrameForState(frameOf(value), Control::Normal);
         }) },

        { "emitterMode",
            on<ParticleNode>([](ParticleNode& system, Value value) { system.emitterMode = value.int_value() != 0; }) },
        { "emissionRate", on<ParticleNode>([](ParticleNode& system, Value value) { system.emissionRate = numberOf(value); }) },
        { "duration", on<ParticleNode>([](ParticleNode& system, Value value) { system.duration = numberOf(value); }) },
        { "totalParticles", on<ParticleNode>([](ParticleNode& system, Value value) {
             // 0 and negative counts become 1, and 5000 becomes 2000.
             system.setTotalParticles(std::clamp(value.int_value(), 1, 2000));
         }) },
        { "startColor", on<ParticleNode>([](ParticleNode& system, Value value) { system.startColor = shadeOf(value); }) },
        { "endColor", on<ParticleNode>([](ParticleNode& system, Value value) { system.endColor = shadeOf(value); }) },
    };
    return setters;
}

}

// `container` matters only to applyProperty(); the setters in the table do not get it.
void NodeFactory::setProperty(Node& node, const std::string& name, const Json& value, const Size& container)
{
    // The configuration decides which of the two names means the image. The other one gets no
    // special treatment and goes on to the table like any name.
    if (auto* system = dynamic_cast<ParticleNode*>(&node);
        system && name == (VestraConfig::isQSBParticleUseTexturePlist() ? "displayFrame" : "texture"))
        return setParticleFrame(*system, value);
    // Runs every setter under the name; those for other classes do nothing.
    const auto [first, last] = fixedProperties().equal_range(name);
    for (auto setter = first; setter != last; ++setter)
        setter->second(node, value);
    // Tests whether the name is known, not whether a setter took effect: "string" on a Sprite ends
    // above and does not reach applyProperty().
    if (first == last)
        applyProperty(node, name, value, container);
}

// Returns a copy, so factories registered on it stay out of the defaults.
NodeFactories NodeFactories::create() { return defaults(); }

// Reaches only the copies that create() makes afterwards; those handed out before stay as they
// are.
void NodeFactories::addDefaultFactory(const std::string& className, NodeFactory factory)
{
    defaults().registerFactory(className, std::move(factory));
}

void NodeFactories::registerFactory(const std::string& className, NodeFactory factory)
{
    // emplace() leaves an existing entry alone, so the first factory for a name wins: registering
    // "Sprite" on a copy of the defaults has no effect.
    factories.emplace(className, std::move(factory));
}

// Null for an unknown class. The pointer leads into this object's own map, so it must not outlive
// the object.
const NodeFactory* NodeFactories::find(const std::string& className) const
{
    const auto found = factories.find(className);
    return found == factories.end() ? nullptr : &found->second;
}

NodeFactories& NodeFactories::defaults()
{
    // Built on first use, so addDefaultFactory() also works while other static objects are being
    // initialised. The standard classes are in place before any addition and therefore keep their
    // names.
    static NodeFactories standard = [] {
        NodeFactories made;
        made.factories = {
            { "Node", NodeFactory::of<Node>() },
            { "Layer", NodeFactory::of<Layer>() },
            { "LayerColor", NodeFactory([] { return LayerColor::create(); }) },
            { "Sprite", NodeFactory([] { return Sprite::create(); }) },
            { "Scale9Sprite", NodeFactory([] { return Scale9Sprite::create(); }) },
            { "Label", NodeFactory([] { return Label::create(); }) },
            { "ControlButton", NodeFactory::of<ControlButton>() },
            { "ParticleSystemQuad", NodeFactory([] { return ParticleSystemQuad::create(); }) },
        };
        return made;
    }();
    return standard;
}

}
