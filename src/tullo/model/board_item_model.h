// One bottle of the board, of any kind.
#pragma once

#include "src/tullo/model/container_model.h"

namespace tullo {

constexpr int poppingShape = 18; // the special shape that refuses units while it pops

class BoardItemModel : public ContainerModel {
public:
    explicit BoardItemModel(int fullCount) : ContainerModel(fullCount) { }

    // An empty plain bottle. It lives to the end of the frame unless somebody keeps it.
    static BoardItemModel* createBoardItem(int fullCount, vestra::Size size, vestra::Size clickSize);

    bool isPickable() const override { return type == BoardItemModelType::BOTTLE && !locked; }
    bool isDroppable() const override;
    int canPush(ColorId color) const override; // whatever the kind

    bool isUniformFilled() const; // one colour and nothing hidden; true when empty
    bool hasUnknownItem() const;
    std::vector<ColorId> getColorIds() const; // as the player sees them
    void clear() { items.clear(); }

    BoardItemData serialize() const;
    void deserialize(const BoardItemData& data, const ItemData* units);

    vestra::Size getSize() const override { return size * scale; }

    BoardItemModelType getType() const { return type; }
    void setType(BoardItemModelType value) { type = value; }
    int getComplicatedType() const { return complicatedType; }
    void setComplicatedType(int value) { complicatedType = value; }
    ColorId getComplicatedColorId() const { return complicatedColorId; }
    void setComplicatedColorId(ColorId value) { complicatedColorId = value; }
    bool isComplicatedPopping() const { return complicatedPopping; }
    void setComplicatedPopping(bool value) { complicatedPopping = value; }
    int getGroupId() const { return groupId; }
    void setGroupId(int value) { groupId = value; }
    float getScale() const { return scale; }
    void setScale(float value) { scale = value; }
    vestra::Vec2 getOriginalPosition() const { return originalPosition; }
    void setOriginalPosition(vestra::Vec2 value) { originalPosition = value; }
    int getNumber() const { return number; }
    void setNumber(int value) { number = value; }
    bool canBePacked() const { return packable; }
    void setCanBePacked(bool value) { packable = value; }

private:
    BoardItemModelType type = BoardItemModelType::BOTTLE;
    int complicatedType = 0; // the special shape
    ColorId complicatedColorId = noColor; // the only colour that the special shape takes, if any
    bool complicatedPopping = false;
    int groupId = 0; // row or column of the layout
    float scale = 1;
    vestra::Vec2 originalPosition; // in the level, before the layout
    int number = 0; // bottles still to finish before a curtain opens
    bool packable = false; // finished, and may go into a bag
};

using BoardItems = vestra::RefVector<BoardItemModel>;

}
