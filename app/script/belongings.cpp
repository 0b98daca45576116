/*
 * Lets a script check what the player owns, with amounts read from the game through one table of
 * names and functions. A count stores all amounts as a base, and a check compares the present
 * amount with a fixed number or with that base. A text must have passed isCheck before it is given
 * to check.
 */
#include "app/script/belongings.h"

#include "app/script/scripted_player.h"
#include "src/marbo_proj/features/features.h"
#include "src/marbo_proj/services/data_center.h"

#include <algorithm>
#include <regex>

namespace {

using z5::feature;
using Asset = z5::z5GameAssetType;

struct Countable {
    const char* name;
    int (*amount)();
};

// The names are the words a script uses. "unlimited" is in whole minutes, so 119 seconds count as
// 1.
constexpr Countable countables[] = {
    { "level", [] { return feature<z5::IGamePlayFeature>().getMaxLevelID(); } },
    { "coins", [] { return z5::z5DataCenter::getInstance()->getCoin(); } },
    { "lives", [] { return feature<z5::ILifeFeature>().getLifeCount(); } },
    { "unlimited", [] { return feature<z5::ILifeFeature>().getLifeSeconds() / 60; } },
    { "undos", [] { return feature<z5::IGamePlayFeature>().getPropCount(Asset::hammer); } },
    { "swaps", [] { return feature<z5::IGamePlayFeature>().getPropCount(Asset::magicWand); } },
    { "bottles", [] { return feature<z5::IGamePlayFeature>().getPropCount(Asset::timeFreeze); } },
};

const Countable* countableIn(const std::string& check)
{
    const auto* found = std::ranges::find(countables, check.substr(0, check.find(' ')), &Countable::name);
    return found != std::end(countables) ? found : nullptr;
}

// With 5 before, "+3" wants 8, "-2" wants 3 and "7" wants exactly 7.
bool isAsWanted(int amount, int before, const std::string& wanted)
{
    if (wanted == "more" || wanted == "less")
        return wanted == "more" ? amount > before : amount < before;
    const bool isChange = wanted[0] == '+' || wanted[0] == '-';
    return amount == std::stoi(wanted) + (isChange ? before : 0);
}

}

bool Belongings::isCheck(const std::string& text)
{
    // Nine digits at most keep std::stoi within the range of an int.
    return countableIn(text) && std::regex_match(text, std::regex(R"(\w+ (more|less|[+-]?\d{1,9}))"));
}

void Belongings::count()
{
    for (const auto& [name, amount] : countables)
        counted[name] = amount();
}

void Belongings::check(ScriptedPlayer& player, const std::string& text) const
{
    // Dereferenced without a test, as isCheck has found the name.
    const Countable& what = *countableIn(text);
    const std::string wanted = text.substr(text.find(' ') + 1);
    // Before the first count only a plain number can be checked; "more", "less" and signed numbers
    // need a base.
    if (counted.empty() && !std::isdigit(static_cast<unsigned char>(wanted[0])))
        throw StepFailure("nothing was counted since the launch");
    const int before = counted.empty() ? 0 : counted.at(what.name);
    // The condition reads the amount anew each time it is asked.
    if (!player.comesTrue([&] { return isAsWanted(what.amount(), before, wanted); }))
        throw StepFailure("it is " + std::to_string(what.amount()) + (counted.empty() ? "" : " after " + std::to_string(before)));
}

std::string Belongings::describe()
{
    std::string text;
    for (const auto& [name, amount] : countables)
        text += (text.empty() ? "" : ", ") + std::string(name) + " " + std::to_string(amount());
    return text;
}
