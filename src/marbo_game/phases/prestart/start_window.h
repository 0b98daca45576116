// The window from which a level is played again: its number, three booster slots and the start button.
// Both the booster window and the offer to try again are made of it.
#pragma once

#include "src/kivutils/script_scene.h"
#include "src/marbo_game/phases/prestart/prestart_delegate.h"

namespace z5 {

// The window enters when its function "弹窗进入" is run.
kivutils::ScriptScene openStartWindow(vestra::Node* parent, PhaseDelegate& delegate, kivutils::ScriptTable table);

struct SlotLook {
    PrestartPropType type;
    bool isUnlocked;
    const char* state;
    int count;
    bool isOn;
};

const char* prestartPropName(PrestartPropType type);
const char* slotState(const PrestartPropInfo& info);
void setSlotVariables(const kivutils::ScriptScene& slot, const SlotLook& look);

}
