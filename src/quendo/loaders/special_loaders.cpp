/*
 * Registers the engine extensions that files can name: special sprites, clipping and matte nodes,
 * layout helpers and two layers. The sprite tables build on spriteProperties and the others on the
 * tables of NodeLoader, so a table here holds just what its class adds or overrides.
 * specialLoaders ties each class name to a table and, for the matte node, to a maker function.
 */
#include "src/engine_ext/control/block_touch_layer.h"
#include "src/engine_ext/frame_action_sprite.h"
#include "src/engine_ext/layout/fitted_sprite.h"
#include "src/engine_ext/layout/stack_node.h"
#include "src/engine_ext/layout/stretched_bar.h"
#include "src/engine_ext/matte_node.h"
#include "src/engine_ext/polygon_clipping_node.h"
#include "src/engine_ext/safe_area_layer.h"
#include "src/engine_ext/tiled_polygon_sprite.h"
#include "src/quendo/loaders/class_loaders.h"

using namespace vestra;

namespace quendo {

namespace {

using Type = PropertyType;

const PropertyTable frameActionSprite {
    &spriteProperties,
    {
        { Type::String, "frameNamePrefix", set<&VYQFrameActionSprite::setFrameNamePrefix> },
        { Type::Byte, "frameIndex", set<&VYQFrameActionSprite::setFrameIndex> },
    },
};

const PropertyTable tiledPolygonSprite {
    &spriteProperties,
    { { Type::PbVertsFile, "pbVertsFile", set<&TiledPolygonSprite::setPbvertsFile> } },
};

// The outline can come from a named file or as a list of points in the property itself, each
// through its own setter.
const PropertyTable polygonClippingNode {
    &NodeLoader::nodeProperties,
    {
        { Type::Check, "Inverted", set<&PolygonClippingNode::setInverted> },
        { Type::PolygonFile, "PolygonFile", set<&PolygonClippingNode::setPolygonFile> },
        { Type::PolygonVerts, "polygonVerts",
            with<PolygonClippingNode,
                [](PolygonClippingNode& node, const PropertyValue& value) {
                    // A value that holds no points reads as an empty list, and that is passed on
                    // too.
                    node.setPolygonVerts(value.as<std::vector<Vec2>>());
                }> },
    },
};

// Matte nodes have their own factory for these files, so their entry below uses loaderBy with this
// function instead of loaderOf.
MatteNode* makeMatte(KIVReader&) { return MatteNode::createFromQuendo(); }

const PropertyTable matteNode {
    &NodeLoader::nodeProperties,
    {
        { Type::IntegerLabeled, "algorithmType",
            with<MatteNode,
                [](MatteNode& node, const PropertyValue& value) {
                    // The file holds a plain number, which makes the numbers of AlgorithmType part
                    // of the file format: renumbering the enum would change what stored files
                    // show. A value of another kind reads as 0.
                    node.setAlgorithmType(static_cast<AlgorithmType>(value.as<int>()));
                }> },
        { Type::BlendFunc, "blendFunc", set<&MatteNode::setBlendFunc> },
    },
};

const PropertyTable fittedSprite { &spriteProperties, { { Type::Size, "box", set<&FittedSprite::setBox> } } };

const PropertyTable stackNode {
    &NodeLoader::nodeProperties,
    {
        { Type::Integer, "columns", set<&StackNode::setColumns> },
        { Type::Float, "gap", set<&StackNode::setGap> },
        { Type::Size, "cell", set<&StackNode::setCell> },
        { Type::IntegerLabeled, "alignment", set<&StackNode::setAlignment> },
    },
};

const PropertyTable stretchedBar { &NodeLoader::nodeProperties, { { Type::Float, "inset", set<&StretchedBar::setInset> } } };

// The device decides the position and size of this layer, so those in the file are ignored.
const PropertyTable safeAreaLayer {
    &NodeLoader::nodeProperties,
    { { Type::Position, "position", nothing }, { Type::Size, "contentSize", nothing } },
    { Type::Position, Type::Size },
};

}

std::span<const ClassLoader> specialLoaders()
{
    // Two names share PolygonClippingNode and its table, so either gives the same node.
    // QSBlockTouchLayer and MatteRenderNode add no properties and use a table of NodeLoader
    // directly. The array is static because the returned span refers to it after the call.
    static constexpr ClassLoader loaders[] = {
        { "VYQFrameActionSprite", loaderOf<VYQFrameActionSprite, frameActionSprite> },
        { "QSBlockTouchLayer", loaderOf<QSBlockTouchLayer, NodeLoader::layerProperties> },
        { "TiledPolygonSprite", loaderOf<TiledPolygonSprite, tiledPolygonSprite> },
        { "KIVPolygonClippingNode", loaderOf<PolygonClippingNode, polygonClippingNode> },
        { "KIVPolygonClippingNode2", loaderOf<PolygonClippingNode, polygonClippingNode> },
        { "MatteNode", loaderBy<matteNode, makeMatte> },
        { "MatteRenderNode", loaderOf<MatteRenderNode, NodeLoader::nodeProperties> },
        { "FittedSprite", loaderOf<FittedSprite, fittedSprite> },
        { "StackNode", loaderOf<StackNode, stackNode> },
        { "StretchedBar", loaderOf<StretchedBar, stretchedBar> },
        { "KivSafeAreaLayer", loaderOf<KivSafeAreaLayer, safeAreaLayer> },
    };
    return loaders;
}

}
