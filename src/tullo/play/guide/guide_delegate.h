// What the guide does on particular levels, and the tip at a dead end.
#pragma once

#include "src/tullo/play/guide/tutorial_guide_manager.h"
#include "src/tullo/play/item_pick_manager.h"

namespace tullo {

class GuideDelegate {
public:
    GuideDelegate(GameController& game, IGameView* gameView, TutorialGuideManager& guide);
    ~GuideDelegate();

    void onAction(int action);
    void onPackageFinished();
    void onBoardItemSelectChanged(int id, ActionState state);

    void showTips(); // after a moment, at whatever can still help
    void cancelTips();

private:
    void onBagPaused();
    void showBag(); // of the first level, on a dark layer
    void releaseBag();
    void showMarkers(int selectedId); // on each other bottle: can it take the selected colour?

    GameController& game;
    const vestra::Weak<IGameView> gameView;
    TutorialGuideManager& guide;
    int packageFinishedCount = 0;
};

}
