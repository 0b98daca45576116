// A grid of rhombic cells over a map: which cell a point lies in, what stands where, what is drawn over what, and how to
// get from one cell to another.
//
// A cell is a pair of whole numbers with an odd sum: x grows to the lower right, y to the upper right. Callers count from
// the cell of their origin ("relative"); `absolute` positions count from the corner of the map.
#pragma once

#include "platform/engine/draw/draw_node.h"
#include "platform/engine/object/matrix.h"

#include <climits>
#include <functional>
#include <list>
#include <set>
#include <string>
#include <unordered_map>
#include <vector>

namespace kivutils {

using vestra::Color4F;
using vestra::Size;
using vestra::Vec2;

struct CellOrder {
    bool operator()(const Vec2& a, const Vec2& b) const { return a.x != b.x ? a.x < b.x : a.y < b.y; }
};
using CellSet = std::set<Vec2, CellOrder>;

// An object on the map. The grid does not own it: it is to be removed before it dies.
class RhombusableItem {
public:
    virtual ~RhombusableItem() = default;
    virtual int getZOrder() = 0;
    virtual const std::vector<Vec2>& getOverlayPositions() = 0; // relative, all three; cells that it covers
    virtual const std::vector<Vec2>& getOccupiedPositions() = 0; // that it stands on and blocks
    virtual const std::vector<Vec2>& getAttachedPositions() = 0; // that it is only known to
    virtual bool isPassable() = 0; // walkers who find no other way may pass through it
    virtual std::string getName() = 0;
    virtual bool wantsItemNotifications() = 0;
    virtual void onItemAdded(RhombusableItem*) { }
};

struct RhombusPathNode {
    Vec2 position; // relative
    int number = 0;
    bool flag = false;
};

class MapRhombusGrid : public vestra::Ref {
public:
    using Path = std::list<RhombusPathNode>;
    enum PathResult { Found = 0, TargetBlocked = 1, TargetOutside = 2, NoPath = 3, TargetBlockedAsAsked = 4 };

    // Once. From the plane of square cells to the map things are skewed (degrees), then scaled.
    void initialize(
        const Size& mapSize, const Size& cellSize, const Vec2& scale, const Vec2& skew, const Vec2& origin, bool diagonalSteps);

    // --- Places: points of the map, absolute cells --------------------------------------------------------------------
    Vec2 getGridPosition(const Vec2& mapPosition) const;
    Vec2 getGridCenter(const Vec2& cell) const;
    std::vector<Vec2> getGridPointsAt(const Vec2& cell) const; // its corners
    Vec2 convert2Local(const Vec2& cell) const { return cell + gridOffset; } // relative to absolute
    Vec2 convert2Outside(const Vec2& cell) const { return cell - gridOffset; }
    void fillGridsByPolygon(const Vec2& origin, const std::vector<Vec2>& polygon, bool fullCells, std::vector<Vec2>& out) const;

    // --- What stands where --------------------------------------------------------------------------------------------
    bool itemAdded(RhombusableItem* item);
    void itemRemoved(RhombusableItem* item);
    void setGridObstacle(const Vec2& relativeCell);
    bool isGridOccupied(const Vec2& cell) const; // true outside the grid
    int getCntInOverlay(const Vec2& relativeCell) const;
    std::vector<std::string> getItemsInGrid(const Vec2& cell) const; // the names of those that stand on it
    RhombusableItem* getItem(const std::string& name) const;
    void findAdjEmptyPoses(RhombusableItem* item, const Vec2&, CellSet& out) const; // free cells beside it
    bool isBehindItem(const Vec2& cell, RhombusableItem* item) const;

    // --- What is drawn over what --------------------------------------------------------------------------------------
    void addArea(const std::vector<Vec2>& relativeCells, int zOrder);
    void setDefaultZOrder(int zOrder) { defaultZOrder = zOrder; } // outside all areas
    int getDefaultZOrder(const Vec2& cell) const;
    // For something of that height on the map that stands on the cell.
    int getGridZorder(const Vec2& relativeCell, int height, bool& overlayHit, RhombusableItem* self, bool rescan) const;

    // --- Ways, between relative cells; the path must be empty. The target stands twice at its end ---------------------
    int findAPath(const Vec2& from, const Vec2& to, Path& path, bool relaxedOnly, bool blockedCode) const;
    int findFlyAPath(const Vec2& from, const Vec2& to, Path& path) const; // over everything

    // --- Outlines, for a look at it -----------------------------------------------------------------------------------
    void debugGridAt(vestra::Node* parent);
    void refreshDebugGrid(bool on);
    void drawGridWith(const Vec2& cell, const Color4F& color, bool fill);
    void drawGridNode(const Vec2& cell, const Color4F& color, bool autoRemove, float delay);

private:
    using Items = std::vector<RhombusableItem*>;
    using ItemsByCell = std::unordered_map<int, Items>;
    struct Area {
        CellSet cells;
        int zOrder;
    };
    using MayEnter = std::function<bool(const Vec2& cell, bool corner)>;

    Vec2 squareCell(const Vec2& local) const; // of a point of the plane
    Vec2 squareCenter(const Vec2& square) const;
    int columns() const { return maxCellX - minCellX; }
    int rows() const { return maxCellY - minCellY; }
    bool isValid(const Vec2& cell) const;
    int indexOf(const Vec2& cell) const;
    bool isFree(const Vec2& cell) const;
    template <typename Act> void forValid(const std::vector<Vec2>& relativeCells, Act act) const;
    const Items* itemsAt(const ItemsByCell& items, const Vec2& cell) const;
    bool search(const Vec2& from, const Vec2& to, Path& path, const MayEnter& mayEnter) const;
    bool isBeyond(const Vec2& cell) const { return cell.x > 2 * columns() || cell.y > 2 * rows(); }
    vestra::DrawNode* addOutlines();
    void outlineAll(const Color4F& color);

    vestra::Mat4 toMap, toPlane;
    Size cellSize;
    Vec2 gridOffset;
    int minCellX = 0, maxCellX = 0, minCellY = 0, maxCellY = 0;
    bool diagonalSteps = false;

    std::vector<bool> obstacles; // by the index of the cell
    std::unordered_map<int, int> passableCounts;
    ItemsByCell overlayItems, cellItems;
    std::set<RhombusableItem*> watchers;
    std::vector<Area> areas;
    int defaultZOrder = 0;

    vestra::Weak<vestra::Node> debugParent;
    vestra::Weak<vestra::DrawNode> debugDrawNode;
    bool debugEnabled = false;
};

std::vector<Vec2> getRhombusGridFromPolygon(
    const Vec2& origin, const std::vector<Vec2>& polygon, const MapRhombusGrid* grid, bool fullCells);

}
