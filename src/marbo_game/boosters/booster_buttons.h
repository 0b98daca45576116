// The booster buttons below the board, and the tips that point at them.
#pragma once

#include "platform/engine/object/geometry.h"
#include "src/kivutils/script_scene.h"
#include "src/marbo_game/common/booster_table.h"
#include "src/marbo_game/common/level_module.h"

namespace z5 {

class GamePropDelegate {
public:
    virtual ~GamePropDelegate() = default;
    virtual GamePropInfo getPropInfo(ItemType type) const = 0;
    virtual void onClickButton(ItemType type) = 0;
    virtual void onDestoryNoArrowTip() = 0;
};

class GamePropSystem {
public:
    GamePropSystem(GamePropDelegate& delegate, const LevelNodes& nodes) : delegate(delegate), nodes(nodes) { }

    void createButtons();
    void refreshButton(ItemType type);
    void refreshButtons();
    void destoryButtons();

    // --- For the board. A type without a button is ignored ------------------------------------------------------------
    void setPropLocked(ItemType type, bool locked); // there is nothing that the booster could do now
    void setPropBtnEnable(ItemType type, bool enabled);
    vestra::Vec2 getPropTipWorldPos(ItemType type) const;

    // --- Tips ---------------------------------------------------------------------------------------------------------
    void showPropBanner(ItemType type); // tells from which level on a booster that is still locked can be used
    void onTimeChange(int secondsLeft); // on a board with a countdown the buttons take turns at offering themselves
    void destoryWordsTip() { bubble.close(); }
    void destoryAllButtonTip();
    void createNoArrowTip(); // no move is left
    void destoryNoArrowTip();

private:
    struct Button {
        kivutils::ScriptScene scene, overlay;
        vestra::Weak<vestra::Node> arrow; // where the guide points
        std::optional<bool> isEnabled; // once the board has said so
        bool isLocked = false;
    };

    // Whose turn it is to offer itself, and when.
    struct TipRotation {
        static constexpr int usualInterval = 15;
        size_t index = inLevelBoosters.size() - 1;
        int interval = usualInterval;
        int mark = 0; // the countdown at which the interval began; 0 before the next tick
    };

    void createButton(ItemType type);
    void onTap(ItemType type);
    void refreshOverlay(Button& button, bool visible);
    void highlight(ItemType type, bool on);
    void createButtonTip(ItemType type);
    void destoryButtonTip(ItemType type);
    bool isUnlocked(ItemType type) const { return delegate.getPropInfo(type).unlocked; }

    GamePropDelegate& delegate;
    const LevelNodes& nodes;
    std::map<ItemType, Button> buttons;
    kivutils::ScriptScene bubble, banner, stuckTip;
    TipRotation rotation;
};

}
