/*
 * Builds a tree of nodes by walking the JSON depth first. A node gets its properties, tracks and
 * member name before its children are read, and its loaded hook runs last, so that it finds
 * everything below in place. The first node made becomes the root, to which controls and members
 * are bound unless they name the owner. Each file read gets a new timeline player.
 */
#include "platform/engine/builder/reader.h"

#include "platform/base/log.h"
#include "platform/engine/file/file_utils.h"
#include "platform/engine/scene/config.h"
#include "platform/engine/scene/director.h"

namespace vestra::builder {

Node* Reader::readNodeGraphFromFile(const std::string& name, Ref* newOwner)
{
    std::string error;
    // Text that does not parse gives null, whose members are null as well, so readNode finds no
    // class to make.
    const Json file = Json::parse(FileUtils::getInstance()->getStringFromFile(name), error);
    animations = makeRef<TimelinePlayer>(file["sequences"]);
    root = nullptr;
    owner = newOwner;
    if (!readNode(file["root"], Director::getInstance()->getWindowSize()))
        os::log(
            os::LogWarning, "builder", name + " cannot be read: " + (error.empty() ? "its root is of no known class" : error));
    animations->setRootNode(root);
    return root;
}

Node* Reader::readNode(const Json& description, const Size& container)
{
    const NodeFactory* factory = factories.find(description["class"].string_value());
    Node* node = factory ? factory->createNode() : nullptr;
    if (!node)
        return nullptr;
    // Set before the properties are read, as those of the root itself may name it as their target.
    if (!root)
        root = node;
    node->setCascadeOpacityEnabled(VestraConfig::getOpacityQSBEnable());
    node->setCascadeColorEnabled(VestraConfig::getColorQSBEnable());

    for (const Json& property : description["props"].array_items()) {
        if (property[0] == "control")
            connectControl(*node, property[1]);
        else
            NodeFactory::setProperty(*node, property[0].string_value(), property[1], container);
    }
    if (description["tracks"].is_object())
        animations->addNode(node, description["tracks"]);

    if (const std::string& member = description["member"].string_value(); !member.empty()) {
        node->setName(member);
        if (auto* hooks = dynamic_cast<ReaderHooks*>(targetNamed(description["of"])))
            hooks->onAssignMember(member, node);
    }
    for (const Json& child : description["children"].array_items()) {
        // The size is read after the node's properties, which may have set it, because the
        // children's percentages refer to it.
        if (Node* made = readNode(child, node->getContentSize()))
            node->addChild(made);
    }
    if (auto* hooks = dynamic_cast<ReaderHooks*>(node))
        hooks->onNodeLoaded();
    return node;
}

// The value is [selector, target, mask of events].
void Reader::connectControl(Node& node, const Json& value) const
{
    Ref* target = targetNamed(value[1]);
    auto* hooks = dynamic_cast<ReaderHooks*>(target);
    auto* control = dynamic_cast<Control*>(&node);
    if (!hooks || !control)
        return;
    // An empty handler leaves the control unconnected.
    if (Control::Handler handler = hooks->onResolveControlSelector(value[0].string_value()))
        control->addTarget(target, std::move(handler), value[2].int_value());
}

}
