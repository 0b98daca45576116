// What the guide does on particular levels, and the tip at a dead end.
#pragma once

#include "src/tullo/play/bags/package_bag_area_controller.h"
#include "src/tullo/play/guide/tutorial_guide_manager.h"
#include "src/tullo/play/moves/item_pick_manager.h"

namespace tullo {

class GuideDelegate {
public:
    GuideDelegate(int level, const SortController& bottles, const PackageBagAreaController* bags, const vestra::Lifetime& life,
        IGameView* gameView, TutorialGuideManager& guide);
    ~GuideDelegate();

    void onAction(int action);
    void onPackageFinished();
    void onBoardItemSelectChanged(int id, ActionState state);

    void showTips(Done tip); // shows it after a moment, unless the player acts first
    void cancelTips();

private:
    void onBagPaused();
    void showBag(); // of the first level, on a dark layer
    void releaseBag();
    void showMarkers(int selectedId); // on each other bottle: can it take the selected colour?

    const int level;
    const SortController& bottles;
    const PackageBagAreaController* const bags; // null without bags
    const vestra::Weak<IGameView> gameView;
    TutorialGuideManager& guide;
    int packageFinishedCount = 0;
};

}
