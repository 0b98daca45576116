// Places the bottles of a level on the board's area: groups of bottles in rows or in columns, all at one scale.
#pragma once

#include "src/tullo/model/board_item_model.h"

#include <functional>
#include <memory>

namespace tullo {

enum class LayoutType : int { HORIZONTAL = 0, VERTICAL = 1 };

class BoardItemLayout {
public:
    virtual ~BoardItemLayout() = default;
    virtual LayoutType getLayoutType() const = 0;

    void setContentSize(vestra::Size value) { contentSize = value; }
    void setSpacing(vestra::Size value) { spacing = value; }
    void calculate(const BoardItems& boardItems, bool fresh); // a restored board keeps its positions and its scale
    void update();

    // Bottles that come into play later. Those with a result answer the id of the bottle, 0 when there is none.
    virtual bool addBoardItem(BoardItemModel* item, int groupIndex);
    int useBackup();
    int useNewItemFromInvisible(); // or an ad bottle, when all are visible

    bool hasBoardItem(const std::function<bool(const BoardItemModel&)>& predicate) const;
    BoardItems getGroupItems(int groupIndex) const;
    int getGroupCount() const { return static_cast<int>(groups.size()); }
    int getBoardItemCount() const { return static_cast<int>(items.size()); }
    BoardItems getAdjacentBoardItems(const BoardItemModel* item) const; // its neighbours in the group
    float getScale() const { return scale; }
    vestra::Size getItemSize() const { return itemSize; }
    vestra::Size getContentSize() const { return contentSize; }

    // Units stack up from the bottom of their bottle; those from the given index on are placed anew.
    static void updateItemPosition(BoardItemModel& item, int from);

protected:
    virtual void _layoutGroup(int groupIndex) = 0;
    virtual float _calcScale() = 0;
    virtual void _sortGroupItems(BoardItems& group) const = 0;
    virtual void _detectGroups(bool fresh);

    int _getVisibleGroupCount() const;
    float fittingScale(float width, float height) const; // at most 1

    BoardItems items;
    vestra::Size contentSize;
    vestra::Size itemSize;
    std::vector<BoardItems> groups;
    float scale = 1;
    vestra::Size spacing { 20, 20 };

private:
    int show(BoardItemModel& item);
};

class LayoutFactory {
public:
    static std::unique_ptr<BoardItemLayout> createLayout(const BoardItems& boardItems); // none without bottles
};

}
