// The tasks that offer a way out of a dead end before the level is lost. They sell the revive; the chain carries it out.
#pragma once

#include "platform/engine/object/callbacks.h"
#include "src/marbo_game/phases/prefail/revive_window.h"
#include "src/marbo_game/phases/retention_panel.h"
#include "src/marbo_game/phases/waiting_task.h"

namespace z5 {

class PrefailSystem {
public:
    explicit PrefailSystem(PrefailDelegate& delegate) : delegate(delegate) { }

    void setNodes(vestra::Node* windowParent) { parentNode = windowParent; }
    void reset() { offerStage = 1; }
    void updateCoinUI();
    static void removeRes();

    ReviveOffer offer; // It is set before the chain begins.

    // The first offer, and the last one with what a loss would cost.
    Task createFailTask();
    Task createlifeAndStarTaskTask();

    // These share the relive window, each with its own cell in it. It stays until a revive is bought or the quit task runs.
    Task createMultFailReliveTask();
    Task createCardTask();
    Task createWinStreakTask();
    Task createActivityTask();
    Task createQuitTask();

private:
    bool canPay(); // Otherwise it opens the shop.
    void payFor(const Done& revive);

    void createFailWindow();
    void destoryFailWindow(const std::string& result);
    void createPanel();

    void createReliveWindow();
    void showCell(const std::string& file);
    void declineCell();
    ReliveVideo videoKind();
    void reliveFromWindow();
    void quitReliveWindow();

    PrefailDelegate& delegate;
    vestra::Weak<vestra::Node> parentNode;
    WaitingTask task; // The chain runs one at a time.
    int offerStage = 0; // It rises with every window that the player has been through in this level.

    ReviveWindow failWindow { delegate, "失败栏生命倒计时" };
    RetentionPanel panel;
    ReviveWindow reliveWindow { delegate, "复活栏生命倒计时" };
    vestra::Weak<vestra::Node> retentionContainer;
    kivutils::ScriptScene cell;
    vestra::Lifetime whileReliveWindowIsOpen;
};

}
