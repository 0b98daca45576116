// The three races against bots.
#pragma once

#include "src/activity_lib/cart_rush/cart_system.h"
#include "src/activity_lib/socks/socks_system.h"
#include "src/activity_lib/stars_rush/stars_rush_system.h"
#include "src/marbo_proj/activities/framework_adapter.h"

namespace z5 {

// A race that has a banner for the foot of a level.
template <typename System> class BannerRaceAdapter : public AdapterOf<System> {
public:
    using AdapterOf<System>::AdapterOf;

    // Returns true only if a banner was really added to `parent`.
    bool showBanner(vestra::Node* parent) override
    {
        // The `this->` is needed because the base class depends on the template parameter; a bare
        // name would not be looked up there.
        if (!this->system().isReady2Start(this->getMaxLvId()))
            return false;
        this->system().showActivityAtPlayGameBanner(parent);
        return true;
    }
};

// The tokens of this race are the stars of the level.
class StarsRushAdapter : public BannerRaceAdapter<actlib::StarsRushSystem>, public actlib::StarsRushDelegate {
public:
    using BannerRaceAdapter::BannerRaceAdapter;

    void clearBanner() override { system().removeActivityPlayGameBanner(); }
    void onClaimRewards() override { }

private:
    // A level with 3 stars counts 3 tokens; the result's multiplier is not applied here.
    int tokensOf(const ActivitySettleParam& result) override { return result.stars; }
};

// Splits progress from its display: `settle()` records how far a level moved the race, and
// `collect()` animates it later.
class ShoppingCartRushAdapter : public BannerRaceAdapter<actlib::ShoppingCartRushSystem>,
                                public actlib::ShoppingCartRushDelegate {
public:
    using BannerRaceAdapter::BannerRaceAdapter;

    void settle(const ActivitySettleParam& result) override;
    void collect(Done done) override;
    void popup(Outcome done) override;
    void clearBanner() override { system().clearActivityBanner(); }
    void triggerGameStart() override { playMetaGame(); }

private:
    // Steps won but not yet shown. If the saved count rises from 4 to 5 and then to 6, this holds
    // 2, and `collect()` plays both at once and clears it.
    int stepsToShow = 0;
};

// Derives from `AdapterOf` directly, so it does not get the banner of the other two races.
class SocksAdapter : public AdapterOf<actlib::SocksSystem>, public actlib::SocksDelegate {
public:
    using AdapterOf::AdapterOf;

    // The entry can outlast the race until its reward has been shown, so it is tested again here.
    void onRewardEnd() override { removeEntryUnlessActive(); }
};

}
