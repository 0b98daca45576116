// The row of one step. It loads its scene only when it first scrolls into sight.
#pragma once

#include "src/activity_lib/tile_pass/views/key_bar.h"
#include "src/activity_lib/tile_pass/views/reward_panel.h"

#include <optional>

namespace actlib {

class CtlPassItem : public vestra::Node {
public:
    static constexpr float secondsToFill = 0.2F;

    CtlPassItem(TPCtlRuntime& owner, int step, CtlTableViewTip& tips);
    void onEnter() override;

    void updateProgress(const TrackStretch& stretch);
    void playEnterAnim() const { scene.run("横条入场"); } // It becomes the current step.
    void playOutAnim() const { scene.run("横条出场"); }
    void displayClaim(); // Both show the saved state, and draw the eye to what can be claimed.
    void displayPassClaim() const { premiumPanel.unlock(); }
    void setZappetVars();

    vestra::Vec2 getRewardWorldPos(bool free) const;
    void claimFreeReward(const Done& done) { freePanel.claimReward(done); }

private:
    void load();
    int keysShown() const;
    CtlTip* showStepTip() const;

    const vestra::RefPtr<TPCtlRuntime> pass;
    const vestra::RefPtr<CtlTableViewTip> tips;
    const int step, need;
    std::optional<int> keysRunTo; // Set while the bar is ahead of the saved position.

    ScriptScene scene;
    TPCtlRewardPanel freePanel, premiumPanel;
    KeyBar progressBar;
    vestra::Weak<vestra::Node> levelTipNode, freeRewardNode, premiumRewardNode;
};

}
