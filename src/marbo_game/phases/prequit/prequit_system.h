// The tasks that try to keep a player who wants to give up a level: they show what would be lost, and offer another try.
#pragma once

#include "src/marbo_game/phases/phase_delegate.h"
#include "src/marbo_game/phases/retention_panel.h"
#include "src/marbo_game/phases/waiting_task.h"

namespace z5 {

using PrequitDelegate = PhaseDelegate;

class PrequitSystem {
public:
    explicit PrequitSystem(PrequitDelegate& delegate) : delegate(delegate) { }

    void setNodes(vestra::Node* windowParent) { parent = windowParent; }

    Task createLifeAndStarTask();
    Task createWinStreakTask();
    Task createTryAgainTask();
    Task createActivityTask(); // No activity has anything to lose, so it ends at once.

    void createLifeAndStarWindow();
    void createWinStreakWindow();
    void createActivityWindow();
    void createTryAgainWindow();

private:
    kivutils::ScriptScene createPanel(const std::string& cellFile); // Returns the cell.

    PrequitDelegate& delegate;
    vestra::Weak<vestra::Node> parent;
    WaitingTask task; // The chain runs one at a time.
    RetentionPanel panel;
    kivutils::ScriptScene tryAgainWindow;
};

}
