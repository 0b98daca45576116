// Lets the player choose, buy or earn boosters before a level is played again.
#pragma once

#include "src/marbo_game/phases/prestart/prop_purchase_window.h"

#include <map>

namespace z5 {

// Keeps the scene, countdown label and remaining time of a slot in slots while the window is open.
// The selection itself lives with the delegate, so the slots can be thrown away on closing. A
// purchase goes through purchaseWindow and comes back as a callback; done reports whether the
// level starts.
class BoosterWindow {
public:
    explicit BoosterWindow(PrestartDelegate& delegate);

    void open(vestra::Node* parent, std::function<void(bool starts)> done);
    void updateCoinUI() { purchaseWindow.updateCoinUI(); }

private:
    struct Slot {
        kivutils::ScriptScene scene;
        vestra::Weak<vestra::Node> countdownLabel;
        int remainingSeconds = 0;
    };

    void fillButtons(const kivutils::ScriptScene& buttons);
    void answerSlot(PrestartPropType type, const kivutils::ScriptCall& call);
    void startAfterVideo();
    void close(bool starts);

    void setPrelevelItemSelect(bool on, PrestartPropType type);
    void updatePropLabel(PrestartPropType type);
    void updatePrelevelItemAfterBuy(PrestartPropType type);
    void startPropCountDown(PrestartPropType type, vestra::Node* label);
    void countDown(PrestartPropType type);
    void createPromptWindow(const std::string& text, PrestartPropType type);

    PrestartDelegate& delegate;
    PropPurchaseWindow purchaseWindow;
    vestra::Weak<vestra::Node> parent;
    kivutils::ScriptScene window, prompt;
    std::map<PrestartPropType, Slot> slots; // It is empty while the window is closed.
    vestra::Once<void(bool)> done;
    // Guards the countdowns and the video reward of one opening; close() ends it.
    vestra::Lifetime whileOpen;
};

}
