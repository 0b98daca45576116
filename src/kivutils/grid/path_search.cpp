// Ways over the grid: the cheapest one, where every turn costs as much as five steps.

#include "src/kivutils/grid/map_rhombus_grid.h"

#include <algorithm>
#include <map>

namespace kivutils {

namespace {

// The first step has nothing to turn from and costs 10; three steps with one turn among them cost
// 80.
constexpr int stepCost = 10, turnCost = 50;
// Outdated heap entries count too. When the looks run out, the search fails even if a way exists.
constexpr int mostLooks = 10000;
constexpr int edgeSteps = 4; // the others lead over a corner
// The edge steps must stay in front, since the index alone marks a corner step. Each step changes
// x + y by an even number, so the sum stays odd.
constexpr Vec2 steps[] { { -1, 1 }, { 1, 1 }, { 1, -1 }, { -1, -1 }, { -2, 0 }, { 2, 0 }, { 0, 2 }, { 0, -2 } };

struct Record {
    Vec2 cell;
    int cost;
    int direction; // -1 at the start
    // An index, not a pointer, because the vector may move its records as it grows.
    int previous; // -1 at the start
};

}

bool MapRhombusGrid::search(const Vec2& from, const Vec2& to, Path& path, const MayEnter& mayEnter) const
{
    std::vector<Record> records { { from, 0, -1, -1 } };
    std::vector<int> open { 0 };
    std::map<Vec2, int, CellOrder> best { { from, 0 } };
    auto dearer = [&](int a, int b) { return records[a].cost > records[b].cost; };

    for (int looks = 0; looks < mostLooks && !open.empty(); looks++) {
        std::ranges::pop_heap(open, dearer);
        const int index = open.back();
        open.pop_back();
        // A copy, as push_back below may move the records.
        const Record record = records[index];
        // A cell reached more cheaply later leaves its older, dearer entry in the heap; it is
        // dropped here.
        if (best[record.cell] < record.cost)
            continue;
        if (record.cell == to) {
            path.push_front({ convert2Outside(to) });
            for (int i = index; i >= 0; i = records[i].previous)
                path.push_front({ convert2Outside(records[i].cell) });
            return true;
        }
        for (int direction = 0; direction < (diagonalSteps ? 8 : edgeSteps); direction++) {
            const Vec2 next = record.cell + steps[direction];
            if (!mayEnter(next, direction >= edgeSteps))
                continue;
            const bool turns = record.direction != -1 && record.direction != direction;
            const int cost = record.cost + stepCost + (turns ? turnCost : 0);
            const auto [known, isNew] = best.try_emplace(next, cost);
            if (!isNew && known->second <= cost)
                continue;
            known->second = cost;
            records.push_back({ next, cost, direction, index });
            open.push_back(static_cast<int>(records.size()) - 1);
            std::ranges::push_heap(open, dearer);
        }
    }
    return false;
}

int MapRhombusGrid::findAPath(const Vec2& from, const Vec2& to, Path& path, bool relaxedOnly, bool blockedCode) const
{
    const Vec2 start = convert2Local(from), target = convert2Local(to);
    // Only the target is tested, so a walker can leave an occupied cell.
    if (!isFree(target))
        return blockedCode ? TargetBlockedAsAsked : TargetBlocked;
    if (isBeyond(target))
        return TargetOutside;
    auto free = [&](const Vec2& cell, bool) { return isFree(cell); };
    // The key alone decides, whatever its count, so a count that drops to 0 has to be erased.
    auto passable
        = [&](const Vec2& cell, bool corner) { return isFree(cell) || (!corner && passableCounts.contains(indexOf(cell))); };
    // A failed search leaves the path untouched, so the second one can fill it.
    const bool found = (!relaxedOnly && search(start, target, path, free)) || search(start, target, path, passable);
    return found ? Found : NoPath;
}

int MapRhombusGrid::findFlyAPath(const Vec2& from, const Vec2& to, Path& path) const
{
    const Vec2 target = convert2Local(to);
    if (isBeyond(target))
        return TargetOutside;
    // Edge steps are always allowed, so the heap never runs empty: for a cell that cannot be
    // reached, mostLooks ends the search.
    auto open = [&](const Vec2& cell, bool corner) { return !corner || isFree(cell); };
    return search(convert2Local(from), target, path, open) ? Found : NoPath;
}

}
