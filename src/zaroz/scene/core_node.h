// The two kinds of node that scene files build with a CoreLoader in them.
#pragma once

#include "src/quendo/loaders/node_loader.h"
#include "src/zaroz/scene/core_loader.h"

namespace zaroz {

// Joins an engine node and a CoreLoader in one object, with the loader's self pointing to that
// same object. The static loaders narrow the file's root to T and give null when it is of another
// kind. Entering and leaving the stage connects and disconnects the timelines.
template <typename T, typename Base> class CoreBase : public Base, public CoreLoader {
public:
    static T* create() { return vestra::createWith<T>(&Base::init); }
    static T* loadByQuendoFile3(const std::string& path, quendo::NodeLoaderLibrary* library, Ref* owner)
    {
        return dynamic_cast<T*>(CoreLoader::loadByQuendoFile3(path, library, owner));
    }
    static T* loadByQuendoFile1(const std::string& path) { return loadByQuendoFile3(path, nullptr, nullptr); }

    CoreBase() : CoreLoader(this) { }
    virtual void onLayerDidLoad() { }
    void onEnter() override
    {
        Base::onEnter();
        entered();
    }
    void onExit() override
    {
        // The reverse of onEnter(): the timelines lose their delegate before the base class takes
        // the node off the stage.
        left();
        Base::onExit();
    }
};

class CoreLayer : public CoreBase<CoreLayer, vestra::Layer> { };
class CoreNode : public CoreBase<CoreNode, Node> { };

using CoreLayerLoader = quendo::LoaderOf<CoreLayer, quendo::LayerLoader>;
using CoreNodeLoader = quendo::LoaderOf<CoreNode>;

}
