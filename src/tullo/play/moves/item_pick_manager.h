// Turns taps into moves. The model changes with the tap; the views follow, and several pours may run at once.
#pragma once

#include "platform/engine/input/event.h"
#include "src/tullo/play/open_actions.h"
#include "src/tullo/play/sort_controller.h"
#include "src/tullo/play/spare_area_controller.h"

namespace tullo {

class TransactionManager;

enum class ActionState : int { DESELECTED = 0, SELECTED = 1, RECEIVED = 2 };

class ItemPickManager {
public:
    struct Parts {
        const SortController& bottles;
        const SpareAreaController* spareSlots; // null when they are not shown
        TransactionManager& transactions;
        OpenActions& actions;
        BoardListener& listener;
        const vestra::Lifetime& life;
    };

    ItemPickManager(const Parts& parts, IGameView* gameView);
    ~ItemPickManager();

    void onItemClick(ContainerController* clicked);
    void cancelPick();
    ContainerController* getSelection() const { return selection; }
    int getClickPriority(const ContainerController* container) const; // 0 to 2; of several under a touch the highest is meant
    void setSelectChangedCallback(std::function<void(int id, ActionState state)> callback)
    {
        selectChanged = std::move(callback);
    }

    // No booster starts while this is true. Animations that still play after that are ended by stopAllActions(true).
    bool hasActions() const { return !pours.empty() || !revealing.empty(); }
    void stopAllActions(bool settle);
    void removeAction(const ContainerController* from, ContainerController* to);
    bool hasOpenActions() const { return !actions.isEmpty(); } // the board has not been judged since they began

private:
    using Container = vestra::RefPtr<ContainerController>;

    struct Move {
        int id;
        Container from, to;
        int count;
        ColorId color;
        int before; // units in the target
        bool finishes = false; // the target
        bool wins = false; // the level
    };

    // A pour under way, from the tap until the source bottle stands in its place again.
    struct Pour {
        int id;
        Container from, to;
        Container next; // pours into the same target after this one
        bool poured = false;
        Done startNext; // what the next one waits for
    };

    void listen(const SpareAreaController* spareSlots);
    bool onTouch(vestra::Vec2 point);
    void openAdBottle(BoardItemController* bottle);

    bool canPick(const ContainerController* container) const;
    void pick(ContainerController* container);
    void pickWater(ContainerController* container);
    bool lifts(const ContainerController* container) const; // false if only its water is picked up

    void move(ContainerController* from, ContainerController* to);
    int countToMove(const ContainerController* from, const ContainerController* to) const;
    Move begin(ContainerController* from, ContainerController* to, int count);

    void pour(const Move& move);
    void onPourReached(const Move& move, bool first, const Done& half);
    void onPourOver(const Move& move, vestra::Vec2 target, const Done& half);
    void onFilled(const Move& move);
    bool letWait(const Move& move, const Done& next);
    void startNextPour(const ContainerController* from);

    void fly(const Move& move, int runLength);
    void onFlown(const Move& move, const WaterViews& units, IWaterView* water);

    bool isSource(const ContainerController* container) const;
    bool isTarget(const ContainerController* container) const;

    const SortController& bottles;
    TransactionManager& transactions;
    OpenActions& actions;
    BoardListener& listener;
    const vestra::Lifetime& life;
    const vestra::Weak<IGameView> gameView;
    vestra::RefPtr<vestra::TouchListener> touches;
    std::function<void(int, ActionState)> selectChanged;

    Container selection;
    vestra::Weak<IWaterView> pickedWater; // floats above the selection
    std::vector<Pour> pours;
    std::vector<int> revealing; // actions that uncovered hidden units in their source
};

}
