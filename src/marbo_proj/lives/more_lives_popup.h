// Counts down to the next life, and offers to refill all of them for coins or to collect the free ones.
#pragma once

#include "src/kivutils/script_scene.h"
#include "src/marbo_proj/lives/life_data.h"

namespace z5 {

class MoreLivesPopup {
public:
    explicit MoreLivesPopup(Impl_data_life& lives) : lives(lives) { }

    void open(vestra::Node* parent); // A popup that is open already is only refreshed.
    void showCoins();
    void close();

private:
    using Item = Impl_data_life::ItemType;

    kivutils::ScriptTable answers();
    void showLives();
    void offerBundle(vestra::Node* place);
    void openShop();
    void refillForCoins();
    void collectFreeLives();
    LifeDelegate& host() const { return *lives.delegate; }

    Impl_data_life& lives;
    kivutils::ScriptScene scene;
    vestra::Lifetime whileOpen;
};

}
