// What units, bottles, spare slots and bags have in common. All of them are counted references, so that a view or a running
// animation can keep one beyond the board that it came from.
#pragma once

#include "platform/engine/object/geometry.h"
#include "platform/engine/object/ref.h"
#include "src/tullo/model/board_records.h"
#include "src/tullo/model/types.h"

namespace tullo {

class BaseModel : public vestra::Ref {
public:
    int getId() const { return id; }
    void setId(int value) { id = value; }
    ColorId getColor() const { return color; }
    void setColor(ColorId value) { color = value; }
    vestra::Vec2 getPosition() const { return position; }
    void setPosition(vestra::Vec2 value) { position = value; }
    bool isVisible() const { return visible; }
    void setVisible(bool value) { visible = value; }
    virtual vestra::Size getSize() const { return size; }
    void setSize(vestra::Size value) { size = value; }
    vestra::Size getClickSize() const { return clickSize; }
    void setClickSize(vestra::Size value) { clickSize = value; }
    bool isLocked() const { return locked; }
    void setLocked(bool value) { locked = value; }

protected:
    int id = 0;
    ColorId color = noColor;
    vestra::Vec2 position;
    bool visible = true;
    vestra::Size size;
    vestra::Size clickSize;
    bool locked = false;
};

// One unit of one colour.
class ItemModel : public BaseModel {
public:
    bool isUnknown() const { return unknown; }
    void setUnknown(bool value) { unknown = value; }
    ColorId getDisplayColor() const { return unknown ? noColor : color; }

    ItemData serialize() const;
    void deserialize(const ItemData& data);

private:
    bool unknown = false; // its colour is hidden from the player
};

using Items = vestra::RefVector<ItemModel>; // bottom first

}
