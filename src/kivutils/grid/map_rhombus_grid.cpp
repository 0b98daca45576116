/*
 * Divides a slanted map into cells and keeps track of which items stand on, hang over or touch
 * them. A position goes through toPlane to a square cell and then to its rhombus name, and the way
 * back ends with toMap. Items and areas give relative cells; gridOffset turns these into grid
 * cells, and indexOf() makes from them the key shared by the obstacles and the item lists.
 * initialize() has to come first, since offset and keys depend on it. getGridZorder() reads the
 * item lists to place something between its neighbours.
 */
#include "src/kivutils/grid/map_rhombus_grid.h"

#include "src/kiv_core/shapes.h"

#include <algorithm>
#include <array>
#include <cmath>

using vestra::Mat4;

namespace kivutils {

namespace {

// 2.7 gives 2 and -0.3 gives -1, but -1 gives -2, where a plain floor would stay at -1.
float cellNumber(float position) // a negative one is one further down, even when it is whole
{
    const float number = std::trunc(position);
    return position < 0 ? number - 1 : number;
}

// Turns the axes by 45 degrees: square (0, 0) becomes (0, 1), (1, 0) becomes (1, 2) and (0, 1)
// becomes (-1, 2). The sum x + y is 2 * square.x + 1, so it is odd for every cell; isValid()
// relies on that.
Vec2 toRhombus(const Vec2& square) { return { square.x - square.y, square.x + square.y + 1 }; }
// The exact inverse: (1, 2) gives ((1 + 2 - 1) / 2, (2 - 1 - 1) / 2) = (1, 0).
Vec2 toSquare(const Vec2& rhombus) { return { (rhombus.x + rhombus.y - 1) / 2, (rhombus.y - 1 - rhombus.x) / 2 }; }

// In order around the cell, so that neighbours in the array share a side. The edge test and the
// outlines need this, and the first corner must stay the least one, as it serves as the origin of
// a Rect.
std::array<Vec2, 4> corners(const Vec2& center, const Vec2& half)
{
    return { center - half, center + Vec2 { -half.x, half.y }, center + half, center + Vec2 { half.x, -half.y } };
}

bool segmentsCross(const Vec2& a, const Vec2& b, const Vec2& c, const Vec2& d)
{
    const Vec2 first = b - a, second = d - c;
    const float turn = first.cross(second);
    // Parallel segments, and those without length, never count as crossing, even when they lie on
    // each other; the division below would fail for them.
    if (turn == 0)
        return false;
    // How far along each segment the meeting point lies, from 0 to 1, ends included. (0, 0)-(2, 0)
    // and (1, -1)-(1, 1) have a turn of 4 and meet at 2 / 4 = 0.5 of both.
    const float alongFirst = (c - a).cross(second) / turn, alongSecond = (c - a).cross(first) / turn;
    return alongFirst >= 0 && alongFirst <= 1 && alongSecond >= 0 && alongSecond <= 1;
}

bool polygonTouches(const std::vector<Vec2>& polygon, const Vec2& center, const Vec2& half)
{
    const std::array<Vec2, 4> square = corners(center, half);
    const vestra::Rect box(square[0], { 2 * half.x, 2 * half.y });
    // Finds a polygon corner in the square or a square corner in the polygon. A thin strip running
    // right through the square has neither, so the edges are compared afterwards.
    if (std::ranges::any_of(polygon, [&](const Vec2& point) { return box.containsPoint(point); })
        || std::ranges::any_of(square, [&](const Vec2& point) { return isPointInPolygon(point, polygon); }))
        return true;
    for (size_t i = 0; i < polygon.size(); i++) {
        for (size_t side = 0; side < square.size(); side++) {
            if (segmentsCross(polygon[i], polygon[(i + 1) % polygon.size()], square[side], square[(side + 1) % square.size()]))
                return true;
        }
    }
    return false;
}

}

// --- Geometry ---------------------------------------------------------------------------------------------------------

void MapRhombusGrid::initialize(
    const Size& mapSize, const Size& newCellSize, const Vec2& scale, const Vec2& skew, const Vec2& origin, bool diagonal)
{
    // Call this before items are added: it clears the obstacles, and a new column count changes
    // the keys under which items are stored.
    cellSize = newCellSize;
    diagonalSteps = diagonal;
    toMap = Mat4();
    // Scale and skew without any shift, so map point (0, 0) is also (0, 0) on the plane. Neither
    // scale may be 0, or the matrix has no inverse for toPlane.
    toMap.m[0] = scale.x;
    toMap.m[4] = scale.x * std::tan(vestra::degreesToRadians(skew.x));
    toMap.m[1] = scale.y * std::tan(vestra::degreesToRadians(skew.y));
    toMap.m[5] = scale.y;
    toPlane = toMap.inversed();

    // Start values that the first corner replaces in any case. The cells at the map's four corners
    // then set the range that isValid() accepts.
    minCellX = minCellY = INT_MAX;
    maxCellX = maxCellY = INT_MIN;
    for (const Vec2& corner :
        { Vec2 {}, Vec2 { 0, mapSize.height }, Vec2 { mapSize.width, 0 }, Vec2 { mapSize.width, mapSize.height } }) {
        const Vec2 cell = getGridPosition(corner);
        minCellX = std::min(minCellX, static_cast<int>(cell.x));
        maxCellX = std::max(maxCellX, static_cast<int>(cell.x));
        minCellY = std::min(minCellY, static_cast<int>(cell.y));
        maxCellY = std::max(maxCellY, static_cast<int>(cell.y));
    }
    // The sums of both cells are odd, so the sum of the offset is even, and adding it turns a
    // relative cell with an odd sum into a grid cell with an odd sum.
    gridOffset = getGridPosition(origin) - getGridPosition({});
    // Room for about 4 * columns() * rows() entries, because indexOf() moves by twice the column
    // count per row: 5 columns and 4 rows give 40 / 4 * 8 = 80.
    obstacles.assign(static_cast<size_t>(2 * columns() * rows() / 4) * 8, false);
}

Vec2 MapRhombusGrid::squareCell(const Vec2& local) const
{
    return { cellNumber(local.x / cellSize.width), cellNumber(local.y / cellSize.height) };
}

Vec2 MapRhombusGrid::squareCenter(const Vec2& square) const
{
    return { (square.x + 0.5f) * cellSize.width, (square.y + 0.5f) * cellSize.height };
}

Vec2 MapRhombusGrid::getGridPosition(const Vec2& mapPosition) const
{
    return toRhombus(squareCell(toPlane.transformPoint(mapPosition)));
}

Vec2 MapRhombusGrid::getGridCenter(const Vec2& cell) const { return toMap.transformPoint(squareCenter(toSquare(cell))); }

std::vector<Vec2> MapRhombusGrid::getGridPointsAt(const Vec2& cell) const
{
    std::vector<Vec2> points;
    for (const Vec2& corner : corners(squareCenter(toSquare(cell)), { cellSize.width / 2, cellSize.height / 2 }))
        points.push_back(toMap.transformPoint(corner));
    return points;
}

void MapRhombusGrid::fillGridsByPolygon(
    const Vec2& origin, const std::vector<Vec2>& polygon, bool fullCells, std::vector<Vec2>& out) const
{
    if (polygon.empty())
        return;
    // The polygon is moved to the plane, where cells are upright rectangles, and its bounds there
    // limit the cells to be tested.
    std::vector<Vec2> local;
    Vec2 least { INFINITY, INFINITY }, most { -INFINITY, -INFINITY };
    for (const Vec2& point : polygon) {
        local.push_back(toPlane.transformPoint(origin + point));
        least = { std::min(least.x, local.back().x), std::min(least.y, local.back().y) };
        most = { std::max(most.x, local.back().x), std::max(most.y, local.back().y) };
    }
    auto whole = [](const Vec2& point) { return Vec2 { std::trunc(point.x), std::trunc(point.y) }; };
    const Vec2 first = squareCell(whole(least)), last = squareCell(whole(most));
    constexpr float inner = 0.4f; // cells that are only grazed are left out
    // The test square shrinks around the cell's center: a cell 100 wide is tested with 40 in the
    // middle, or with the full 100 for `fullCells`.
    const Vec2 half = Vec2 { cellSize.width / 2, cellSize.height / 2 } * (fullCells ? 1 : inner);
    for (float column = first.x; column <= last.x; column++) {
        for (float row = first.y; row <= last.y; row++) {
            // Appends grid cells, not relative ones, without asking isValid(), so cells beyond the
            // map can be among them.
            if (polygonTouches(local, squareCenter({ column, row }), half))
                out.push_back(toRhombus({ column, row }));
        }
    }
}

std::vector<Vec2> getRhombusGridFromPolygon(
    const Vec2& origin, const std::vector<Vec2>& polygon, const MapRhombusGrid* grid, bool fullCells)
{
    std::vector<Vec2> cells;
    grid->fillGridsByPolygon(origin, polygon, fullCells, cells);
    return cells;
}

// --- Cells ------------------------------------------------------------------------------------------------------------

bool MapRhombusGrid::isValid(const Vec2& cell) const
{
    // Half of all whole x, y pairs name no cell; the sum must be odd. The test is != 0 because the
    // remainder of a negative odd sum is -1.
    return cell.x >= minCellX && cell.x <= maxCellX && cell.y >= minCellY && cell.y <= maxCellY
        && (static_cast<int>(cell.x) + static_cast<int>(cell.y)) % 2 != 0;
}

// With 10 columns, cell (3, 4) gives 3 + 2 * 40 = 83. A negative row can give a negative index, so
// check the range before using it on the obstacles.
int MapRhombusGrid::indexOf(const Vec2& cell) const { return static_cast<int>(cell.x + 2.0 * (cell.y * columns())); }

bool MapRhombusGrid::isFree(const Vec2& cell) const
{
    const int index = indexOf(cell);
    return isValid(cell) && index >= 0 && static_cast<size_t>(index) < obstacles.size() && !obstacles[index];
}

// Whatever is no valid cell counts as occupied, so nothing can be placed beyond the map.
bool MapRhombusGrid::isGridOccupied(const Vec2& cell) const { return !isFree(cell); }

void MapRhombusGrid::setGridObstacle(const Vec2& relativeCell)
{
    // Blocks the cell without an item; the item lists and counts stay as they are.
    const int index = indexOf(relativeCell + gridOffset);
    if (index >= 0 && static_cast<size_t>(index) < obstacles.size())
        obstacles[index] = true;
}

template <typename Act> void MapRhombusGrid::forValid(const std::vector<Vec2>& relativeCells, Act act) const
{
    // Cells that are not valid are skipped silently. The index handed on may still lie outside the
    // obstacles, so callers that touch them check it.
    for (const Vec2& cell : relativeCells) {
        if (isValid(cell + gridOffset))
            act(indexOf(cell + gridOffset));
    }
}

const MapRhombusGrid::Items* MapRhombusGrid::itemsAt(const ItemsByCell& items, const Vec2& cell) const
{
    const auto found = items.find(indexOf(cell));
    // Null when the cell never had an entry. Once its items are gone the list stays as an empty
    // one, so callers have to handle both.
    return found == items.end() ? nullptr : &found->second;
}

// --- Items ------------------------------------------------------------------------------------------------------------

bool MapRhombusGrid::itemAdded(RhombusableItem* item)
{
    const bool passable = item->isPassable();
    forValid(item->getOccupiedPositions(), [&](int index) {
        const bool inside = index >= 0 && static_cast<size_t>(index) < obstacles.size();
        // Has to look at the obstacle before it is set below: a passable item counts on a free
        // cell, but not on one already blocked. An impassable item ends the count.
        if (!passable)
            passableCounts.erase(index);
        else if (!inside || !obstacles[index])
            passableCounts[index]++;
        if (inside)
            obstacles[index] = true;
        cellItems[index].push_back(item);
    });
    // Overlay cells are entered in both maps, since getGridZorder() searches the overlays in its
    // first pass and all items in its second. They do not block the cell, nor do attached ones.
    forValid(item->getOverlayPositions(), [&](int index) {
        overlayItems[index].push_back(item);
        cellItems[index].push_back(item);
    });
    forValid(item->getAttachedPositions(), [&](int index) { cellItems[index].push_back(item); });
    // Entered before the round below, so a watcher is also told of its own arrival.
    if (item->wantsItemNotifications())
        watchers.insert(item);
    // A copy, because a watcher may add or remove items while it is told, which changes the set.
    // One that joins during the round is not told of this item.
    const auto told = watchers;
    for (RhombusableItem* watcher : told) {
        if (watchers.contains(watcher)) // not gone meanwhile
            watcher->onItemAdded(item);
    }
    return true;
}

void MapRhombusGrid::itemRemoved(RhombusableItem* item)
{
    // The item must report the same positions and passability as when it was added, or its entries
    // are left behind in the lists and counts.
    const bool passable = item->isPassable();
    forValid(item->getOccupiedPositions(), [&](int index) {
        if (index >= 0 && static_cast<size_t>(index) < obstacles.size())
            obstacles[index] = false;
        std::erase(cellItems[index], item);
        const auto count = passableCounts.find(index);
        if (passable && count != passableCounts.end() && --count->second == 0)
            passableCounts.erase(count);
    });
    forValid(item->getOverlayPositions(), [&](int index) {
        std::erase(overlayItems[index], item);
        std::erase(cellItems[index], item);
    });
    forValid(item->getAttachedPositions(), [&](int index) { std::erase(cellItems[index], item); });
    watchers.erase(item);
}

int MapRhombusGrid::getCntInOverlay(const Vec2& relativeCell) const
{
    const Items* items = itemsAt(overlayItems, relativeCell + gridOffset);
    return items ? static_cast<int>(items->size()) : 0;
}

std::vector<std::string> MapRhombusGrid::getItemsInGrid(const Vec2& cell) const
{
    std::vector<std::string> names;
    if (const Items* items = itemsAt(cellItems, cell)) {
        for (RhombusableItem* item : *items) {
            // The list also holds items that merely overlay or are attached to the cell; these are
            // sorted out here. Positions are relative, so the offset comes off first.
            if (std::ranges::count(item->getOccupiedPositions(), cell - gridOffset) > 0)
                names.push_back(item->getName());
        }
    }
    return names;
}

RhombusableItem* MapRhombusGrid::getItem(const std::string& name) const
{
    // Goes through the items cell by cell, so the cost grows with the map's contents. An item
    // without a valid cell is not found, and of two with one name the first met is returned.
    for (const auto& [index, items] : cellItems) {
        for (RhombusableItem* item : items) {
            if (item->getName() == name)
                return item;
        }
    }
    return nullptr;
}

void MapRhombusGrid::findAdjEmptyPoses(RhombusableItem* item, const Vec2&, CellSet& out) const
{
    if (!item)
        return;
    for (const Vec2& cell : item->getOccupiedPositions()) {
        // These are the neighbours across the four sides: (1, 1) here is one square cell along x,
        // (-1, 1) one along y. The steps keep the sum x + y odd; a step of (1, 0) would name no
        // cell.
        for (const Vec2& step : { Vec2 { -1, 1 }, Vec2 { 1, 1 }, Vec2 { 1, -1 }, Vec2 { -1, -1 } }) {
            if (const Vec2 beside = convert2Local(cell) + step; isFree(beside))
                out.insert(beside);
        }
    }
}

bool MapRhombusGrid::isBehindItem(const Vec2& cell, RhombusableItem* item) const
{
    // Behind means in the same rhombus column with a larger y than some occupied cell.
    return std::ranges::any_of(item->getOccupiedPositions(),
        [&](const Vec2& occupied) { return occupied.x + gridOffset.x == cell.x && occupied.y + gridOffset.y < cell.y; });
}

// --- Draw order -------------------------------------------------------------------------------------------------------

void MapRhombusGrid::addArea(const std::vector<Vec2>& relativeCells, int zOrder)
{
    Area area { {}, zOrder };
    // Stored as grid cells, so getDefaultZOrder() can look up a cell without the offset.
    for (const Vec2& cell : relativeCells)
        area.cells.insert(cell + gridOffset);
    areas.push_back(std::move(area));
}

int MapRhombusGrid::getDefaultZOrder(const Vec2& cell) const
{
    // Where areas overlap, the one added first wins.
    const auto area = std::ranges::find_if(areas, [&](const Area& candidate) { return candidate.cells.contains(cell); });
    return area == areas.end() ? defaultZOrder : area->zOrder;
}

int MapRhombusGrid::getGridZorder(
    const Vec2& relativeCell, int height, bool& overlayHit, RhombusableItem* self, bool rescan) const
{
    constexpr int aboveOccupants = 9;
    const Vec2 cell = relativeCell + gridOffset;
    const Vec2 center = getGridCenter(cell), up { 0, static_cast<float>(height) };
    const int areaZ = getDefaultZOrder(cell);
    auto forCellsTo = [&](const Vec2& other, auto look) { // row by row; a row ends when `look` says so
        // Visits the rectangle of cells between the two, whichever lies lower. Pairs that name no
        // cell are passed over.
        for (float y = std::min(cell.y, other.y); y <= std::max(cell.y, other.y); y++) {
            for (float x = std::min(cell.x, other.x); x <= std::max(cell.x, other.x); x++) {
                if (isValid({ x, y }) && look(Vec2 { x, y }))
                    break;
            }
        }
    };

    // Below the lowest thing that covers one of the cells under it.
    bool found = false;
    // Overlays below the area's own order are ignored, so they cannot pull the result under it.
    // After the first hit, a row ends at the next cell that has an overlay list.
    int z = INT_MAX;
    float row = 0;
    forCellsTo(getGridPosition(center - up), [&](const Vec2& looked) {
        const Items* items = itemsAt(overlayItems, looked);
        if (!items)
            return false;
        for (RhombusableItem* item : *items) {
            if (item == self || item->getZOrder() >= z || item->getZOrder() < areaZ)
                continue;
            // On the cell itself an overlay matters only if the item stands in front of it in the
            // same column.
            if (looked == cell && !isBehindItem(cell, item))
                continue;
            found = true;
            z = item->getZOrder();
            row = looked.y;
        }
        return found;
    });
    if (found) {
        overlayHit = true;
        // One lower, and lower again by the rows between: an overlay at 50 found in row 9 for a
        // cell in row 12 gives 50 - 3 - 1 = 46, but never less than the area's order. With
        // `rescan` the second pass decides and overlayHit ends up false.
        if (!rescan)
            return std::max(z - static_cast<int>(cell.y - row) - 1, areaZ);
    }

    // Else above the highest thing behind it.
    found = false;
    z = areaZ;
    forCellsTo(getGridPosition(center + up), [&](const Vec2& looked) {
        const Items* items = itemsAt(cellItems, looked);
        for (RhombusableItem* item : items ? *items : Items()) {
            if (item == self || item->getZOrder() <= z)
                continue;
            found = true;
            z = item->getZOrder();
            row = looked.y;
        }
        // Never ends a row early, since the highest item may be in any of the cells.
        return false;
    });
    overlayHit = false;
    // An item at 30 found two rows further up gives 30 + 2 + 9 = 41. With none above an area order
    // of 100, the result is 109.
    return (found ? z + static_cast<int>(row - cell.y) : areaZ) + aboveOccupants;
}

// --- Outlines ---------------------------------------------------------------------------------------------------------

vestra::DrawNode* MapRhombusGrid::addOutlines()
{
    constexpr float lineWidth = 2;
    auto* lines = vestra::DrawNode::create(lineWidth);
    // Needs debugParent, which callers check first. The highest order keeps the lines above the
    // parent's other children.
    debugParent->addChild(lines, INT_MAX);
    return lines;
}

void MapRhombusGrid::outlineAll(const Color4F& color)
{
    for (int x = minCellX; x <= maxCellX; x++) {
        for (int y = minCellY; y <= maxCellY; y++) {
            const Vec2 cell { static_cast<float>(x), static_cast<float>(y) };
            if (isValid(cell))
                drawGridWith(cell, color, false);
        }
    }
}

void MapRhombusGrid::debugGridAt(vestra::Node* parent)
{
    debugParent = parent;
    if (debugEnabled)
        refreshDebugGrid(true);
}

void MapRhombusGrid::refreshDebugGrid(bool on)
{
    debugEnabled = on;
    // Cleared before anything else, so switching off leaves an empty node for later use and
    // switching on again does not draw the outlines twice.
    if (debugDrawNode)
        debugDrawNode->clear();
    if (!on || !debugParent)
        return;
    if (!debugDrawNode)
        debugDrawNode = addOutlines();
    outlineAll(Color4F::GRAY);
}

void MapRhombusGrid::drawGridWith(const Vec2& cell, const Color4F& color, bool fill)
{
    // Draws into the shared node, so the next refreshDebugGrid() wipes it.
    if (!debugEnabled || !debugDrawNode)
        return;
    const std::vector<Vec2> points = getGridPointsAt(cell);
    if (fill)
        debugDrawNode->solidPolygon(points.data(), points.size(), color);
    else
        debugDrawNode->polygon(points.data(), points.size(), true, color);
}

void MapRhombusGrid::drawGridNode(const Vec2& cell, const Color4F& color, bool autoRemove, float delay)
{
    if (!debugParent)
        return;
    // A node of its own for each call, independent of debugEnabled and untouched by
    // refreshDebugGrid(). Without `autoRemove` it stays with the parent.
    vestra::DrawNode* lines = addOutlines();
    const std::vector<Vec2> points = getGridPointsAt(cell);
    lines->polygon(points.data(), points.size(), true, color);
    if (autoRemove)
        lines->scheduleOnce([lines](float) { lines->removeFromParent(); }, delay, "SCH_DRAWNODE_RM");
}

}
