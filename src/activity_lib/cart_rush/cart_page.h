// The page of the cart race, with a lane for each racer. Closing it ends a lost race, and a tap on the own chest a won one.
#pragma once

#include "src/activity_lib/cart_rush/cart_lane.h"
#include "src/activity_lib/pages/base_detail_page.h"

#include <map>

namespace actlib {

class ShoppingCartCtlDetailPage : public ALBaseDetailPage {
public:
    void closed() override;

private:
    ScriptTable answers() override;
    void initZappetVars() override;
    void doAfterDisplayed() override;
    void pageClicked(bool) override { prizePopup.run("文本弹框关闭"); }

    void bindLane(const ScriptCall& call);
    void rankAllLanes();
    void driveCarts();
    void showRewardHint(int rank);
    void startLevel();
    void claimPrize();
    ShoppingCartCtlRuntime& race() const { return ShoppingCartCtlRuntime::of(*runtime); }

    vestra::RefVector<ShoppingCartBotTrack> lanes; // The player's first.
    ShoppingCartBotTrack::Scenes nextLane; // A lane announces its cart and its finish board before it reports itself.
    ScriptScene prizePopup;
    std::map<std::string, vestra::Weak<vestra::Node>> prizeSlots;
    bool isClaiming = false;
};

}
