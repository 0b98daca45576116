#include "src/activity_lib/cauldron/potion_puzzle.h"

#include "platform/base/random.h"
#include "platform/store/batch.h"
#include "src/kiv_core/log.h"

#include <algorithm>
#include <numeric>
#include <set>

namespace actlib {

namespace {
constexpr int guidedSlots = 3, guideTokens = 5;
}

void PotionPuzzle::open()
{
    if (isTrackFinished())
        return;
    history = saved.getOperateData();
    order = saved.getCorrectSort();
    pool = saved.getContainColor();
    std::ranges::sort(pool);
    if (isSound())
        return;
    if (!history.empty() || !order.empty())
        kivcore::log(kivcore::LogLevel::Warn, "Activity", "[{}] The saved shelves of the cauldron's step {} are damaged", step());
    generateCorrectSort();
}

int PotionPuzzle::slots() const { return std::clamp(conf.getStepBottleCnt(step()), 1, potionColours); }

bool PotionPuzzle::isGuided() const { return saved.getIsNewUser() && !isTrackFinished() && slots() == guidedSlots; }

void PotionPuzzle::grantGuideTokens()
{
    if (isGuided())
        saved.someResourcesGot(std::max(0, guideTokens - tokens()));
}

bool PotionPuzzle::isOnShelf(int colour) const { return !history.empty() && std::ranges::count(history.back(), colour) > 0; }

bool PotionPuzzle::wasFoundBefore(int slot) const { return history.size() > 1 && history.end()[-2][slot] == order[slot]; }

int PotionPuzzle::place(int colour)
{
    if (tokens() < 1 || isOnShelf(colour) || !std::ranges::binary_search(pool, colour))
        return -1;
    const kv::Batch together;
    Potions& shelf = history.back();
    const auto slot = std::ranges::find(shelf, noPotion);
    *slot = colour;
    if (isGuided() && history.size() == 1 && isFull())
        order = { shelf[0], shelf[2], shelf[1] };
    saved.someResourcesGot(-1);
    saveUserData();
    return static_cast<int>(slot - shelf.begin());
}

void PotionPuzzle::takeBack(int slot)
{
    if (history.back()[slot] == noPotion || wasFoundBefore(slot))
        return;
    const kv::Batch together;
    history.back()[slot] = noPotion;
    saved.someResourcesGot(1);
    saveUserData();
}

bool PotionPuzzle::isFull() const { return !history.empty() && !isOnShelf(noPotion); }

bool PotionPuzzle::isRepeat() const { return isFull() && std::ranges::count(history, history.back()) > 1; }

void PotionPuzzle::discardRepeat()
{
    history.back() = rightPartOf(history.end()[-2]);
    saveUserData();
}

void PotionPuzzle::beginNextAttempt()
{
    history.push_back(rightPartOf(history.back()));
    pool = missingFrom(history.back());
    saveUserData();
}

void PotionPuzzle::finishStep()
{
    const kv::Batch together;
    history.clear();
    order.clear();
    pool.clear();
    saved.updateStepIndex(step() + 1);
    saveUserData();
}

// A saved state is sound when playing could have led to it.
bool PotionPuzzle::isSound() const
{
    const std::set colours(order.begin(), order.end());
    if (history.empty() || std::ssize(order) != slots() || colours.size() != order.size() || *colours.begin() < 1
        || *colours.rbegin() > potionColours)
        return false;
    Potions found(order.size(), noPotion);
    for (const Potions& row : history) {
        const bool isLive = &row == &history.back();
        if (row.size() != order.size() || (!isLive && row == order))
            return false;
        for (size_t slot = 0; slot < row.size(); slot++) {
            const bool isPotion = colours.contains(row[slot]) && std::ranges::count(row, row[slot]) == 1;
            if (found[slot] != noPotion && row[slot] != found[slot])
                return false;
            if (!isPotion && !(isLive && row[slot] == noPotion))
                return false;
        }
        if (!isLive)
            found = rightPartOf(row);
    }
    return pool == missingFrom(found);
}

void PotionPuzzle::generateCorrectSort()
{
    order.resize(potionColours);
    std::iota(order.begin(), order.end(), 1);
    std::ranges::shuffle(order, os::randomEngine());
    order.resize(slots());
    history = { Potions(order.size(), noPotion) };
    pool = missingFrom(history.back());
    saveUserData();
}

Potions PotionPuzzle::rightPartOf(const Potions& attempt) const
{
    Potions kept;
    for (size_t slot = 0; slot < order.size(); slot++)
        kept.push_back(attempt[slot] == order[slot] ? order[slot] : noPotion);
    return kept;
}

Potions PotionPuzzle::missingFrom(const Potions& shelf) const
{
    Potions missing = order;
    std::erase_if(missing, [&shelf](int colour) { return std::ranges::count(shelf, colour) > 0; });
    std::ranges::sort(missing);
    return missing;
}

void PotionPuzzle::saveUserData()
{
    const kv::Batch together;
    saved.saveOperateData(history);
    saved.saveCorrectSort(order);
    saved.saveContainColor(pool);
}

}
