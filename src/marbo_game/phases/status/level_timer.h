// The clock of a level that has a time limit: its warnings, its freezing, and the hourglass that brings more time.
// It appears with the first time that it is given.
#pragma once

#include "platform/engine/object/geometry.h"
#include "src/kivutils/script_scene.h"
#include "src/marbo_game/phases/phase_delegate.h"

namespace z5 {

class LevelTimer {
public:
    explicit LevelTimer(PhaseDelegate& delegate) : delegate(delegate) { }

    void setNodes(vestra::Node* timerAnchor, vestra::Node* popupLayer);
    void onGameStart();

    void createOrUpdateTimerLabel(int seconds);
    void destoryTimerLabel();
    vestra::Vec2 getTimeLabelPos() const; // In the world.

    void flyAddTimeAni(int seconds, Done onArrival);
    void playTimerReact();

    void freezeBegin(float seconds);
    void freezeEnd();

private:
    void create();
    void warn(int seconds);

    PhaseDelegate& delegate;
    vestra::Weak<vestra::Node> anchor, popups, label;
    kivutils::ScriptScene timer, screenWarning, hourglass, hourglassFace;
    Done onTimeAdded;
    bool hasTipped = false, hasWarned = false, isFrozen = false;
    float frozenSeconds = 0;
};

}
