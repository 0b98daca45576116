// What stands between the player and a level: the check for a life, the boosters to take along, the lesson about the win
// streak, and the question whether to go on with a saved board.
#pragma once

#include "src/marbo_game/phases/prestart/booster_window.h"
#include "src/marbo_game/phases/waiting_task.h"

namespace z5 {

class PrestartSystem {
public:
    explicit PrestartSystem(PrestartDelegate& delegate) : delegate(delegate) { }

    void setNodes(vestra::Node* windowParent) { parentNode = windowParent; }

    // Both end with taskResult::refused when the player closes their window.
    Task createLifeTask();
    Task createWinStreakTask(bool afterFail); // Only after a fail are boosters offered.

    void createContinueWindow();
    void updateCoinUI();

private:
    void createNoMoreLifeWindow();
    void buyLives();
    void takeDonatedLives();
    void destoryNoMoreLifeWindow(bool canPlay);
    void createWinStreakTeachWindow();

    PrestartDelegate& delegate;
    vestra::Weak<vestra::Node> parentNode;
    WaitingTask lifeTask, winStreakTask;
    kivutils::ScriptScene lifeWindow, lifeWindowCoins, teachWindow, continueWindow;
    BoosterWindow boosterWindow { delegate };
};

}
