// Hosts the tile pass. While a bought pass runs, the player has more lives.
#pragma once

#include "src/activity_lib/tile_pass/tile_pass_system.h"
#include "src/marbo_proj/activities/framework_adapter.h"

namespace z5 {

class TilePassAdapter : public AdapterOf<actlib::TilePassSystem>, public actlib::TilePassDelegate {
public:
    using AdapterOf::AdapterOf;

    void check() override;
    void settle(const ActivitySettleParam& result) override;
    void collect(Done done) override;
    void popup(Outcome done) override;
    bool isPurchased() override { return system().isActivated(); }

    void passActivated(actlib::Stamp) override { updateLives(); }
    void roundEnded() override { updateLives(); }

private:
    bool followsCardState() const override { return false; }
    void purchase(const std::string&, Bought done) override { host().onPurchaseTilePass(std::move(done)); }
    void startNextSeason(); // When nothing of the old one is left to claim.
    void updateLives();

    bool hasNewKeys = false;
};

}
