#include "content/tool/levels_text.h"

#include "platform/base/json.h"

#include <algorithm>
#include <cctype>
#include <sstream>

namespace content {
namespace {

constexpr char PLACES[] = "123456789abcdefghijklmnopqrstuvwxyz";

constexpr int HEART = 440;
constexpr int BOTTLE_WIDTH = 124, BOTTLE_HEIGHT = 440;
constexpr int HEART_SHAPE = 1; // in the table of special shapes

// Points between the corners of two bottles. The fewer there are, the more air they get; the board scales them to fit.
struct Pitch {
    int column, row;
};

Pitch pitchOf(const Level& level)
{
    constexpr Pitch byLongestRow[] = { { 210, 540 }, { 190, 540 }, { 170, 560 }, { 156, 590 }, { 146, 620 } };
    constexpr size_t shortest = 3;
    constexpr int rowOfTallLevels = 500;
    size_t longest = shortest;
    for (const auto& row : level.rows)
        longest = std::max(longest, row.size());
    const Pitch pitch = byLongestRow[std::min(longest - shortest, std::size(byLongestRow) - 1)];
    return { pitch.column, level.rows.size() > 2 ? rowOfTallLevels : pitch.row };
}

// A letter is its number in the colour table.
int colorOf(char letter) { return std::tolower(letter) - 'a' + 1; }

// "abca", "-", "+", "$", "[abca]3", "[abca]b", "(ab)", "{abca}", "<a>"
Bottle readBottle(const std::string& word)
{
    if (word == "-")
        return {};
    if (word == "+")
        return { Bottle::Booster };
    if (word == "$")
        return { Bottle::Video };
    if (std::ranges::all_of(word, [](unsigned char sign) { return std::isalpha(sign); }))
        return { Bottle::Plain, word };

    const size_t end = word.find_first_of("])}>");
    if (end == std::string::npos)
        throw std::invalid_argument("no bottle: " + word);
    const std::string inside = word.substr(1, end - 1), after = word.substr(end + 1);
    const std::string brackets { word[0], word[end] };
    if (brackets == "[]" && !after.empty())
        return std::isdigit(static_cast<unsigned char>(after[0])) ? Bottle { Bottle::Curtain, inside, std::stoi(after) }
                                                                  : Bottle { Bottle::Curtain, inside, 0, after[0] };
    if (brackets == "()")
        return { Bottle::Clay, inside };
    if (brackets == "{}")
        return { Bottle::Plaster, inside };
    if (brackets == "<>" && inside.size() == 1)
        return { Bottle::Heart, "", 0, inside[0] };
    throw std::invalid_argument("no bottle: " + word);
}

std::string writeBottle(const Bottle& bottle)
{
    switch (bottle.kind) {
    case Bottle::Plain: return bottle.units.empty() ? "-" : bottle.units;
    case Bottle::Curtain:
        return '[' + bottle.units + ']' + (bottle.color ? std::string(1, bottle.color) : std::to_string(bottle.number));
    case Bottle::Clay: return '(' + bottle.units + ')';
    case Bottle::Plaster: return '{' + bottle.units + '}';
    case Bottle::Heart: return std::string { '<', bottle.color, '>' };
    case Bottle::Booster: return "+";
    case Bottle::Video: return "$";
    }
    return {};
}

Move readMove(const std::string& word)
{
    const std::string places = PLACES;
    if (word.size() != 2 || places.find(word[0]) == std::string::npos || places.find(word[1]) == std::string::npos)
        throw std::invalid_argument("no move: " + word);
    return { static_cast<int>(places.find(word[0])), static_cast<int>(places.find(word[1])) };
}

json11::Json kindOf(const Bottle& bottle, bool bags)
{
    using json11::Json;
    switch (bottle.kind) {
    case Bottle::Plain: break;
    case Bottle::Booster:
        if (bags)
            break;
        return Json::object { { "Id", 101 } };
    case Bottle::Video: return Json::object { { "Id", 100 } };
    case Bottle::Clay: return Json::object { { "Id", 6 } };
    case Bottle::Plaster: return Json::object { { "Id", 7 } };
    case Bottle::Curtain:
        return Json::object { { "Id", 4 },
            { "Obj",
                Json::object { { "TA", 4 }, { "CI", bottle.color ? colorOf(bottle.color) : -1 }, { "Num", bottle.number } } } };
    case Bottle::Heart:
        return Json::object { { "Id", 11 }, { "TypeId", HEART_SHAPE }, { "width", HEART }, { "height", HEART }, { "ax", 0.5 },
            { "ay", 0.5 }, { "specialBottleColor", colorOf(bottle.color) } };
    }
    return Json::object { { "Id", 0 } };
}

json11::Json unitsOf(const Bottle& bottle)
{
    json11::Json::array cells;
    for (char unit : bottle.units) {
        const bool hidden = std::isupper(static_cast<unsigned char>(unit));
        cells.push_back(json11::Json::object {
            { "BIM", json11::Json::object { { "CI", colorOf(unit) }, { "Id", hidden ? 2 : 1 }, { "V", true } } } });
    }
    return cells;
}

}

LevelList readLevels(const Path& file)
{
    LevelList list;
    std::istringstream lines(readFile(file));
    size_t number = 0;
    for (std::string line; std::getline(lines, line);) {
        ++number;
        std::istringstream words(line.substr(0, line.find('#')));
        std::string word;
        if (!(words >> word))
            continue;
        try {
            if (word == "mode") {
                words >> word;
                list.bags = word == "bags";
            } else if (word == "folders") {
                while (words >> word)
                    list.folders.push_back(word);
            } else if (word == "then") {
                words >> list.continuedBy;
            } else if (word == "tutorials") {
                words >> list.tutorials;
            } else if (word == "repeat") {
                words >> list.repeatFrom >> list.repeatTo >> list.length;
            } else if (word == "level") {
                int written = 0;
                Level level;
                words >> written >> word >> level.hard >> word >> level.wins;
                list.levels.push_back(level);
                if (written != static_cast<int>(list.levels.size()))
                    throw std::invalid_argument("levels are numbered in their order");
            } else if (list.levels.empty()) {
                throw std::invalid_argument("no level has begun");
            } else if (word == "play") {
                while (words >> word)
                    list.levels.back().solution.push_back(readMove(word));
            } else {
                std::vector<Bottle> row;
                do
                    row.push_back(readBottle(word));
                while (words >> word);
                list.levels.back().rows.push_back(row);
            }
        } catch (const std::logic_error& error) {
            throw ContentError(file, number, error.what());
        }
    }
    return list;
}

std::string writeLevel(const Level& level, int number)
{
    std::string text
        = "level " + std::to_string(number) + " hard " + std::to_string(level.hard) + " wins " + std::to_string(level.wins);
    for (const auto& row : level.rows) {
        text += '\n';
        for (const auto& bottle : row)
            text += (&bottle == &row.front() ? "" : " ") + writeBottle(bottle);
    }
    text += "\nplay";
    for (auto [from, to] : level.solution)
        text.append({ ' ', PLACES[from], PLACES[to] });
    text += '\n';
    return text;
}

std::string levelFile(const Level& level, bool bags)
{
    using json11::Json;
    const Pitch pitch = pitchOf(level);
    Json::array bottles;
    for (size_t row = 0; row < level.rows.size(); ++row)
        for (size_t column = 0; column < level.rows[row].size(); ++column) {
            const Bottle& bottle = level.rows[row][column];
            int x = static_cast<int>(column) * pitch.column, y = static_cast<int>(level.rows.size() - 1 - row) * pitch.row;
            if (bottle.kind == Bottle::Heart) { // the game places its middle where that of a plain bottle would be
                x += (HEART - BOTTLE_WIDTH) / 2;
                y += (HEART - BOTTLE_HEIGHT) / 2;
            }
            Json::object item { { "Id", static_cast<int>(bottles.size()) }, { "gid", static_cast<int>(row) },
                { "C", unitsOf(bottle) }, { "P", Json::object { { "x", std::to_string(x) }, { "y", std::to_string(y) } } },
                { "OBIM", Json::array { kindOf(bottle, bags) } } };
            if (bottle.kind == Bottle::Booster)
                item["V"] = false;
            bottles.push_back(item);
        }
    Json::array moves;
    for (auto [from, to] : level.solution)
        moves.push_back(Json::array { from + 1, to + 1 });
    return Json(Json::object { { "B", bottles }, { "solution", moves } }).dumpCompact();
}

}
