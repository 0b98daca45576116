// dig/NAME.txt becomes the level file NAME.bin. content/dig/README.md tells the form.
#include "content/tool/builders.h"

#include "platform/base/json.h"
#include "src/activity_lib/dig/dig_levels.pb.h"
#include "src/activity_lib/dig/level_format.h"

#include <map>
#include <sstream>

namespace content {
namespace {

using actlib::DigItemType;

// The values go into the level file as the z-order of the objects: 0 for the floor, 1 for gems, 2
// for bricks. Gems must stay between the other two, and a changed order changes what every level
// file says.
enum DigLayer { floorLayer, gemLayer, brickLayer };

// What readDigSource returns has been checked: no list but the gems is empty, all rows are equally
// long, and each sign in them is '.' or a letter in gems. compileDigLevel divides by the list
// sizes and reads rows[0] relying on that.
struct DigSource {
    std::string table;
    std::vector<int> floors, bricks; // Their tiled ids, which alternate over the board.
    std::map<char, int> gems;
    std::vector<std::string> rows;
};

DigSource readDigSource(const Path& file)
{
    DigSource source;
    std::istringstream text(readFile(file));
    size_t number = 0;
    // Blank lines and comments are counted too, so that an error names the line as an editor shows
    // it.
    for (std::string line; std::getline(text, line);) {
        number++;
        std::istringstream words(line);
        std::string first;
        if (!(words >> first) || first[0] == '#')
            continue;
        if (first == "table") {
            words >> source.table;
        } else if (first == "floor" || first == "bricks") {
            for (int id = 0; words >> id;)
                (first == "floor" ? source.floors : source.bricks).push_back(id);
        } else if (char letter = 0; first == "gem") {
            // The letter's range is checked before gems[letter] makes an entry, so the map has no
            // keys but A to Z. Rows therefore can't be mistaken for the keywords, which are in
            // small letters.
            if (!(words >> letter) || letter < 'A' || letter > 'Z' || !(words >> source.gems[letter]))
                throw ContentError(file, number, "write: gem LETTER TILED-ID");
        } else {
            if (!source.rows.empty() && first.size() != source.rows[0].size())
                throw ContentError(file, number, "this row is not as long as the first");
            // A row is checked as soon as it is read, so the gem lines must stand above the map.
            for (const char sign : first) {
                if (sign != '.' && !source.gems.contains(sign))
                    throw ContentError(file, number, std::string("no gem has the letter ") + sign);
            }
            source.rows.push_back(first);
        }
    }
    if (source.table.empty() || source.floors.empty() || source.bricks.empty() || source.rows.empty())
        throw ContentError(file, 0, "a level needs a table, a floor, bricks and a map");
    return source;
}

// The level owns the new object. The caller still has to add the cells that it covers.
ProtoDigLevels::Object& addDigObject(ProtoDigLevels::Level& level, int tiledId, DigItemType type, DigLayer layer)
{
    ProtoDigLevels::Object& object = *level.add_objects();
    object.set_tiledid(tiledId);
    object.set_type(static_cast<int>(type));
    object.set_layerzorder(layer);
    return object;
}

std::string compileDigLevel(const Path& file)
{
    const DigSource source = readDigSource(file);
    ProtoDigLevels::Level level;
    level.set_width(static_cast<int>(source.rows[0].size()));
    level.set_height(static_cast<int>(source.rows.size()));
    level.set_cfg(source.table);

    // One object for each gem, however many cells it has. The pointers stay good while the loop
    // below adds more objects, since a repeated message field doesn't move its elements.
    std::map<char, ProtoDigLevels::Object*> gems;
    for (const auto& [letter, tiledId] : source.gems) {
        gems[letter] = &addDigObject(level, tiledId, DigItemType::buried, gemLayer);
        // A gives "1", C gives "3".
        gems[letter]->set_customdata(std::to_string(letter - 'A' + 1));
    }
    for (int row = 0; row < level.height(); row++) {
        for (int column = 0; column < level.width(); column++) {
            const int grid = actlib::DigGrids::gridToIndex({ column, row });
            // A fixed formula instead of chance, so that the same source gives the same level each
            // time. Column 2, row 3: 4 + 9 + 6 + 4 = 23, which with three bricks takes the one at
            // index 2.
            const size_t scattered = column * column + 3 * row + column * row + row * row / 2;
            addDigObject(level, source.floors[(column + row) % source.floors.size()], DigItemType::plain, floorLayer)
                .add_grids(grid);
            addDigObject(level, source.bricks[scattered % source.bricks.size()], DigItemType::brick, brickLayer).add_grids(grid);
            if (const char letter = source.rows[row][column]; letter != '.')
                gems[letter]->add_grids(grid);
        }
    }
    // A gem that is declared but not on the map would be an object without cells.
    for (const auto& [letter, gem] : gems) {
        if (gem->grids().empty())
            throw ContentError(file, 0, std::string("the map lacks the gem ") + letter);
    }
    return level.SerializeAsString();
}

}

std::vector<Job> digLevels(const Content& content)
{
    // The settings hold the key for scrambling, so they are a source of each job: a change there
    // makes all dig levels anew.
    const Path settings = content.folder / "tables/hunts" / actlib::digSettingsFile;
    std::vector<Job> jobs;
    for (const Path& file : content.files("dig", ".txt")) {
        const std::string name = file.stem().string() + ".bin";
        const auto write = [=](Package& package) {
            std::string error;
            const std::string key = json11::Json::parse(readFile(settings), error)["levelKey"].string_value();
            package.write(name, actlib::scrambled(compileDigLevel(file), key));
        };
        jobs.push_back({ "dig level " + name, { file, settings }, write });
    }
    return jobs;
}

}
