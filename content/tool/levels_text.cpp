/*
 * Turns the line-based text of a level list into a LevelList, writes boards and levels back in the
 * same notation, and makes the JSON of one board for the game. readLevels lets the first word of a
 * line choose its meaning; bottles, "or" and "play" go to the last level, so a "level" line must
 * come before them. The readers and writers of bottles and moves mirror each other and have to
 * change together. Parsing helpers throw std::invalid_argument, to which readLevels adds the file
 * and line.
 */
#include "content/tool/levels_text.h"

#include "platform/base/json.h"

#include <algorithm>
#include <cctype>
#include <sstream>

namespace content {
namespace {

// The index of a sign is the bottle's number from 0: '1' is 0, '9' is 8, 'a' is 9 and 'z' is 34.
// writeBoard indexes it directly, so a move must stay within 0 to 34.
constexpr char placeLetters[] = "123456789abcdefghijklmnopqrstuvwxyz";

constexpr int shapeSize = 440;
constexpr int bottleWidth = 124, bottleHeight = 440;

// Points between the corners of two bottles. The fewer there are, the more air they get; the board scales them to fit.
struct Pitch {
    int column, row;
};

Pitch pitchOf(const Board& board)
{
    constexpr Pitch byWidth[] = { { 210, 540 }, { 190, 540 }, { 170, 560 }, { 156, 590 }, { 146, 620 } };
    constexpr size_t narrowest = 3;
    constexpr int rowOfTallLevels = 500;
    size_t longest = 0;
    for (const auto& group : board.groups)
        longest = std::max(longest, group.size());
    // In columns the number of groups is the width and the longest group the height; in rows it is
    // the other way round.
    const size_t wide = board.inColumns ? board.groups.size() : longest, high = board.inColumns ? longest : board.groups.size();
    // Five bottles across give index 5 - 3 = 2, so 170 by 560. Taking the maximum before
    // subtracting keeps the unsigned value from wrapping below zero; seven and more share the last
    // entry.
    const Pitch pitch = byWidth[std::min(std::max(wide, narrowest) - narrowest, std::size(byWidth) - 1)];
    return { pitch.column, high > 2 ? rowOfTallLevels : pitch.row };
}

// The game centres each row by itself. Columns it leaves as they are, so they are centred here.
std::pair<int, int> cornerOf(const Board& board, int group, int index)
{
    const Pitch pitch = pitchOf(board);
    if (board.inColumns) {
        constexpr int tallest = 4; // Keeps all places above zero.
        const int count = static_cast<int>(board.groups[group].size());
        // Index 0 is the highest. With a row pitch of 500, a column of four stands at 1500, 1000,
        // 500 and 0, and one of two at 1000 and 500: both have their middle at 750.
        return { group * pitch.column, (tallest + count - 2 - 2 * index) * pitch.row / 2 };
    }
    // y grows upwards, so the first row gets the largest one: three rows at a pitch of 500 stand
    // at 1000, 500 and 0.
    const int x = index * pitch.column, y = (static_cast<int>(board.groups.size()) - 1 - group) * pitch.row;
    // The shift is (440 - 124) / 2 = 158 in x and 0 in y.
    if (board.groups[group][index].kind == Bottle::Shape) // The game places its middle where that of a plain bottle would be.
        return { x + (shapeSize - bottleWidth) / 2, y + (shapeSize - bottleHeight) / 2 };
    return { x, y };
}

// A letter is its number in the colour table.
int colorOf(char letter) { return std::tolower(letter) - 'a' + 1; }

// "abca", "-", "+", "$", "[abca]3", "[abca]b", "[abca]b2", "(ab)", "{abca}", "<a>", "<a>2"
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

    // The first closing sign is paired with the first sign of the word, whatever they are, so
    // "[ab)" gives "[)", matches no kind and ends at the last throw.
    const size_t end = word.find_first_of("])}>");
    if (end == std::string::npos)
        throw std::invalid_argument("no bottle: " + word);
    const std::string inside = word.substr(1, end - 1), after = word.substr(end + 1);
    const std::string brackets { word[0], word[end] };
    const auto numberOrOne = [](const std::string& digits) { return digits.empty() ? 1 : std::stoi(digits); };
    // A digit after the bracket means a count without a colour: "[abca]3" gives number 3 and
    // colour 0, "[abca]b2" colour 'b' and number 2, "[abca]b" number 1. A bare "[abca]" says
    // nothing about its opening and is refused.
    if (brackets == "[]" && !after.empty())
        return std::isdigit(static_cast<unsigned char>(after[0]))
            ? Bottle { Bottle::Curtain, inside, std::stoi(after) }
            : Bottle { Bottle::Curtain, inside, numberOrOne(after.substr(1)), after[0] };
    if (brackets == "()")
        return { Bottle::Clay, inside };
    if (brackets == "{}")
        return { Bottle::Plaster, inside };
    if (brackets == "<>" && inside.size() == 1)
        return { Bottle::Shape, "", numberOrOne(after), inside[0] };
    throw std::invalid_argument("no bottle: " + word);
}

std::string writeBottle(const Bottle& bottle)
{
    // A 1 is left out where readBottle adds it again. A curtain without a colour keeps its number
    // even then, as "[abca]" alone can't be read.
    const std::string number = std::to_string(bottle.number), unlessOne = bottle.number == 1 ? "" : number;
    switch (bottle.kind) {
    // An empty bottle needs a sign of its own, since words are split at spaces and an empty one
    // would vanish.
    case Bottle::Plain: return bottle.units.empty() ? "-" : bottle.units;
    case Bottle::Curtain: return '[' + bottle.units + ']' + (bottle.color ? bottle.color + unlessOne : number);
    case Bottle::Clay: return '(' + bottle.units + ')';
    case Bottle::Plaster: return '{' + bottle.units + '}';
    case Bottle::Shape: return std::string { '<', bottle.color, '>' } + unlessOne;
    case Bottle::Booster: return "+";
    case Bottle::Video: return "$";
    }
    return {};
}

Move readMove(const std::string& word)
{
    const std::string places = placeLetters;
    if (word.size() != 2 || places.find(word[0]) == std::string::npos || places.find(word[1]) == std::string::npos)
        throw std::invalid_argument("no move: " + word);
    return { static_cast<int>(places.find(word[0])), static_cast<int>(places.find(word[1])) };
}

// A word of a head with its number, which begins at 0.
int readAfter(const std::string& name, int largest, std::istream& words)
{
    std::string word;
    int number = 0;
    // A missing word, a missing number and one out of range all end in the same message. The
    // stream is left behind the number, so that the next part of the head can be read from it.
    if (!(words >> word >> number) || word != name || number < 0 || number > largest)
        throw std::invalid_argument("no \"" + name + "\" with a number from 0 to " + std::to_string(largest));
    return number;
}

// What follows "level 7 hard 0" or "or".
Board readBoardHead(std::istream& words, size_t line)
{
    Board board { .line = line, .wins = readAfter("wins", 100, words) };
    // The step after the body sets inColumns, so it is reached only once the word has proved to be
    // "columns".
    for (std::string word; words >> word; board.inColumns = true) {
        if (word != "columns")
            throw std::invalid_argument("unknown word: " + word);
    }
    return board;
}

json11::Json kindOf(const Bottle& bottle, bool bags)
{
    using json11::Json;
    switch (bottle.kind) {
    case Bottle::Plain: break;
    // With bags a booster gets the same Id 0 as a plain bottle; levelFile still marks it by "V".
    case Bottle::Booster:
        if (bags)
            break;
        return Json::object { { "Id", 101 } };
    case Bottle::Video: return Json::object { { "Id", 100 } };
    case Bottle::Clay: return Json::object { { "Id", 6 } };
    case Bottle::Plaster: return Json::object { { "Id", 7 } };
    case Bottle::Curtain:
        // CI is -1 for a curtain that opens by count alone. "[abca]b2" gives CI 2 and, with bags,
        // Num 2; without bags Num is 0.
        return Json::object { { "Id", 4 },
            { "Obj",
                Json::object {
                    { "TA", 4 }, { "CI", bottle.color ? colorOf(bottle.color) : -1 }, { "Num", bags ? bottle.number : 0 } } } };
    case Bottle::Shape:
        return Json::object { { "Id", 11 }, { "TypeId", bottle.number }, { "width", shapeSize }, { "height", shapeSize },
            { "ax", 0.5 }, { "ay", 0.5 }, { "specialBottleColor", colorOf(bottle.color) } };
    }
    return Json::object { { "Id", 0 } };
}

json11::Json unitsOf(const Bottle& bottle)
{
    json11::Json::array cells;
    for (char unit : bottle.units) {
        // "aB" becomes CI 1 with Id 1, then CI 2 with Id 2: colorOf ignores the case, so only Id
        // tells that a unit is hidden.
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
        // Counted before blank lines and remarks are skipped, so that Board::line and the messages
        // match the file.
        ++number;
        std::istringstream words(line.substr(0, line.find('#')));
        std::string word;
        if (!(words >> word))
            continue;
        try {
            if (word == "mode") {
                // If no word follows, `word` names neither mode and is refused below.
                words >> word;
                list.bags = word == "bags";
                if (!list.bags && word != "plain")
                    throw std::invalid_argument("the mode is \"bags\" or \"plain\"");
            } else if (word == "folders") {
                while (words >> word)
                    list.folders.push_back(word);
            } else if (word == "then") {
                words >> list.continuedBy;
            } else if (word == "tutorials") {
                if (!(words >> list.tutorials))
                    throw std::invalid_argument("\"tutorials\" needs a number");
            } else if (word == "repeat") {
                if (!(words >> list.repeatFrom >> list.repeatTo >> list.length))
                    throw std::invalid_argument("\"repeat\" needs three numbers");
            } else if (word == "level") {
                int written = 0;
                words >> written;
                // The first level must be 1. A number that can't be read leaves 0, which never
                // fits.
                if (written != static_cast<int>(list.levels.size()) + 1)
                    throw std::invalid_argument("levels are numbered in their order");
                Level level { .hard = readAfter("hard", 2, words) };
                level.seeds.push_back(readBoardHead(words, number));
                list.levels.push_back(level);
            } else if (list.levels.empty()) {
                // Stands before the branches that call levels.back(), which is undefined for an
                // empty list.
                throw std::invalid_argument("no level has begun");
            } else if (word == "or") {
                list.levels.back().seeds.push_back(readBoardHead(words, number));
            } else if (word == "play") {
                while (words >> word)
                    list.levels.back().seeds.back().solution.push_back(readMove(word));
            } else {
                // The first bottle is already in `word`, hence the loop that tests at its end. A
                // new keyword needs a branch above this one, or its letters would be read as a
                // plain bottle.
                std::vector<Bottle> group;
                do
                    group.push_back(readBottle(word));
                while (words >> word);
                list.levels.back().seeds.back().groups.push_back(group);
            }
        } catch (const std::logic_error& error) {
            // std::logic_error also covers the std::out_of_range that std::stoi throws for a
            // number too large for an int.
            throw ContentError(file, number, error.what());
        }
    }
    return list;
}

std::string writeBoard(const Board& board)
{
    std::string text = "wins " + std::to_string(board.wins) + (board.inColumns ? " columns" : "");
    for (const auto& group : board.groups) {
        text += '\n';
        for (const auto& bottle : group)
            text += (&bottle == &group.front() ? "" : " ") + writeBottle(bottle);
    }
    // Written even without moves; readLevels takes a bare "play" as an empty solution.
    text += "\nplay";
    for (auto [from, to] : board.solution)
        text.append({ ' ', placeLetters[from], placeLetters[to] });
    text += '\n';
    return text;
}

std::string writeLevel(const Level& level, int number)
{
    // The line stays open, because writeBoard goes on with "wins": "level 7 hard 0 wins 45".
    std::string text = "level " + std::to_string(number) + " hard " + std::to_string(level.hard) + " ";
    for (const Board& board : level.seeds)
        text += (&board == &level.seeds.front() ? "" : "or ") + writeBoard(board);
    return text;
}

std::string levelFile(const Board& board, bool bags)
{
    using json11::Json;
    Json::array bottles;
    for (size_t group = 0; group < board.groups.size(); ++group)
        for (size_t index = 0; index < board.groups[group].size(); ++index) {
            const Bottle& bottle = board.groups[group][index];
            const auto [x, y] = cornerOf(board, static_cast<int>(group), static_cast<int>(index));
            // Id counts on across the groups, in the same order as the numbers in Move.
            Json::object item { { "Id", static_cast<int>(bottles.size()) }, { "gid", static_cast<int>(group) },
                { "C", unitsOf(bottle) }, { "P", Json::object { { "x", std::to_string(x) }, { "y", std::to_string(y) } } },
                { "OBIM", Json::array { kindOf(bottle, bags) } } };
            if (bottle.kind == Bottle::Booster)
                item["V"] = false;
            bottles.push_back(item);
        }
    Json::array moves;
    // Moves count from 1 here, although Id counts from 0: the written move "12" is held as 0 and 1
    // and comes out as [1, 2].
    for (auto [from, to] : board.solution)
        moves.push_back(Json::array { from + 1, to + 1 });
    return Json(Json::object { { "B", bottles }, { "solution", moves } }).dumpCompact();
}

}
