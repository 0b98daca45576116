// Leads a new player through the first attempt, explains its verdicts, and shows where the rewards are listed.
#pragma once

#include "src/activity_lib/cauldron/views/shelf_row.h"

namespace actlib {

class FirstBrewGuide {
public:
    enum Step { placing, rightPotion, wrongPotions, rewardList, farewell };

    explicit FirstBrewGuide(MagicCtlDetailPage& page) : page(page) { }

    // A player who has left after the first attempt goes on with its verdicts.
    void newUserGuide(MagicBottleStepInfo* firstShelf, vestra::Node* poolArea);
    void onBottlePlaced(int poolIndex) const;
    void onAttemptFailed();
    void showTokens() const;

private:
    void updateGuideStep();
    void onButtonTapped();

    MagicCtlDetailPage& page;
    ScriptScene scene;
    int step = placing;
    bool isHighlightDone = false;
    vestra::Weak<MagicBottleStepInfo> shelf;
    vestra::Weak<vestra::Node> overShade, pool, poolParent, tokenLabels[2];
};

}
