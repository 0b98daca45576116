/*
 * Turns the JSON text of a level into bottles, units and, where there is no special shape, package
 * bags in a GameModel. A LevelReader adds each bottle to the model as it is read and counts units
 * by colour; the bags and the pool of colours come from these counts, so they are made after the
 * last bottle. A failed check throws an UnplayableLevel, which generateGameModel catches to empty
 * the half-filled model. The same count can be had without a model, for comparing a saved board
 * with its level.
 */
#include "src/tullo/rules/level_generator.h"

#include "platform/base/json.h"
#include "platform/engine/file/file_utils.h"
#include "src/kiv_core/formats/csv_table.h"
#include "src/kiv_core/json/json_values.h"
#include "src/kiv_core/text.h"
#include "src/tullo/assert.h"
#include "src/tullo/config/game_config_loader.h"
#include "src/tullo/config/levels_config_loader.h"
#include "src/tullo/config/package_bag_config_loader.h"

#include <charconv>
#include <cmath>
#include <optional>
#include <stdexcept>

namespace tullo {
namespace {

using json11::Json;

constexpr ColorId firstBagColor = 6; // on the first level, where the guide speaks of it
constexpr int unknownUnit = 2;
constexpr int curtainWithNumber = 4;

struct UnplayableLevel : std::runtime_error {
    using runtime_error::runtime_error;
};

void require(bool condition, const char* message)
{
    if (!condition)
        throw UnplayableLevel(message);
}

float toFloat(const std::string& text)
{
    // from_chars accepts "inf" and "nan", hence isfinite, and stops quietly at the first odd
    // character, hence the look at stop: "12px" is refused. A missing coordinate arrives as an
    // empty string and fails too.
    float number = 0;
    const char* end = text.data() + text.size();
    const auto [stop, error] = std::from_chars(text.data(), end, number);
    require(error == std::errc() && stop == end && std::isfinite(number), "a bottle's position is not a number");
    return number;
}

std::string readFile(const std::string& name) { return vestra::FileUtils::getInstance()->getStringFromFile(name); }

// How many units a special shape holds: the sum of its stages or, without stages, the rows of its water-level table.
int capacityOfShape(int shape)
{
    const kivcore::CsvTable shapes(readFile("异形瓶配置.csv"));
    kivcore::CsvTable::Row found;
    for (const auto& row : shapes.rows())
        if (row.size() >= 3 && kivcore::leadingInt(row[0]) == shape)
            found = row;
    require(!found.empty(), "a special shape is not in the table");

    int capacity = 0;
    if (found.size() > 3 && !found[3].empty()) {
        const Json stages = kivcore::parseJson(readFile(found[3]));
        // A stage holds as many units as its two water levels are apart, in either direction: 0 to
        // 3 and 5 to 3 make 3 + 2 = 5.
        for (const auto& stage : stages["分段"].array_items()) {
            const Json& levels = stage["本阶段"]["动画"][0]["水位"];
            capacity += std::abs(levels[1].int_value() - levels[0].int_value());
        }
    } else {
        // One row is not counted, so a table of 7 rows means 6 units; an empty one gives -1 and
        // fails the check below.
        capacity = static_cast<int>(kivcore::CsvTable(readFile(found[1])).rows().size()) - 1;
    }
    // The upper bound is there because a saved bottle record keeps the full count in a uint8_t.
    require(capacity > 0 && capacity <= UINT8_MAX, "a special shape has no capacity");
    return capacity;
}

class LevelReader {
public:
    LevelReader(GameModel& model, int fullCount, int level) : model(model), fullCount(fullCount), level(level) { }

    void read(const std::string& text)
    {
        std::string error;
        const Json root = Json::parse(text, error);
        require(error.empty(), "the level file is missing or malformed");
        for (const auto& bottle : root["B"].array_items())
            readBottle(bottle);
        require(!model.getBoardItems().empty(), "the level has no bottles");

        ColorCounts sets;
        // readShape sets this flag while the bottles are read, so it cannot be asked earlier. With
        // a special shape the pool stays empty and no bags are made.
        if (!LevelsConfigLoader::hasComplicatedBottle()) {
            // Whole sets only: 9 units of a colour make 2 sets, and a colour with fewer than 4
            // gets no entry, so the pool has no zeros.
            for (auto [color, units] : unitsOfColor)
                if (units >= unitsInABag)
                    sets[color] = units / unitsInABag;
            makeBags(sets);
        }
        auto area = vestra::makeRef<PackageBagAreaModel>();
        area->setUnusedColorsForPackageBags(sets);
        model.setPackageBagAreaModel(area);
    }

private:
    void readBottle(const Json& json)
    {
        BoardItemModel* item = createPlainBottle(fullCount);
        model.addBoardItem(item);
        // Id 0 is refused when a saved board is read, so ids from 0 are moved up by one.
        item->setId(json["Id"].int_value() + 1);
        // An absent "V" would read as false and hide the bottle, so it is looked for first.
        if (json.object_items().contains("V"))
            item->setVisible(json["V"].bool_value());
        item->setOriginalPosition({ toFloat(json["P"]["x"].string_value()), toFloat(json["P"]["y"].string_value()) });
        item->setGroupId(json["gid"].int_value());
        for (const auto& cell : json["C"].array_items())
            if (cell["BIM"].is_object())
                item->pushItem(readUnit(cell["BIM"]).get());
        // The kinds come after "V" and the units: a backup bottle is hidden whatever "V" says, and
        // a special shape replaces the full count, which the check below then uses.
        for (const auto& kind : json["OBIM"].array_items())
            readKind(kind, *item);
        require(static_cast<int>(item->getItems().size()) <= item->getFullCount(), "a bottle holds more than it can");
    }

    vestra::RefPtr<ItemModel> readUnit(const Json& json)
    {
        auto unit = vestra::makeRef<ItemModel>();
        const ColorId color = json["CI"].int_value();
        require(color >= 0 && color <= INT8_MAX, "a unit has no colour");
        unit->setId(nextUnitId++);
        unit->setColor(color);
        unit->setVisible(json["V"].bool_value());
        unit->setSize(GameConfigLoader::getInstance().itemSize);
        unit->setUnknown(json["Id"].int_value() == unknownUnit);
        ++unitsOfColor[color];
        return unit;
    }

    void readKind(const Json& json, BoardItemModel& item)
    {
        const auto type = static_cast<BoardItemModelType>(json["Id"].int_value());
        const int shape = json["TypeId"].int_value();
        item.setType(type);
        // Plain bottles and the popping shape start open, the other kinds locked. The serializer
        // applies the same rule to a loaded board, so the two must change together.
        item.setLocked(type != BoardItemModelType::BOTTLE && !(type == BoardItemModelType::COMPLICATED && shape == poppingShape));
        switch (type) {
        case BoardItemModelType::COMPLICATED: readShape(json, shape, item); break;
        case BoardItemModelType::BACKUP_BOTTLE: item.setVisible(false); break;
        case BoardItemModelType::CURTAIN:
            if (json["Obj"]["TA"].int_value() == curtainWithNumber) {
                item.setColor(json["Obj"]["CI"].int_value());
                item.setNumber(json["Obj"]["Num"].int_value());
            }
            break;
        default: break;
        }
    }

    // Special shapes are placed by their middle.
    void readShape(const Json& json, int shape, BoardItemModel& item)
    {
        LevelsConfigLoader::setHasComplicatedBottle(true);
        const auto number = [&json](const char* key) { return static_cast<float>(json[key].number_value()); };
        const vestra::Size plain = GameConfigLoader::getInstance().boardItemSize;
        item.setComplicatedType(shape);
        // Moves the point from a plain bottle's corner to its middle: with a plain size of 100 by
        // 300, (10, 20) becomes (60, 170).
        item.setOriginalPosition(item.getOriginalPosition() + vestra::Vec2 { plain.width / 2, plain.height / 2 });
        item.setSize({ number("width"), number("height") });
        item.setClickSize({ number("width"), number("height") });
        item.setAnchorPoint({ number("ax"), number("ay") });
        item.setComplicatedColorId(json["specialBottleColor"].int_value());
        item.setFullCount(capacityOfShape(shape));
    }

    // Each bag takes the colour of one set out of the pool.
    void makeBags(ColorCounts& sets)
    {
        const auto& table = PackageBagConfigLoader::getInstance();
        for (int i = 0; i < table.getPackageBagCount(); ++i) {
            auto bag = vestra::makeRef<PackageBagModel>();
            const PackageBagType type = table.getPackageBagConfigProperty(i).type;
            bag->setId(firstPackageBagId + i);
            bag->setType(type);
            bag->setIdx(i);
            bag->setLocked(type == PackageBagType::BAG_AD);
            if (type == PackageBagType::BAG_NORMAL) {
                bag->setColor(level == 1 && i == 0 ? firstBagColor : getRandomColorByWeight(sets));
                // Takes the bag's set out of the pool and drops a colour at zero, so that it
                // cannot be drawn again: {3: 1, 5: 2} becomes {5: 2} after a bag of colour 3. A
                // first bag whose colour is not in the pool takes nothing.
                if (auto set = sets.find(bag->getColor()); set != sets.end() && --set->second == 0)
                    sets.erase(set);
            }
            model.addPackageBag(bag);
        }
    }

    GameModel& model;
    const int fullCount;
    const int level;
    // Runs on through all bottles, so no two units of the level share an id.
    int nextUnitId = firstAddedId;
    ColorCounts unitsOfColor;
};

}

bool GameModelFromLevelGenerator::generateGameModel(const std::string& levelText, GameModel& model, int fullCount, int level)
{
    try {
        // The reader adds to the model without clearing it, so the model should come in empty.
        LevelReader(model, fullCount, level).read(levelText);
        return true;
    } catch (const UnplayableLevel& error) {
        tlo_assert(false, error.what());
        model.reset();
        return false;
    }
}

BoardItemModel* createPlainBottle(int fullCount)
{
    const auto& config = GameConfigLoader::getInstance();
    return BoardItemModel::createBoardItem(fullCount, config.boardItemSize, config.boardItemClickSize);
}

ColorCounts countUnitsOfLevel(const std::string& levelText)
{
    const Json root = kivcore::parseJson(levelText);
    ColorCounts counts;
    for (const Json& bottle : root["B"].array_items()) {
        for (const Json& cell : bottle["C"].array_items()) {
            if (cell["BIM"].is_object())
                ++counts[cell["BIM"]["CI"].int_value()];
        }
    }
    return counts;
}

}
