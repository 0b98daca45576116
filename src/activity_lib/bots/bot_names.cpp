/*
 * Hands out display names for bots from a fixed table. The pool copies the table into a vector,
 * and a request moves the entries it draws to the back and appends each, with a random ending, to
 * the caller's list. Nothing is removed, so a later request draws from the whole table again.
 */
#include "platform/base/singleton.h"
#include "src/activity_lib/bots/bots.h"
#include "src/kiv_core/picks.h"

namespace actlib {

namespace {

// Some names occur more than once, such as "Fiber", so two different entries can still give equal
// names.
constexpr const char* botNames[] { "Ranger", "Corius", "Proto", "Cyb", "Ejef", "Abap", "Qwerty", "Micro", "Spencer", "Socket",
    "Opip", "Ipan", "Corion", "Gigabit", "Sterling", "Clank", "Izif", "Eckroid", "Gear", "Ratchet", "Tera", "Spudnik", "Itiv",
    "Acoid", "Hammer", "Fiber", "Rob Oto", "Brainstorm", "Oveator", "Onq", "Auto", "Cylinder", "Norbit", "Andromeda", "Uriroid",
    "Anux", "Tink", "Fiber", "Rust", "Brainstorm", "Afi", "Ijz", "Ranger", "Qwerty", "Sona", "Rob Bitt", "Ovv", "Axutron",
    "Rob Oto", "Kitt", "Rubber", "Anne Droid", "Okf", "Epir", "Buttons", "Sparky", "Bult", "Cabe", "Unoyator", "Orexoid", "Beta",
    "Scythe", "Plier", "Terra", "Adx", "Ecoid", "Prime", "Sark", "Cyd", "Tracker", "Aqemator", "Ofa", "Otis", "Spud", "Mecha",
    "Knave", "Esu", "Izbator", "Dustie", "Gage", "Max", "Tin", "Asd", "Uloid", "Corius", "Mecha", "Data", "Scrappy", "Ucastron",
    "Ojator", "Norbit", "Led", "Bolt", "Bit", "Oti", "Apagoid", "Grezzer", "Mig", "Spirit", "Spencer", "Ocgator", "Isx", "Twobit",
    "Test", "Mace", "Cyl", "Axen", "Umilator", "Drillbit", "Dotty", "DeviTobor", "Rubber", "Skip", "Ohaloid", "Atrator", "Dotty",
    "Ahum", "Awt", "Cabe", "Scyther", "Wire", "Dot", "Umozator", "Ijooid", "Bracer", "Bult", "Mach", "Otis", "Asu", "Egv",
    "Drillbit", "Cylinder", "Cabe", "Beta", "Aq", "Ezx", "Andromeda", "Plex", "Andy Roid", "Tobor", "Eytron", "Obuf", "Cyborg",
    "Spudnik", "Plier", "Micro", "Plex", "Umo", "Obadator", "Cybel", "Silver", "Cyl", "Gigabit", "Exox", "Onmroid" };

// Seven names of ten are plain; the others end in a digit, half of them with a zero before it.
std::string drawNameEnding()
{
    if (kivutils::randomInt(0, 99) >= 30)
        return {};
    const std::string zero = kivutils::randomInt(0, 99) >= 50 ? "" : "0";
    return zero + std::to_string(kivutils::randomInt(0, 9));
}

}

BotNamePool* BotNamePool::getInstance() { return os::singleton<BotNamePool>(); }

BotNamePool::BotNamePool() : names(std::begin(botNames), std::end(botNames)) { }

void BotNamePool::getBotName(int count, std::vector<std::string>& out)
{
    // All or nothing: with too high a count the caller's list stays as it was, which is why
    // createBots() limits the count first.
    if (count > size())
        return;
    // The drawn entry is swapped behind the range that is still open, so one call cannot draw it
    // twice. With five entries the first draw covers the indices 0 to 4, the second 0 to 3.
    for (int last = size() - 1; count > 0; count--, last--) {
        std::swap(names[kivutils::randomInt(0, last)], names[last]);
        out.push_back(names[last] + drawNameEnding());
    }
}

}
