// One lane on the page of the cart race. Its cart drives from where it was last seen to where the racer is now.
#pragma once

#include "src/activity_lib/cart_rush/cart_runtime.h"
#include "src/activity_lib/race/ranking.h"

namespace actlib {

class ShoppingCartBotTrack : public vestra::Ref {
public:
    struct Scenes {
        ScriptScene lane, cart, finishBoard;
    };

    ShoppingCartBotTrack(ShoppingCartCtlRuntime& race, Racer racer, int shownProgress);

    void doOwnInit(const Scenes& given, const ScriptTable& rowsOfPage);
    void updateTrackZappet();
    void updateProgress();

    const Racer racer;
    int rank = 0;

private:
    int progress() const;
    vestra::Vec2 placeFor(const vestra::Node& node) const; // At the shown progress, in the node's parent.
    vestra::FiniteTimeAction* driveOf(const vestra::Node& node) const;
    bool showsFinish() const { return shownProgress >= race.conf->getStagesCnt(); }
    void showScore() const;

    ShoppingCartCtlRuntime& race; // The page keeps it.
    int shownProgress;
    Scenes scenes;
    std::vector<vestra::Weak<vestra::Node>> anchors; // One for each progress, from 0.
    vestra::Weak<vestra::Node> scoreboard, stageLabel, marker;
};

}
