// Makes the nodes of one class and gives them their properties. Loaders of a screen's own classes override createNode().
#pragma once

#include "platform/engine/object/value.h"
#include "src/quendo/loaders/property_table.h"

namespace QuendoInfo {
class Node;
class Property;
}

namespace quendo {

class NodeLoader : public vestra::Ref {
public:
    explicit NodeLoader(const PropertyTable& table = nodeProperties) : table(table) { }

    virtual vestra::Node* createNode(vestra::Node* parent, KIVReader* reader);

    // Applies the properties in stored order; extra properties of an embedded file go to its root, if that declares them.
    // Returns those that the class does not handle itself.
    vestra::ValueMap parseProperties(vestra::Node* node, vestra::Node* parent, KIVReader& reader, const QuendoInfo::Node& message,
        const std::string& zappetName, const std::string& zappetKey) const;

    static const PropertyTable nodeProperties, layerProperties;

private:
    struct Reading;
    void handleProperties(Reading& reading, vestra::Node* node, const QuendoInfo::Property& property, bool setProp) const;

    const PropertyTable& table;
};

class LayerLoader : public NodeLoader {
public:
    explicit LayerLoader(const PropertyTable& table = layerProperties) : NodeLoader(table) { }
    vestra::Node* createNode(vestra::Node* parent, KIVReader* reader) override;
};

// The loader of a class that is made by its create().
template <typename Class, typename Base = NodeLoader> class LoaderOf : public Base {
public:
    using Base::Base;
    vestra::Node* createNode(vestra::Node*, KIVReader*) override { return Class::create(); }
};

}
