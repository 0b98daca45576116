/*
 * Turns the stored properties of one scene-file node into calls on the finished node.
 * parseProperties() walks the regular properties first and the extra ones after them, and hands
 * each to handleProperties(), which settles the type code, remembers a base value for animated
 * names, wraps the message in a PropertyValue and looks for a setter in the loader's table. A
 * value without a setter may end up in the custom map, which goes back to the caller. One Reading
 * carries the reader, the parent and that map through the calls for a node.
 */
#include "src/quendo/loaders/node_loader.h"

#include "platform/base/log.h"
#include "platform/engine/object/log.h"
#include "platform/engine/scene/layer.h"
#include "src/quendo/reader/keyframe_values.h"
#include "src/quendo/reader/kiv_file.h"
#include "src/quendo/reader/kiv_reader.h"
#include "src/quendo/schema/quendo_info.pb.h"

#include <stdexcept>

using namespace vestra;

namespace quendo {

// The null base ends the search through chained tables here. Since properties are applied in
// stored order and positionOffset adds to the current position, it has to come after position:
// (100, 50) followed by an offset of (5, -5) gives (105, 45), while the reverse order loses the
// offset.
const PropertyTable NodeLoader::nodeProperties {
    nullptr,
    {
        { PropertyType::Position, "position",
            with<Node, [](Node& node, const PropertyValue& value) { node.setPosition(value.as<Vec2>()); }> },
        { PropertyType::Point, "positionOffset",
            with<Node, [](Node& node, const PropertyValue& value) { node.setPosition(node.getPosition() + value.as<Vec2>()); }> },
        { PropertyType::String, "nodeName", set<&Node::setName> },
        { PropertyType::Size, "contentSize", set<&Node::setContentSize> },
        { PropertyType::Point, "anchorPoint", set<&Node::setAnchorPoint> },
        { PropertyType::ScaleLock, "scale",
            with<Node, [](Node& node, const PropertyValue& value) { node.setScale(value.as<Vec2>().x, value.as<Vec2>().y); }> },
        { PropertyType::FloatXY, "skew",
            with<Node,
                [](Node& node, const PropertyValue& value) {
                    node.setSkewX(value.as<Vec2>().x);
                    node.setSkewY(value.as<Vec2>().y);
                }> },
        { PropertyType::Degrees, "rotation", set<&Node::setRotation> },
        { PropertyType::Degrees, "rotationX", set<&Node::setRotationSkewX> },
        { PropertyType::Degrees, "rotationY", set<&Node::setRotationSkewY> },
        { PropertyType::Integer, "tag", set<&Node::setTag> },
        { PropertyType::Check, "visible", set<&Node::setVisible> },
        { PropertyType::Check, "ignoreAnchorPointForPosition", set<&Node::setIgnoreAnchorPointForPosition> },
        { PropertyType::Check, "cascadeOpacityEnabled", set<&Node::setCascadeOpacityEnabled> },
        { PropertyType::Check, "cascadeColorEnabled", set<&Node::setCascadeColorEnabled> },
        { PropertyType::Byte, "opacity", set<&Node::setOpacity> },
        { PropertyType::Color3, "color", set<&Node::setColor> },
    },
};

// The mouse and keyboard rows do nothing but still count as a match. Without them the two flags
// would fall through to keepCustomProperty() and turn up in the custom map.
const PropertyTable NodeLoader::layerProperties {
    &nodeProperties,
    {
        { PropertyType::Check, "isTouchEnabled", set<&Layer::setTouchEnabled> },
        { PropertyType::Check, "isAccelerometerEnabled", set<&Layer::setAccelerometerEnabled> },
        { PropertyType::Check, "isMouseEnabled", nothing },
        { PropertyType::Check, "isKeyboardEnabled", nothing },
    },
};

Node* NodeLoader::createNode(Node*, KIVReader*) { return Node::create(); }

Node* LayerLoader::createNode(Node*, KIVReader*) { return Layer::create(); }

// --- Properties of one node -------------------------------------------------------------------------------------------

struct NodeLoader::Reading {
    // The references point at arguments of parseProperties(), so a Reading must not outlive that
    // call.
    KIVReader& reader;
    Node* parent;
    const std::string& zappetName;
    const std::string& zappetKey;
    ValueMap custom; // what the class does not take itself
};

ValueMap NodeLoader::parseProperties(Node* node, Node* parent, KIVReader& reader, const QuendoInfo::Node& message,
    const std::string& zappetName, const std::string& zappetKey) const
{
    Reading reading { reader, parent, zappetName, zappetKey, {} };
    for (const QuendoInfo::Property& property : message.properties())
        handleProperties(reading, node, property, true);

    Node* target = node;
    for (const QuendoInfo::Property& property : message.extraproperties()) {
        const std::string& name = reader.readCachedString(property.name());
        bool taken = true;
        auto* embedded = dynamic_cast<KIVFile*>(target);
        if (embedded && embedded->getKIVFileNode()) {
            target = embedded->getKIVFileNode(); // from here on all go there
            taken = reader.isPropertyDeclared(target, name);
        } else if (!embedded && target == reader.getAnimationManager()->getRootNode()) {
            // Extra properties on the document's own root also declare their names for that root;
            // on other plain nodes they are only applied.
            reader.declareProperty(target, name);
        }
        handleProperties(reading, target, property, taken);
    }
    return reading.custom;
}

namespace {

void rememberBaseValue(KIVReader& reader, Node* node, const std::string& name, int type, const QuendoInfo::Value& stored)
{
    KIVAnimationManager* manager = reader.getAnimationManager();
    // For a sprite frame this value is a pair, sheet first and frame name second. The frame itself
    // is stored next to it as an object, unless its name is empty; then the pair alone remains.
    const Value value = assignProtobufToQSValue(reader, type, stored, true);
    manager->setBaseValue(value, node, name);
    if (type != PropertyType::SpriteFrame)
        return;
    const std::string sheet = value.asValueVector()[0].asString(), frame = value.asValueVector()[1].asString();
    if (frame.empty())
        return;
    manager->setObject(reader.getSpriteFrameByName(frame, sheet, true), node, name);
    manager->addSpriteFrameForNode(node, name, frame, sheet);
}

// What an owner may ask for by name although no class knows it.
bool keepCustomProperty(ValueMap& custom, const std::string& name, const PropertyValue& value)
{
    // The type has been normalised by now, so Integer2 arrives here as Integer. A name that occurs
    // twice keeps the later value, and false sends the caller on to the log message.
    switch (value.getType()) {
    case PropertyType::Float: custom[name] = Value(static_cast<double>(value.as<float>())); return true;
    case PropertyType::Integer: custom[name] = Value(value.as<int>()); return true;
    case PropertyType::Check: custom[name] = Value(value.as<bool>()); return true;
    case PropertyType::String: custom[name] = Value(value.as<std::string>()); return true;
    default: return false;
    }
}

// A texture that is found as a frame is taken as one.
const PropertySetter* findSetter(const PropertyTable& table, const PropertyValue& value)
{
    // Only the lookup changes type: a Texture named "texture" that resolves to a frame finds the
    // row (SpriteFrame, "texture"). The value itself stays a Texture, and as<SpriteFrame*>()
    // depends on that to read the right field.
    const bool isFrame = value.getType() == PropertyType::Texture && value.as<SpriteFrame*>();
    return table.find(isFrame ? PropertyType::SpriteFrame : value.getType(), value.getName());
}

// A value that lacks something is left out, not the node.
void apply(const PropertySetter& row, Node& node, const PropertyValue& value)
{
    // Catches std::logic_error and what derives from it, such as the std::invalid_argument of
    // setWholeTexture(). Other exceptions pass through and end the reading of the node.
    try {
        row.set(node, value);
    } catch (const std::logic_error& error) {
        os::log(os::LogError, "quendo",
            format("文件【%s】 %s: %s", value.getReader().getAnimationManager()->getKIVFileName().c_str(),
                value.getName().c_str(), error.what()));
    }
}

// A property that nobody takes is read all the same where reading loads something.
void loadOnly(const PropertyValue& value)
{
    // The results are dropped because the effect is what counts: the embedded file is read, and
    // the sheets of a frame set enter the sprite frame cache.
    if (value.getType() == PropertyType::KIVFile || value.getType() == PropertyType::TableviewKivFile)
        value.as<Node*>();
    else if (value.getType() == PropertyType::FrameSet)
        value.as<std::vector<FramePath>>();
}

}

void NodeLoader::handleProperties(Reading& reading, Node* node, const QuendoInfo::Property& property, bool setProp) const
{
    KIVReader& reader = reading.reader;
    const std::string& name = reader.readCachedString(property.name());
    // The flag is read from this loader's own table, not from its bases. Where it is false,
    // IntegerLabeled keeps its code and matches only rows of that type.
    const bool isInteger = property.type() == PropertyType::Integer2
        || (property.type() == PropertyType::IntegerLabeled && table.takesChoicesAsIntegers);
    const int type = isInteger ? PropertyType::Integer : property.type();
    if (PropertyType::isIgnored(type))
        return;
    // This is thrown outside apply(), so an unknown code stops the whole node instead of skipping
    // one property.
    if (!PropertyType::isKnown(type))
        throw SceneFileError(format("文件【%s】zappetName【%s】无法解析的属性类型【%d】",
            reader.getAnimationManager()->getKIVFileName().c_str(), reading.zappetName.c_str(), type));

    // Happens before setProp is looked at, so a property that is not going to be set still leaves
    // its base value.
    if (PropertyType::isAnimatable(type) && reader.getAnimatedProperties().contains(name))
        rememberBaseValue(reader, node, name, type, property.value());

    // The parent is that of the node being parsed, even when the target has moved to an embedded
    // file's root; relative positions and sizes are measured against it.
    const PropertyValue value(reader, reading.parent, type, name, property.value(), reading.zappetKey);
    if (!setProp)
        loadOnly(value);
    else if (const PropertySetter* row = findSetter(table, value))
        apply(*row, *node, value);
    else if (!keepCustomProperty(reading.custom, name, value))
        log("Unexpected property: '%s'!\n", name.c_str());
}

}
