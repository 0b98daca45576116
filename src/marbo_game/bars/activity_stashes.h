// The two bars that are shown only while an activity wants their things collected.
#pragma once

#include "src/marbo_game/bars/stash.h"

namespace z5 {

class GoldSheetStash : public Stash {
public:
    void collect();

private:
    void build() override;
};

class CardPackStash : public Stash {
public:
    void collect(const std::string& picture, vestra::Vec2 position); // the picture flies to the bar

private:
    void build() override;
    void tearDown() override;

    std::vector<vestra::Weak<vestra::Node>> flights;
};

}
