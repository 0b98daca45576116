// Leads from a won level to its settlement: the cheer, the success page, the chest, and the choice between the plain coins
// and the multiplied ones. Whatever is tapped and whatever a video does, a win is settled once.
#pragma once

#include "platform/engine/object/callbacks.h"
#include "src/marbo_game/phases/phase_record.h"
#include "src/marbo_game/phases/succeed/resource_bar.h"
#include "src/marbo_game/phases/succeed/success_page.h"

namespace z5 {

// A stored chest progress that is read and written back, but not used: the way to the next chest is computed from the level.
class Imp_data_succ : public PhaseRecord {
public:
    Imp_data_succ() : PhaseRecord("2025_4_21_14_45_SuccModuleData", { { "processNow", &processNow } }) { }

    int getProcessNow() const { return processNow; }
    void setProcessNow(int progress) { change(processNow, progress); }

private:
    int processNow = 0;
};

class SucceedSystem {
public:
    static constexpr float videoPatience = 8; // After so many seconds without an answer the buttons work again.

    explicit SucceedSystem(SucceedDelegate& delegate) : delegate(delegate) { record.setDelegate(&delegate); }

    Imp_data_succ& getDataInterface() { return record; }
    void setNodes(vestra::Node* windowParent) { parent = windowParent; }
    void setHasReward(bool waitsAtHome) { hasRewardAtHome = waitsAtHome; }

    void createSuccFeedback(); // It is called while the delegate still names the won level.

private:
    enum class Step { chestLocked, chestOpening, choosing, waitingForVideo, collected };

    void createSuccGetReward();
    void openChest();

    void onClickHomeButton();
    void onClickAdButton();
    void stopWaitingForVideo();
    void collect(bool doubled);
    void finishAfter(float seconds, const Settlement& settlement);

    SucceedDelegate& delegate;
    Imp_data_succ record;
    vestra::Weak<vestra::Node> parent;
    bool hasRewardAtHome = false;

    int level = 0;
    Step step = Step::collected;
    kivutils::ScriptScene cheer;
    SuccessPage page { delegate };
    ResourceBar resourceBar { delegate };
    vestra::Lifetime thisWin; // Videos and reward flights may call back when the next level has long begun.
};

}
