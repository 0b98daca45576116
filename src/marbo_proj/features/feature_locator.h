// How the tabs and adapters reach one another: each registers the interface that it implements, and nobody keeps a pointer.
//
//     FeatureLocator::getInstance()->addFeature<ICoinFeature>(this);
//     feature<ICoinFeature>().addCoin(50, placement, false);
#pragma once

#include "platform/engine/object/callbacks.h"

#include <typeindex>
#include <unordered_map>

namespace z5 {

// An interface's own bodies answer before its module is made and after it has gone, so no caller has to check for null.
class IFeature : public vestra::Watchable {
public:
    virtual ~IFeature() = default;
};

class FeatureLocator {
public:
    static FeatureLocator* getInstance();

    // Replaces an earlier object. The locator does not own it, and forgets it when it is destroyed.
    template <typename Interface> void addFeature(std::type_identity_t<Interface>* object)
    {
        features[typeid(Interface)] = object;
    }

    template <typename Interface> Interface* getFeature() const
    {
        const auto found = features.find(typeid(Interface));
        return found == features.end() ? nullptr : static_cast<Interface*>(found->second.get());
    }

private:
    std::unordered_map<std::type_index, vestra::Watched<IFeature>> features;
};

// The registered object, or else the plain interface.
template <typename Interface> Interface& feature()
{
    static Interface absent;
    Interface* registered = FeatureLocator::getInstance()->getFeature<Interface>();
    return registered ? *registered : absent;
}

}
