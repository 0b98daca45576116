// Shows rewards for the home tab: chests on the kit's collect panel, and the small flights of coins and props.
//
// A chest's rewards are granted and stored when the player claims them; what follows is only animation.
#pragma once

#include "src/marbo_proj/features/features.h"
#include "src/marbo_proj/features/module.h"
#include "src/zaroz/reward/kiv_comp_system.h"

namespace z5 {

class z5KivCompsAdapter : public z5Module, private KivCompSystemDelegate {
public:
    using Entries = std::vector<z5CollectRewardParams>;

    void setUp() override;
    std::vector<std::string> getPreloadRes() override { return { "en_96.png", "en_96_shadow.png" }; } // The large digits.
    void setPosNodes(const z5PosNodes& nodes) override;

    // While a panel is up, a further request is dropped: nothing is granted and no callback comes.
    void showRewardCollectAni_Default(z5GameEventPlacement placement, vestra::Node* parent,
        const std::map<std::string, int>& rewards, const CollectCallbacks& callbacks);
    void showRewardCollectAni_Complex(
        z5GameEventPlacement placement, vestra::Node* parent, const Entries& entries, const CollectCallbacks& callbacks);

    void flyCoins(const z5RC_GiveCoinAnamteParam& flight); // To the coin bar.
    void flyProps(const z5RC_GivePropsAnamteParam& flight); // To the play button.

private:
    struct Targets {
        vestra::Vec2 coins, props;
    };

    Targets homeTargets() const;
    void showRewardCollectAni_Base(z5GameEventPlacement placement, vestra::Node* parent, Entries entries, Targets targets,
        const CollectCallbacks& callbacks);

    // --- KivCompSystemDelegate ----------------------------------------------------------------------------------------
    std::string getVideoAdPageNameByType(int kind) override;
    bool isHaveVideoAD(const std::string& page) override;
    void showVideoAD(const std::string& page, const Done& onReward, const Done& onClosed) override;
    bool hasPaid() override;
    void trackRewardedAdOpportunity() override;

    vestra::Weak<vestra::Node> popupNode, coinBar, propFlightEnd;
    vestra::Lifetime lifetime;
};

}
