/*
 * Binds the basic visible classes, from plain nodes and layers to sprites, nine-slice sprites and
 * embedded files, to the properties they accept. Each table adds its own rows and leaves the rest
 * to the node or layer table below it. pictureLoaders() pairs the class names with functions that
 * make a loader for the matching table.
 */
#include "platform/engine/draw/scale9_sprite.h"
#include "platform/engine/draw/sprite.h"
#include "platform/engine/render/custom_material.h"
#include "platform/engine/scene/layer.h"
#include "src/quendo/loaders/class_loaders.h"
#include "src/quendo/reader/kiv_file.h"
#include "src/quendo/schema/quendo_info.pb.h"

using namespace vestra;

namespace quendo {

namespace {

using Type = PropertyType;

// Converting the value reads the nested file and yields its root node. Regular properties are
// handled before extra ones, so the root is already in place when parseProperties() looks for it
// to redirect the extras.
const PropertyTable embeddedFile {
    &NodeLoader::nodeProperties,
    { { Type::KIVFile, "kivFile", set<&KIVFile::setKIVFileNode> } },
};

const PropertyTable colorLayer {
    &NodeLoader::layerProperties,
    { { Type::BlendFunc, "blendFunc", set<&LayerColor::setBlendFunc> } },
};

const PropertyTable gradientLayer {
    &NodeLoader::layerProperties,
    {
        { Type::Color3, "startColor", set<&LayerGradient::setStartColor> },
        { Type::Color3, "endColor", set<&LayerGradient::setEndColor> },
        { Type::Byte, "startOpacity", set<&LayerGradient::setStartOpacity> },
        { Type::Byte, "endOpacity", set<&LayerGradient::setEndOpacity> },
        { Type::BlendFunc, "blendFunc", set<&LayerGradient::setBlendFunc> },
        { Type::Point, "vector", set<&LayerGradient::setVector> },
    },
};

void setFrame(Sprite& sprite, const PropertyValue& value)
{
    // An empty frame name converts to null; the sprite then keeps the frame it has.
    if (auto* frame = value.as<SpriteFrame*>())
        sprite.setSpriteFrame(frame);
}

void setMaterialBall(Sprite& sprite, const PropertyValue& value)
{
    const QuendoInfo::MaterialBall& ball = value.message().materialball();
    sprite.setCustomMaterial(ball.materialballpath());
    // The material can be asked for only after its path has been set. If there is none, the
    // parameters are skipped.
    CustomMaterial* material = sprite.getCustomMaterial();
    if (!material)
        return;
    // A protobuf map has no defined iteration order. Copying it into a std::map sets the
    // parameters sorted by name, the same way on each run.
    const std::map<std::string, float> ordered(ball.params().begin(), ball.params().end());
    for (const auto& [name, parameter] : ordered)
        material->setParamFloat(name, parameter);
}

}

const PropertyTable spriteProperties {
    &NodeLoader::nodeProperties,
    {
        { Type::SpriteFrame, "displayFrame", with<Sprite, setFrame> },
        { Type::Flip, "flip",
            with<Sprite,
                [](Sprite& sprite, const PropertyValue& value) {
                    sprite.setFlippedX(value.as<Flips>().x);
                    sprite.setFlippedY(value.as<Flips>().y);
                }> },
        { Type::BlendFunc, "blendFunc", set<&Sprite::setBlendFunc> },
        { Type::Check, "useMaterial", set<&Sprite::setMaterialEnable> },
        { Type::MaterialBall, "materialBall", with<Sprite, setMaterialBall> },
        { Type::ToggleGroup, "copyFlipXDir", set<&Sprite::setCopyFlipXDir> },
        { Type::ToggleGroup, "copyFlipYDir", set<&Sprite::setCopyFlipYDir> },
    },
};

namespace {

// The contentSize row hides the one in the node table, which would otherwise call
// Node::setContentSize(). The size comes from preferedSize instead, and that spelling has to match
// the stored name.
const PropertyTable nineSliceSprite {
    &NodeLoader::nodeProperties,
    {
        { Type::SpriteFrame, "spriteFrame",
            with<Scale9Sprite,
                [](Scale9Sprite& sprite, const PropertyValue& value) {
                    if (auto* frame = value.as<SpriteFrame*>())
                        sprite.setSpriteFrame(frame);
                }> },
        { Type::BlendFunc, "blendFunc", set<&Scale9Sprite::setBlendFunc> },
        { Type::Size, "contentSize", nothing },
        { Type::Size, "preferedSize", set<&Scale9Sprite::setPreferredSize> },
        { Type::Float, "insetLeft", set<&Scale9Sprite::setInsetLeft> },
        { Type::Float, "insetTop", set<&Scale9Sprite::setInsetTop> },
        { Type::Float, "insetRight", set<&Scale9Sprite::setInsetRight> },
        { Type::Float, "insetBottom", set<&Scale9Sprite::setInsetBottom> },
        { Type::ToggleGroup, "copyFlipXDir", set<&Scale9Sprite::setCopyFlipXDir> },
        { Type::ToggleGroup, "copyFlipYDir", set<&Scale9Sprite::setCopyFlipYDir> },
    },
};

Scale9Sprite* makeNineSlice(KIVReader&)
{
    Scale9Sprite* sprite = Scale9Sprite::create();
    // Applies when the file stores no anchorPoint; a stored one is set on the finished sprite
    // later and replaces it.
    sprite->setAnchorPoint({ 0, 0 });
    return sprite;
}

}

std::span<const ClassLoader> pictureLoaders()
{
    // Lambdas without captures convert to function pointers, which lets the rows be constexpr. The
    // first two use the constructors' default tables, and the colour layers name LayerLoader as
    // the base of their loader.
    static constexpr ClassLoader loaders[] = {
        { "QSNode", []() -> NodeLoader* { return new NodeLoader; } },
        { "QSLayer", []() -> NodeLoader* { return new LayerLoader; } },
        { "QSLayerColor", loaderOf<LayerColor, colorLayer, LayerLoader> },
        { "QSLayerGradient", loaderOf<LayerGradient, gradientLayer, LayerLoader> },
        { "QSSprite", loaderOf<Sprite, spriteProperties> },
        { "QSScale9Sprite", loaderBy<nineSliceSprite, makeNineSlice> },
        { "KIVFile", loaderOf<KIVFile, embeddedFile> },
    };
    return loaders;
}

}
