// What holds units: bottles and spare slots.
#pragma once

#include "src/tullo/model/base_model.h"

namespace tullo {

class ContainerModel : public BaseModel {
public:
    explicit ContainerModel(int fullCount) : fullCount(fullCount) { }

    virtual bool isPickable() const = 0;
    virtual bool isDroppable() const = 0;
    virtual int canPush(ColorId color) const = 0; // how many units of the colour fit

    Items pop(int count); // the top units, bottom first; none when there are fewer
    void push(const Items& added); // like pushItem(), does not check whether the units fit
    void pushItem(ItemModel* item) { items.push_back(item); }

    const Items& getItems() const { return items; }
    Items& getItems() { return items; }
    bool isFull() const { return static_cast<int>(items.size()) == fullCount; }
    bool isEmpty() const { return items.empty(); }
    ColorId getTopItemColor() const; // the real one, also of a hidden unit

    int getFullCount() const { return fullCount; }
    void setFullCount(int value) { fullCount = value; }
    vestra::Vec2 getAnchorPoint() const { return anchorPoint; }
    void setAnchorPoint(vestra::Vec2 value) { anchorPoint = value; }

protected:
    Items items;
    int fullCount;
    vestra::Vec2 anchorPoint;
};

// Holds one unit beside the board.
class SpareSlotModel : public ContainerModel {
public:
    SpareSlotModel() : ContainerModel(1) { }

    bool isPickable() const override { return unlocked && occupied; }
    bool isDroppable() const override { return unlocked && !occupied; }
    int canPush(ColorId) const override { return isDroppable(); }

    bool isUnlocked() const { return unlocked; }
    void setUnlock(bool value) { unlocked = value; }
    bool isOccupied() const { return occupied; }
    void setOccupied(bool value) { occupied = value; }
    void clear();

private:
    bool unlocked = false;
    bool occupied = false;
};

}
