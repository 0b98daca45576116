// The windows in which a booster or an extra bottle is bought. The level is paused while one of them is open.
#pragma once

#include "platform/engine/object/callbacks.h"
#include "src/kivutils/script_scene.h"
#include "src/marbo_game/common/booster_table.h"
#include "src/marbo_game/common/level_module.h"

namespace z5 {

class BoosterPopups {
public:
    struct Purchase {
        std::function<void(bool fromVideo)> grant;
        Done use; // called after `grant`, unless the reward of a video comes when the window has been closed already
    };

    BoosterPopups(const z5GameAdapterParams& level, const LevelNodes& nodes) : level(level), nodes(nodes) { }

    void createPropPopup(const GamePropInfo& booster, Purchase purchase);
    void createAddBottlePopup(Done onBought);
    void updateCoinUI();
    void updateLifeUI();
    void discard(); // the level is over: closes the windows without resuming it

private:
    void buyWithCoins(int price, const Purchase& purchase);
    void buyWithVideo(const Purchase& purchase);
    void buy(int price, const Done& deliver); // opens the shop when the coins are too few
    void close(kivutils::ScriptScene& popup);
    void showCoins() const;
    void showLives() const;
    void tickLives() const;

    const z5GameAdapterParams& level;
    const LevelNodes& nodes;
    kivutils::ScriptScene propPopup, addBottlePopup, coinBar, lifeBar;
    vestra::Weak<vestra::Node> countdown;
    vestra::Lifetime life, whileOpen;
};

}
