// What stands in a bottle at rest: its units, and the covers of those that are still hidden.
#pragma once

#include "src/kivutils/script_scene.h"
#include "src/tullo/views/board_views.h"

#include <array>

namespace tullo {

class WaterView : public IWaterView {
public:
    static WaterView* create(ItemModel* unit, int floor, int topFloor); // counted from 1; 0 for one that flies
    void initUI() override;

    void setWaterFloor(int newFloor, int newTopFloor);
    void refresh(); // after it was revealed
    bool isBottom() const { return floor == 1; }
    bool isTop() const { return floor == 4; }
    const ItemModel* getModel() const { return model; }

private:
    enum Sprite { FIRST, MIDDLE, FOURTH, BELOW_SURFACE, LIGHT, SPRITES };

    void bind(Sprite sprite, vestra::Node* node);
    void paint(Sprite sprite);
    bool isShown(Sprite sprite) const;
    void tellFloor();

    vestra::RefPtr<ItemModel> model;
    int floor = 0, topFloor = 0;
    kivutils::ScriptScene scene;
    std::array<vestra::Weak<vestra::Node>, SPRITES> sprites;
};

class UnknownView : public vestra::Node {
public:
    static UnknownView* create(ItemModel* unit);
    void initUI();
    void playUnlockAnimation(Done done);
    const ItemModel* getModel() const { return model; }

private:
    vestra::RefPtr<ItemModel> model;
    kivutils::ScriptScene scene;
    Done unlocked;
};

}
