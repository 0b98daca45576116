// The page of Ruzi Fortune: three reels, the buttons that spin them, and the bar of bones. From the start of a spin until all
// of its winnings have been shown, it takes no input. Holding the spin button down spins on by itself.
#pragma once

#include "src/activity_lib/pages/base_detail_page.h"
#include "src/activity_lib/ruzi_fortune/views/bone_bar.h"
#include "src/activity_lib/ruzi_fortune/views/spin_guide.h"

namespace vestra {
class Sprite;
}

namespace actlib {

class RuziCtlDetailPage : public ALBaseDetailPage {
public:
    void init(ALBaseRuntime* owner) override;

private:
    struct Reel {
        ScriptScene scene, countView;
        std::vector<vestra::Weak<vestra::Sprite>> sprites; // From the top down.
        vestra::Weak<vestra::Node> collectNode;
    };

    // --- The page (spin_page.cpp) -------------------------------------------------------------------------------------
    ScriptTable answers() override;
    void initZappetVars() override;
    void doAfterDisplayed() override;
    void pageClicked(bool) override { hideTip(); }
    void newUserGuide();
    void showRewardList();
    void toggleDogCoinPopup();
    void showTip(const std::string& text);
    void hideTip();
    void askToLeave();
    void showRetentionPage();
    void leave();
    void onLeft();

    // --- Spinning (spin_page_spinning.cpp) ----------------------------------------------------------------------------
    ScriptTable spinningAnswers();
    void bindReel(const ScriptCall& call);
    void bindSpinButton(vestra::Node* node, bool isFree);
    void onSpinTouch(bool isFree, bool isDown);
    void onClickTimesBtn();
    void stopAuto();
    bool startSpin(bool isFree);
    void showSymbols(const Reel& reel, int onPayline, int neverBeside) const;
    void afterSpin();
    void awardFreeSpins();
    void awardCoins(int coins);
    void awardBones(const Spin& won);
    void awardDogCoins(int count, const vestra::Node* from);
    void finishSpin();

    void showFreeSpins(const char* function) const;
    void showDogCoins() const;
    void showStage(const ScriptScene& on, const char* function) const;

    RuziCtlRuntime& ruzi() const { return static_cast<RuziCtlRuntime&>(*runtime); }
    RuziUserData& saved() const { return ruzi().saved(); }

    static constexpr const char* timeIsUp = "ruzi_time_up"; // The tip in place of those that ask for won levels.

    bool userCanInput = false;
    bool isAuto = false;
    bool isCoinPopupShown = false;
    std::optional<Spin> turning; // Until its winnings begin to show.
    int freeSpinsToCome = 0, dogCoinsToCome = 0; // Booked, but not shown yet.

    std::optional<BoneBar> boneBar;
    SpinGuide guide;
    std::vector<Reel> reels;
    ScriptScene spinArea, timesButton, timesBar, dogCoinBar, dogCoinPopup, jackpotFeedback, freeFeedback;
    ScriptScene tipLayer, retentionLayer;
    vestra::Weak<vestra::Node> spinButton, coinFlyEnd;
};

}
