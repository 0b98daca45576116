// The page on which the cauldron's puzzle is played. It holds the pool of potions, and leads the shelves, the track and the
// guide through attempts and steps.
#pragma once

#include "src/activity_lib/cauldron/potion_puzzle.h"
#include "src/activity_lib/cauldron/views/brew_track.h"
#include "src/activity_lib/cauldron/views/first_brew_guide.h"
#include "src/activity_lib/cauldron/views/shelf_list.h"
#include "src/activity_lib/pages/base_detail_page.h"
#include "src/activity_lib/pages/rewards/late_packs.h"

#include <optional>

namespace actlib {

// Holds the puzzle's rules and the views that show them. init() must have run before most of the
// methods, since the rules and the track do not exist until then.
class MagicCtlDetailPage : public ALBaseDetailPage {
public:
    void init(ALBaseRuntime* owner) override;

    // --- For the shelves and the guide --------------------------------------------------------------------------------
    bool userCanInput() const;
    void generateBottle(bool animated); // Lays the pool out.
    // The slot must hold a potion of the live shelf; the point is where its flight back begins.
    void rebackBottle(int slot, vestra::Vec2 fromInWorld);
    // Called by the shelf with its verdict once its potions have been judged. A repeated attempt
    // is not told apart here.
    void afterSettleBottle(bool allRight);
    void showTip(const std::string& name, vestra::Vec2 placeInWorld);
    void showRewardList();
    ScriptScene openPopup(const std::string& page, int z, ScriptTable table);

    // The cast is unchecked, so the page has to be given a runtime of this type.
    MagicCtlRuntime& magic() const { return static_cast<MagicCtlRuntime&>(*runtime); }
    const MagicConf& conf() const { return magic().magicConf(); }
    PotionPuzzle& puzzle() { return *rules; }
    vestra::Node* getDetialNode() const { return scene.node(); }
    vestra::Vec2 pouringPlace(int slot) const { return track->pouringPlace(slot); }

private:
    ScriptTable answers() override;
    void initZappetVars() override;
    void doAfterDisplayed() override;
    void pageClicked(bool) override { hideTip(); }

    void constructTableData(float seconds);
    // Input opens again before the follow-up is called.
    void blockInputFor(float seconds, Done then = {});
    void slidePoolBottleIn(int poolIndex);
    MagicBottleCtl* addPoolBottle(int poolIndex);
    void clickOneBottle(int poolIndex, MagicBottleCtl* bottle);
    void showLackOfTokens();
    void explainTokens(vestra::Vec2 placeInWorld);
    void showLastChance();
    void refreshUI();
    void hideTip() const;

    void claimReward();
    void goToNextStep();
    void showFinishedTrack();

    void startLeaving();
    void showRetentionPage();
    void leave();
    void finishLeaving();

    // Empty until init(), because both keep references to the runtime's data and the page is
    // constructed without it.
    std::optional<PotionPuzzle> rules;
    std::optional<BrewTrack> track;
    ShelfList shelves;
    LatePacks packs;
    // Gets the page while it is still being built, so its constructor may store the reference but
    // not use it.
    FirstBrewGuide guide { *this };
    ScriptScene tipBubble, lackOfTokens, retention;
    // Nodes of the scene, which owns them; a place that has gone reads as null.
    vestra::Weak<vestra::Node> gameArea, poolArea, cauldronTipPlace, lastChancePlace;
    // The inner index is the potion's position in the pool, so a potion that is taken back finds
    // its old place.
    std::map<size_t, std::vector<vestra::Weak<vestra::Node>>> poolPlaces; // For each size of the pool.
    // Closed from the start, until the first shelves have come in or the finished track is shown.
    bool isInputBlocked = true;
};

}
