/*
 * Turns a scrambled protobuf file into a DigLevel and draws other places for its buried objects.
 * load() settles the size of the board first, because readDigItem() tests the grids of an object
 * against it, and then joins the object with its look from the table that the level names.
 * randomLayout() repeats drawLayout(), which asks drawPlace() for one buried object after the
 * other. The drawing leaves the level itself unchanged.
 */
#include "src/activity_lib/dig/dig_level.h"

#include "src/activity_lib/dig/dig_levels.pb.h"
#include "src/activity_lib/dig/dig_utils.h"
#include "src/kiv_core/log.h"

#include <algorithm>
#include <charconv>
#include <cstdlib>
#include <set>

namespace actlib {

namespace {

// Far below 32767, the greatest column or row that survives DigGrids::gridToIndex() and back.
constexpr int longestBoardSide = 999;
constexpr int triesForLayout = 10, triesForObject = 50;

std::optional<DigItem> readDigItem(
    const ProtoDigLevels::Object& object, const DigLevel& level, const DigModule::DigConfMap& looks)
{
    // An object without grids has to go here, since drawPlace() reads shape[0] unchecked.
    if (!looks.contains(object.tiledid()) || object.grids().empty())
        return {};
    DigItem item { DigItemType { object.type() }, object.layerzorder(), {}, 0, looks.at(object.tiledid()) };
    std::ranges::transform(object.grids(), std::back_inserter(item.occupyGrids), DigGrids::indexToGrid);
    if (!std::ranges::all_of(item.occupyGrids, [&level](DigGrid grid) { return level.contains(grid); }))
        return {};
    // The id is read from the front of the text: "12a" gives 12, while an empty text or "a12"
    // drops the object. Items that are not buried skip this and keep 0.
    const std::string& id = object.customdata();
    if (item.type == DigItemType::buried && std::from_chars(id.data(), id.data() + id.size(), item.instanceId).ec != std::errc())
        return {};
    return item;
}

// Tries random places for a shape. The result is empty if none of them was free.
std::vector<DigGrid> drawPlace(const DigLevel& level, const std::vector<DigGrid>& shape, const std::set<DigGrid>& taken)
{
    for (int i = 0; i < triesForObject; i++) {
        const DigGrid first { std::rand() % level.width, std::rand() % level.height };
        std::vector<DigGrid> place;
        // Shifts the shape so that its first grid lands on `first`: the grids (2, 3) and (3, 3)
        // with `first` at (5, 1) become (5, 1) and (6, 1). The later ones may fall off the board,
        // hence the check below.
        for (const DigGrid grid : shape)
            place.push_back({ first.column + grid.column - shape[0].column, first.row + grid.row - shape[0].row });
        if (std::ranges::all_of(place, [&](DigGrid grid) { return level.contains(grid) && !taken.contains(grid); }))
            return place;
    }
    return {};
}

DigLayout drawLayout(const DigLevel& level)
{
    DigLayout layout;
    std::map<int, std::set<DigGrid>> takenByLayer;
    for (const DigItem& item : level.items) {
        if (item.type != DigItemType::buried)
            continue;
        // Objects of different layers may share a grid, so taken grids are kept by layer.
        std::set<DigGrid>& taken = takenByLayer[item.layerZorder];
        const std::vector<DigGrid>& place = layout[item.instanceId] = drawPlace(level, item.occupyGrids, taken);
        // The objects drawn earlier may have blocked this one, so the whole layout is given up and
        // randomLayout() starts afresh.
        if (place.empty())
            return {};
        taken.insert(place.begin(), place.end());
    }
    return layout;
}

}

std::optional<DigLevel> DigLevel::load(const std::string& file, DigModule& module)
{
    ProtoDigLevels::Level message;
    const bool isRead = DigUtils::protobufLoad(file, &message);
    DigLevel level { message.width(), message.height(), {} };
    // A side below 1 would also make the remainder in drawPlace() a division by zero.
    if (!isRead || std::min(level.width, level.height) < 1 || std::max(level.width, level.height) > longestBoardSide) {
        kivcore::log(kivcore::LogLevel::Error, "Dig", "[{}] The level {} is missing or damaged", file);
        return {};
    }
    const DigModule::DigConfMap& looks = module.getDigConfMap(message.cfg());
    for (const ProtoDigLevels::Object& object : message.objects()) {
        if (std::optional<DigItem> item = readDigItem(object, level, looks))
            level.items.push_back(std::move(*item));
    }
    if (const auto missing = message.objects_size() - std::ssize(level.items); missing > 0)
        kivcore::log(kivcore::LogLevel::Error, "Dig", "[{}] {} items of the level {} are damaged", missing, file);
    return level;
}

// The sides are bits: the grid (0, 0) of a 5 by 5 board gives left | top = 2 + 8 = 10, and an
// inner grid gives 0.
int DigLevel::outerSidesOf(DigGrid grid) const
{
    using enum BrickShadowInfo::Side;
    return (grid.column == 0 ? left : 0) | (grid.column == width - 1 ? right : 0) | (grid.row == 0 ? top : 0)
        | (grid.row == height - 1 ? bottom : 0);
}

DigLayout DigLevel::layout() const
{
    DigLayout places;
    for (const DigItem& item : items) {
        if (item.type == DigItemType::buried)
            places[item.instanceId] = item.occupyGrids;
    }
    return places;
}

DigLayout DigLevel::randomLayout() const
{
    for (int i = 0; i < triesForLayout; i++) {
        if (DigLayout drawn = drawLayout(*this); !drawn.empty())
            return drawn;
    }
    // A level without buried objects ends here too, as its draws are all empty, and the result is
    // again empty.
    return layout();
}

}
