// The coins and lives that slide in above the success page when something flies to them.
#pragma once

#include "src/kivutils/script_scene.h"
#include "src/marbo_game/phases/succeed/succeed_delegate.h"

namespace z5 {

class ResourceBar {
public:
    explicit ResourceBar(PhaseDelegate& delegate) : delegate(delegate) { }

    void create(vestra::Node* parent, bool withLives); // It waits out of sight.
    void enter() { bar.run("资源栏进入"); }
    void collectCoin() { coins.run("金币收集"); }
    void collectCoins(int total);
    void leave();
    void leaveWithin(float seconds);

    vestra::Vec2 coinPosition() const { return coinTarget; } // In the world.

private:
    void countDown(vestra::Node* label, const std::string& key);
    void setLives();

    PhaseDelegate& delegate;
    kivutils::ScriptScene bar, coins, lives;
    vestra::Vec2 coinTarget;
};

}
