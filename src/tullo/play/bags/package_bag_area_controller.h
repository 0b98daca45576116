// The bag mode: finished bottles leave the board in bags of their colour, and the bags come back in new colours. The level is
// complete when no colour is left.
#pragma once

#include "src/tullo/model/game_model.h"
#include "src/tullo/play/bags/package_bag_controller.h"
#include "src/tullo/play/sort_controller.h"

namespace tullo {

class PackageBagAreaController {
public:
    struct Reports {
        std::function<void(PackageBagController*)> beginsByItself; // to pack a bottle that had been waiting
        std::function<void(PackageBagController*)> unlocked; // by a video
        // With `allDone`, nothing is left to pack. Otherwise the bag has found no further bottle for now.
        std::function<void(PackageBagController*, bool allDone)> finished;
    };

    PackageBagAreaController(const GameModel& board, const SortController& bottles, BoardListener& listener,
        const vestra::Lifetime& life, Reports reports);
    void initView(IGameView* gameView);
    vestra::Node* getView() const { return view.get(); }

    const vestra::RefVector<PackageBagController>& getControllers() const { return controllers; }
    PackageBagController* getController(int id) const; // null when there is none

    // A finished bottle looks for a bag. The bag that it gets is taken from now on; package() begins the packing.
    PackageBagController* tryPackage(BoardItemController* bottle);
    void package(PackageBagController* bag, BoardItemController* bottle);
    void packWaitingBottles(); // those whose bag has come, or was there when the game was resumed
    void stopAllActions() { reports.finished = nullptr; }

private:
    void take(PackageBagController* bag, BoardItemController* bottle);
    void _onPackageFinished(PackageBagController* bag, BoardItemController* bottle);
    void _tryNextPackage(PackageBagController* bag);
    BoardItemController* chooseWaitingBottle() const; // one whose colour a bag may still get
    bool isColorLeft() const; // in a bottle that is not being packed
    void giveColor(PackageBagController* bag, ColorId color);

    void showAD(PackageBagController* bag);
    void onVideoWatched(PackageBagController* bag);

    const SortController& bottles;
    BoardListener& listener;
    const vestra::Lifetime& life;
    Reports reports;
    const vestra::RefPtr<PackageBagAreaModel> model;
    vestra::RefVector<PackageBagController> controllers; // by index
    vestra::Weak<vestra::Node> view;
    vestra::RefVector<PackageBagController> bagsInUse;
    BoardItemControllers bottlesInUse; // the bottle of each bag in use
};

}
