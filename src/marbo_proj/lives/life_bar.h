// The lives on the home page: their number, a countdown, and a badge with the free lives that wait.
#pragma once

#include "src/kivutils/script_scene.h"
#include "src/marbo_proj/lives/life_data.h"

namespace z5 {

class LifeBar {
public:
    explicit LifeBar(Impl_data_life& lives) : lives(lives) { }

    void show(vestra::Node* parent, std::function<void()> tapped);
    void refresh();
    void remove();
    vestra::Vec2 worldCentre() const; // (-1, -1) while the bar is not shown.

private:
    Impl_data_life& lives;
    kivutils::ScriptScene scene;
    vestra::Weak<vestra::Node> countdown;
    kivutils::ScriptScene::Texts shown; // The parameters of the last redraw.
    vestra::Lifetime lifetime;
};

}
