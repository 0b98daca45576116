// The action "BoundPrice": the lowest price at which a unit may be shown, worked out from the player's history.
#pragma once

#include "platform/base/json.h"
#include "src/tarvik_sdk/ads/ad_types.h"

#include <functional>

namespace ad {

using AdBoundPriceMethod = std::function<float()>;

// The method of an unknown type answers 0.
AdBoundPriceMethod generateBoundPriceMethod(const std::string& type, const json11::Json& settings);

class AdBoundPriceAction {
public:
    explicit AdBoundPriceAction(const json11::Json& bounds);

    // The narrowest target that has an entry answers.
    float getBoundPrice(AdShowType showType, AdType adType, const std::string& adId) const;

private:
    using AdBoundPriceTarget = std::variant<AdShowType, AdType, std::string>;

    std::map<AdBoundPriceTarget, AdBoundPriceMethod> methods;
};

}
