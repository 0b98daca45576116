/*
 * Works out the player's lives from stored moments and the clock, without a timer of its own.
 * Reading the count first credits the lives that have come due, and setLifeCounts() does the same
 * through lifeIsFull() before it applies a change. setLife() replaces a value and addLife() shifts
 * it; both then call onChange and save. With a delegate the host stores the record, otherwise it
 * goes to the user defaults, so a delegate has to be set before initDataBySelf() is called.
 */
#include "src/marbo_proj/lives/life_data.h"

#include "platform/base/clock.h"
#include "platform/engine/file/user_defaults.h"

#include <algorithm>
#include <fmt/core.h>
#include <limits>

namespace z5 {

namespace {

constexpr const char* ownLifeKey = "2025_01_15_LifeData";

// Negative values become 0 and those beyond the range of int stop at its maximum instead of
// wrapping round.
int asCount(int64_t value) { return static_cast<int>(std::clamp<int64_t>(value, 0, std::numeric_limits<int>::max())); }

// Also resets a moment that has passed to 0, which stands for none.
int secondsUntil(int64_t& moment)
{
    const int64_t left = moment - os::clock::wholeSeconds();
    if (left < 0)
        moment = 0;
    return asCount(left);
}

int64_t readMoment(zaroz::Json11Utils& stored, const char* key, int64_t fallback)
{
    // Below this limit a double holds whole seconds exactly, and adding an int to the moment
    // cannot overflow 64 bits.
    constexpr double latest = 1e15;
    return static_cast<int64_t>(std::clamp(stored.getDoubleForKey(key, static_cast<double>(fallback)), 0.0, latest));
}

}

void Impl_data_life::initWithData(const std::string& text)
{
    stored.initWithString(text);
    // Here and below the present value is the fallback, so a key that the record lacks leaves its
    // member unchanged.
    currentCounts = stored.getIntegerForKey("currentCounts", currentCounts);
    maxLifeCounts = stored.getIntegerForKey("maxLifeCounts", maxLifeCounts);
    infinityTime = readMoment(stored, "infinityTime", infinityTime);
    nextLifeTime = readMoment(stored, "nextLifeTime", nextLifeTime);
    recoverTime = stored.getIntegerForKey("recoverTime", recoverTime);
    leastLifeCounts = stored.getIntegerForKey("leastLifeCounts", leastLifeCounts);
    generateDonateLife = stored.getBoolForKey("generateDonateLife", generateDonateLife);
    donateLifeCounts = stored.getIntegerForKey("donateLifeCounts", donateLifeCounts);
    sendFreeLifeDay = stored.getIntegerForKey("sendFreeLifeDay", sendFreeLifeDay);
}

std::string Impl_data_life::dumpData()
{
    stored.setIntegerForKey("currentCounts", currentCounts);
    stored.setIntegerForKey("maxLifeCounts", maxLifeCounts);
    stored.setDoubleForKey("infinityTime", static_cast<double>(infinityTime));
    stored.setDoubleForKey("nextLifeTime", static_cast<double>(nextLifeTime));
    stored.setIntegerForKey("recoverTime", recoverTime);
    stored.setIntegerForKey("leastLifeCounts", leastLifeCounts);
    stored.setBoolForKey("generateDonateLife", generateDonateLife);
    stored.setIntegerForKey("donateLifeCounts", donateLifeCounts);
    stored.setIntegerForKey("sendFreeLifeDay", sendFreeLifeDay);
    return stored.dumpString();
}

void Impl_data_life::initDataBySelf()
{
    // With a delegate the record arrives through initWithData(), and reading the separate key
    // would overwrite it.
    if (!delegate)
        initWithData(vestra::UserDefaults::getInstance()->getStringForKey(ownLifeKey));
}

int Impl_data_life::getLife(ItemType item)
{
    switch (item) {
    case ItemType::count: checkNextLifeIsReady(); return currentCounts;
    case ItemType::maxCount: return maxLifeCounts;
    // An end that has passed gives a negative difference, which asCount() turns into 0.
    case ItemType::unlimitedSeconds: forgetUnlimitedTimeIfOver(); return asCount(infinityTime - os::clock::wholeSeconds());
    // Crediting comes first, because it moves the due time on to the next life that is still
    // outstanding.
    case ItemType::secondsToNextLife: checkNextLifeIsReady(); return secondsUntil(nextLifeTime);
    case ItemType::recoverySeconds: return recoverTime;
    case ItemType::freeLives: return donateLifeCounts;
    case ItemType::sendFreeLifeDay: return sendFreeLifeDay;
    }
    return 0;
}

bool Impl_data_life::lifeIsFull() { return getLife(ItemType::count) >= maxLifeCounts; }

bool Impl_data_life::isInfinity() const { return os::clock::wholeSeconds() < infinityTime; }

int Impl_data_life::missingLives() { return isInfinity() ? 0 : std::max(maxLifeCounts - getLife(ItemType::count), 0); }

std::string Impl_data_life::getNextLifeTimeString()
{
    const int seconds = getLife(ItemType::secondsToNextLife);
    return seconds > 0 ? convertSecondIntToMSString(seconds) : "Full";
}

std::string Impl_data_life::convertSecondIntToMSString(int seconds)
{
    return fmt::format("{:02}:{:02}", asCount(seconds) / 60, asCount(seconds) % 60);
}

void Impl_data_life::setLife(ItemType item, int value)
{
    switch (item) {
    case ItemType::count: setLifeCounts(value); break;
    case ItemType::maxCount: maxLifeCounts = value; break;
    // Counts from now and discards what was left, whereas addLife() extends it.
    case ItemType::unlimitedSeconds: infinityTime = os::clock::wholeSeconds() + value; break;
    case ItemType::secondsToNextLife: nextLifeTime = os::clock::wholeSeconds() + value; break;
    case ItemType::recoverySeconds: recoverTime = value; break;
    case ItemType::freeLives: donateLifeCounts = value; break;
    case ItemType::sendFreeLifeDay: sendFreeLifeDay = value; break;
    }
    onChange();
    saveData();
}

void Impl_data_life::addLife(ItemType item, int delta)
{
    switch (item) {
    case ItemType::count: addLifeCounts(delta); break;
    // With 60 seconds left, adding 300 gives 360. If the end has passed, the 300 count from now,
    // not from the old end.
    case ItemType::unlimitedSeconds: infinityTime = std::max(infinityTime, os::clock::wholeSeconds()) + delta; break;
    case ItemType::secondsToNextLife: nextLifeTime = std::max(nextLifeTime, os::clock::wholeSeconds()) + delta; break;
    // The sum is formed in 64 bits, so it cannot overflow, and taking more than there are leaves
    // 0.
    case ItemType::freeLives: donateLifeCounts = asCount(int64_t { donateLifeCounts } + delta); break;
    default: break;
    }
    onChange();
    saveData();
}

void Impl_data_life::checkDonateLife()
{
    // Sets the flag and tests its old value at once, so a second call ends here without a report.
    if (std::exchange(generateDonateLife, true))
        return;
    saveData();
    if (delegate)
        delegate->lifeDonateNotify(maxLifeCounts);
}

// Otherwise setting the date back would bring the time back again and again. While the date may be wrong the end is kept, and a
// confirmed one may still be ahead by up to a day.
void Impl_data_life::forgetUnlimitedTimeIfOver()
{
    if (infinityTime != 0 && os::clock::wholeSeconds() - infinityTime > os::clock::secondsPerDay && isDateConfirmed())
        infinityTime = 0;
}

// Each due time follows from the one before it, so an absence of three periods gives three lives and nothing drifts.
void Impl_data_life::checkNextLifeIsReady()
{
    if (currentCounts >= maxLifeCounts)
        return;
    const int64_t now = os::clock::wholeSeconds();
    // At least one second, since a stored period of 0 would cause a division by zero below.
    const int period = std::max(recoverTime, 1);
    // No wait may exceed one period. This also shortens a running wait when the period is reduced:
    // with 1200 seconds left and a new period of 900, it becomes 900.
    if (nextLifeTime > now + period) { // The device's clock was set back.
        nextLifeTime = now + period;
        saveData();
    }
    if (nextLifeTime > now)
        return;

    // With a period of 1800, one life of five and a due time 4000 seconds ago, 4000 / 1800 + 1
    // gives 3 lives. The count rises to 4, and the next life is due 5400 seconds after the old due
    // time, which is 1400 from now. A due time of 0 lies so far back that all missing lives are
    // credited.
    const int regained = asCount(std::min(int64_t { maxLifeCounts } - currentCounts, (now - nextLifeTime) / period + 1));
    currentCounts += regained;
    nextLifeTime = currentCounts >= maxLifeCounts ? 0 : nextLifeTime + int64_t { regained } * period;
    if (delegate)
        delegate->lifeRecoveryNotify(regained);
    saveData();
}

// The maximum limits gains only: when it falls, with the end of a season's pass, the lives above it are lost one by one.
void Impl_data_life::setLifeCounts(int64_t count)
{
    // Has to come first: it credits the lives that are due, and so may change the count and the
    // due time used below.
    const bool wasFull = lifeIsFull();
    const int64_t now = os::clock::wholeSeconds();
    const bool isUnlimited = infinityTime >= now;
    // With 8 lives and a maximum of 5, setting 7 gives 7, while setting 9 stays at 8.
    const int most = std::max(currentCounts, maxLifeCounts);
    if (count >= maxLifeCounts)
        nextLifeTime = 0;
    if (count >= maxLifeCounts || isUnlimited) {
        // During unlimited time the requested count is ignored, so a lost level costs nothing.
        currentCounts = isUnlimited ? most : asCount(std::min<int64_t>(count, most));
        return;
    }
    // Only the first loss from full starts the wait. If a second life is lost 600 seconds into a
    // period of 1800, the next one is still due in 1200.
    if (wasFull)
        nextLifeTime = now + recoverTime;
    // With a floor of 1, a count of 0 is stored as 1. Reaching the floor exactly, by going from 2
    // to 1, also calls onFloorReached.
    currentCounts = asCount(std::max<int64_t>(count, leastLifeCounts));
    if (count <= leastLifeCounts)
        onFloorReached();
}

void Impl_data_life::addLifeCounts(int delta)
{
    // Gains on full lives are dropped. The check also credits due lives, so the sum below starts
    // from the current count.
    if (lifeIsFull() && delta >= 0)
        return;
    const int64_t count = int64_t { currentCounts } + delta;
    if (delta >= 0 && count <= leastLifeCounts && infinityTime < os::clock::wholeSeconds())
        currentCounts = asCount(count); // setLifeCounts() would plan a gift, which is only for players who have lost lives.
    else
        setLifeCounts(count);
}

void Impl_data_life::saveData()
{
    if (delegate)
        delegate->saveData();
    else
        vestra::UserDefaults::getInstance()->setStringForKey(ownLifeKey, dumpData());
}

}
