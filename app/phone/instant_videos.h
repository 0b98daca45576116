// The desktop has no advertisements. Every rewarded video is there, shows nothing, and is granted after a second.
#pragma once

#include "src/kivutils/node_helpers.h"
#include "src/marbo_proj/ads/sdk_services.h"

class InstantVideos : public z5::IAdService {
public:
    InstantVideos() { z5::FeatureLocator::getInstance()->addFeature<z5::IAdService>(this); }

    bool hasVideo(const std::string&) override { return true; }
    void showVideo(const std::string&, Outcome rewarded, Outcome) override
    {
        constexpr float seconds = 1;
        kivutils::LockScreenForSec(seconds); // A real video would cover the game.
        kivutils::RU_addCallBack(rewarded, seconds);
    }
};
