/*
 * Keeps a first-in, first-out queue of unopened packs as one stored string of count and grade
 * pairs. waitingPacks parses that string for whichever method asks, and storePacks writes a
 * changed list back whole, so nothing is cached between calls. A caller looks at the front with
 * nextPack, then takes one pack off it with removePack.
 */
#include "src/activity_lib/cards/model/draw_card_helper.h"

#include "platform/base/log.h"
#include "src/activity_lib/framework/saving/stored.h"
#include "src/kiv_core/text.h"

#include <sstream>

namespace actlib {

namespace {

const Stored<std::string> storedPacks { "stash_draw_card_queue" }; // "2,0;1,3"

struct StashEntry {
    int count = 0, grade = 0;
};

void storePacks(const std::vector<StashEntry>& entries)
{
    std::string text;
    for (const auto& [count, grade] : entries) {
        // Entries with no packs left are skipped here, which is how removePack gets rid of one:
        // "1,3;2,0" becomes "2,0".
        if (count > 0)
            text += (text.empty() ? "" : ";") + std::to_string(count) + ',' + std::to_string(grade);
    }
    storedPacks.set(text);
}

std::vector<StashEntry> waitingPacks()
{
    std::vector<StashEntry> entries;
    bool isDamaged = false;
    for (const std::string& text : kivcore::split(storedPacks.get(), ";")) {
        StashEntry entry;
        char comma = 0;
        const bool parses = std::istringstream(text) >> entry.count >> comma >> entry.grade && comma == ',';
        // The grade is checked here because nextPack casts it to the enum without a test.
        if (parses && entry.count > 0 && entry.grade >= 0 && entry.grade < MergeCardPackage::gradeCount)
            entries.push_back(entry);
        else
            isDamaged |= !text.empty();
    }
    if (isDamaged) {
        // The log must come before storePacks, which overwrites the damaged text that it quotes.
        os::log(os::LogError, "cards", "Unreadable packs are dropped from " + storedPacks.get());
        storePacks(entries);
    }
    return entries;
}

}

void DrawCardHelper::stashCard(int count, MergeCardPackage::PackageType grade)
{
    std::vector<StashEntry> entries = waitingPacks();
    entries.push_back({ count, grade });
    storePacks(entries);
}

int DrawCardHelper::getStashCardCounts() { return static_cast<int>(waitingPacks().size()); }

std::optional<MergeCardPackage::PackageType> DrawCardHelper::nextPack()
{
    const std::vector<StashEntry> entries = waitingPacks();
    if (entries.empty())
        return {};
    return static_cast<MergeCardPackage::PackageType>(entries.front().grade);
}

void DrawCardHelper::removePack()
{
    std::vector<StashEntry> entries = waitingPacks();
    if (!entries.empty())
        --entries.front().count;
    storePacks(entries);
}

}
