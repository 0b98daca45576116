/*
 * Keeps a stored record of reward claims, so that a lost answer neither costs the player a reward
 * nor grants it twice. A claim passes through begin() before it is sent and through finish() when
 * it is answered; takeUnanswered() later picks up those that the server has paid without the
 * answer arriving. Whether a claim is under way is not stored, so after a restart it no longer
 * blocks a new one.
 */
#include "src/guild/team_event/claim_ledger.h"

#include "platform/engine/file/user_defaults.h"
#include "src/kiv_core/json/json_values.h"

#include <algorithm>

namespace guild {

ClaimLedger::ClaimLedger(std::string key) : key(std::move(key))
{
    // The parameter of the same name has been moved from, so the member has to be named through
    // this.
    appendRecords(entries, kivcore::parseJson(vestra::UserDefaults::getInstance()->getStringForKey(this->key.c_str(), "")));
}

bool ClaimLedger::begin(int64_t eventId, const Claim& claim)
{
    // Entries of other events are dropped, except those under way, whose answer finish() still has
    // to match.
    std::erase_if(entries, [&](const Entry& entry) { return entry.eventId != eventId && !entry.isOut; });
    Entry& entry = entryOf(eventId, claim.chestId);
    if (std::exchange(entry.isOut, true))
        return false;
    // If the server has paid an earlier claim whose answer was lost, it no longer offers the reward. What was offered then is
    // kept.
    if (!claim.offered.empty())
        entry.offered = claim.offered;
    ++entry.unanswered;
    save();
    return true;
}

bool ClaimLedger::finish(int64_t eventId, int chestId, const ClaimAnswer& answer)
{
    Entry& entry = entryOf(eventId, chestId);
    entry.isOut = false;
    // An error that leaves the outcome open keeps the count. A claim that times out stays at 1, a
    // retry makes it 2, and a paid answer brings it to 1; the granted mark then keeps
    // takeUnanswered() from paying again.
    if (answer.isPaid || !leavesEffectOpen(answer.errorCode))
        --entry.unanswered;
    // The mark is set only if the answer is paid, and only the first such answer is due.
    const bool isDue = answer.isPaid && !std::exchange(entry.isGranted, true);
    save();
    return isDue;
}

std::vector<Claim> ClaimLedger::takeUnanswered(int64_t eventId, const std::function<bool(int)>& hasServerPaid)
{
    std::vector<Claim> claims;
    for (Entry& entry : entries) {
        if (entry.eventId == eventId && entry.unanswered > 0 && !entry.isOut && !entry.isGranted
            && hasServerPaid(entry.chestId)) {
            // Marked and saved before the claims are returned, so a second call cannot hand them
            // out again.
            entry.isGranted = true;
            claims.push_back(entry);
        }
    }
    if (!claims.empty())
        save();
    return claims;
}

Fields ClaimLedger::Entry::fields()
{
    return { { "event", &eventId }, { "chest", &chestId }, { "offered", &offered }, { "unanswered", &unanswered },
        { "granted", &isGranted } };
}

ClaimLedger::Entry& ClaimLedger::entryOf(int64_t eventId, int chestId)
{
    const auto known
        = std::ranges::find_if(entries, [&](const Entry& entry) { return entry.eventId == eventId && entry.chestId == chestId; });
    if (known != entries.end())
        return *known;
    Entry& entry = entries.emplace_back();
    entry.eventId = eventId;
    entry.chestId = chestId;
    return entry;
}

void ClaimLedger::save() const
{
    vestra::UserDefaults::getInstance()->setStringForKey(key.c_str(), json11::Json(recordsToJson(entries)).dump());
    vestra::UserDefaults::getInstance()->flush();
}

}
