/*
 * Lets scene files configure particle systems through tables stacked on the one for plain nodes.
 * The lowest is generated from particlePairs, the next adds emitter settings, colours and the
 * texture, and the top one adds displayFrame. A lookup starts at the table bound to the class in
 * particleLoaders() and moves down until a row matches. The picture setters also record on the
 * system which frame or file it shows.
 */
#include "src/engine_ext/wqzqs_particle_system.h"
#include "src/quendo/loaders/class_loaders.h"
#include "src/quendo/reader/kiv_reader.h"
#include "src/quendo/timeline/particle_pairs.h"

#include <stdexcept>

using namespace vestra;

namespace quendo {

namespace {

using Type = PropertyType;

// The member pointer is a template argument, so each instance is a plain function that fits
// PropertySetter::set. Kind names the conversion because a field has no setter argument to derive
// it from.
template <auto field, typename Kind> void setField(Node& node, const PropertyValue& value)
{
    if (auto* system = dynamic_cast<ParticleNode*>(&node))
        system->*field = value.as<Kind>();
}

template <auto color, auto variance> void setColors(Node& node, const PropertyValue& value)
{
    auto* system = dynamic_cast<ParticleNode*>(&node);
    if (!system)
        return;
    const auto colors = value.as<ColorWithVariance>();
    system->*color = colors.color;
    system->*variance = colors.variance;
}

template <size_t index> void setPair(Node& node, const PropertyValue& value)
{
    if (auto* system = dynamic_cast<ParticleNode*>(&node))
        particlePairs[index].write(*system, value.as<Vec2>());
}

// Expands to one row per index, each with its own setPair instance: indexes 0, 1 and 2 give three
// rows. A new entry in particlePairs therefore gets its row without a change here.
template <size_t... index> std::vector<PropertySetter> pairRows(std::index_sequence<index...>)
{
    return { { particlePairs[index].type, particlePairs[index].name, setPair<index> }... };
}

// --- Pictures, with what finds them again once their sheets have been merged --------------------------------------------

void setWholeTexture(ParticleNode& system, const PropertyValue& value)
{
    auto* texture = value.as<Texture2D*>();
    // The exception is caught and logged by apply() in the node loader, so the system stays as it
    // was and the node is kept.
    if (!texture)
        throw std::invalid_argument("WQZQSParticleSystemQuadLoader得到一个空的Texture2D");
    system.setTexture(texture);
    system.setParticlyKeyInfo(false, texture->getPath(), value.getReader().getPlist());
}

void showFrame(ParticleNode& system, const SpriteFrame& frame, const std::unordered_set<std::string>& sheets)
{
    // The flag says whether the picture is known by a frame name; setWholeTexture() passes false
    // together with a file path.
    system.setParticlyKeyInfo(!frame.getName().empty(), frame.getName(), sheets);
    system.setTextureWithRect(frame.getTexture(), frame.getRect(), frame.isRotated(), frame.getOffset(), frame.getOriginalSize());
}

void setTextureFrame(ParticleNode& system, const PropertyValue& value)
{
    if (const auto* frame = value.as<SpriteFrame*>())
        showFrame(system, *frame, value.getReader().getPlist());
}

void setDisplayFrame(ParticleNode& system, const PropertyValue& value)
{
    // Records only the frame's own sheet, while setTextureFrame() passes the reader's whole set.
    // An empty frame name gives null and leaves the picture alone.
    if (const auto* frame = value.as<SpriteFrame*>())
        showFrame(system, *frame, { frame->getPlist() });
}

const PropertyTable particlePairProperties {
    &NodeLoader::nodeProperties,
    pairRows(std::make_index_sequence<std::size(particlePairs)>()),
};

// The two "texture" rows differ by type, and findSetter() decides between them. The IntegerLabeled
// rows match only while takesChoicesAsIntegers is false, as it is here by default.
const PropertyTable particleSystem {
    &particlePairProperties,
    {
        { Type::IntegerLabeled, "emitterMode", setField<&ParticleNode::emitterMode, int> },
        { Type::IntegerLabeled, "positionType", setField<&ParticleNode::positionType, int> },
        { Type::Float, "emissionRate", setField<&ParticleNode::emissionRate, float> },
        { Type::Float, "duration", setField<&ParticleNode::duration, float> },
        { Type::Integer, "totalParticles", set<&ParticleNode::setTotalParticles> },
        { Type::Color4FVar, "startColor", setColors<&ParticleNode::startColor, &ParticleNode::startColorVar> },
        { Type::Color4FVar, "endColor", setColors<&ParticleNode::endColor, &ParticleNode::endColorVar> },
        { Type::Check, "emitFirstFrameEnabled", set<&ParticleNode::setEmitFirstFrameEnabled> },
        { Type::BlendFunc, "blendFunc", set<&ParticleNode::setBlendFunc> },
        { Type::Texture, "texture", with<ParticleNode, setWholeTexture> },
        { Type::SpriteFrame, "texture", with<ParticleNode, setTextureFrame> },
    },
};

const PropertyTable sceneParticleSystem {
    &particleSystem,
    { { Type::SpriteFrame, "displayFrame", with<ParticleNode, setDisplayFrame> } },
};

}

std::span<const ClassLoader> particleLoaders()
{
    static constexpr ClassLoader loaders[] = {
        { "QSParticleSystemQuad", loaderOf<ParticleSystemQuad, particleSystem> },
        { "WQZParticleSystem", loaderOf<WQZQSParticleSystemQuad, sceneParticleSystem> },
    };
    return loaders;
}

}
