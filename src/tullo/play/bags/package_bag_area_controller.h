// The bag mode: finished bottles leave the board in bags of their colour, and the bags come back in new colours. The level is
// complete when no colour is left.
#pragma once

#include "src/tullo/play/bags/package_bag_controller.h"

namespace tullo {

class GameController;

class PackageBagAreaController {
public:
    // All done: nothing is left to pack. Otherwise the bag has found no further bottle for now.
    using FinishedCallback = std::function<void(PackageBagController* bag, bool allDone)>;

    PackageBagAreaController(GameController& game, FinishedCallback finished);
    void initView(IGameView* gameView);
    vestra::Node* getView() const { return view.get(); }

    const vestra::RefVector<PackageBagController>& getControllers() const { return controllers; }
    PackageBagController* getController(int id) const; // null when there is none

    // A finished bottle looks for a bag. The bag that it gets is taken from now on; package() begins the packing.
    PackageBagController* tryPackage(BoardItemController* bottle);
    void package(PackageBagController* bag, BoardItemController* bottle);
    void packWaitingBottles(); // those whose bag has come, or was there when the game was resumed
    void stopAllActions() { finished = nullptr; }

private:
    void take(PackageBagController* bag, BoardItemController* bottle);
    void _onPackageFinished(PackageBagController* bag, BoardItemController* bottle);
    void _tryNextPackage(PackageBagController* bag);
    BoardItemController* chooseWaitingBottle() const; // one whose colour a bag may still get
    bool isColorLeft() const; // in a bottle that is not being packed
    void giveColor(PackageBagController* bag, ColorId color);

    void showAD(PackageBagController* bag);
    void onVideoWatched(PackageBagController* bag);

    GameController& game;
    const vestra::RefPtr<PackageBagAreaModel> model;
    vestra::RefVector<PackageBagController> controllers; // by index
    vestra::Weak<vestra::Node> view;
    FinishedCallback finished;
    vestra::RefVector<PackageBagController> bagsInUse;
    BoardItemControllers bottlesInUse; // the bottle of each bag in use
};

}
