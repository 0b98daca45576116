// Stands for an embedded scene file until that file's root takes its place.
#pragma once

#include "platform/engine/scene/node.h"

namespace quendo {

class KIVFile : public vestra::Node {
public:
    static KIVFile* create() { return vestra::createWith<KIVFile>(&KIVFile::init); }
    bool init() override { return Node::init(); }

    void setKIVFileNode(vestra::Node* root) { embeddedRoot = root; }
    vestra::Node* getKIVFileNode() const { return embeddedRoot; }

private:
    vestra::RefPtr<vestra::Node> embeddedRoot;
};

}
