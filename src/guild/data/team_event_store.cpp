/*
 * Handles what team events share: the settled mark, set through event(), and the members, sorted
 * into three lists by join state.
 */
#include "src/guild/data/team_event_store.h"

namespace guild {

void TeamEventInfo::updateWithJson(const json11::Json& value)
{
    JsonRecord::updateWithJson(value);
    // An event stored without key "10" counts as settled; the test for an object keeps a missing
    // event from counting so.
    if (value.is_object() && value["10"].is_null())
        settled = true;
}

void TeamEventStore::setActivitySettled(bool settled)
{
    event().settled = settled;
    saveData();
}

void TeamEventStore::clearPlayerInfoArr()
{
    playerInfoArr.clear();
    playerInfoArrNoContribution.clear();
    playerInfoArrCannotJoin.clear();
}

void TeamEventStore::addMember(const TeamMemberInfo& member)
{
    switch (member.joinState) {
    case TeamJoined: playerInfoArr.push_back(member); break;
    case TeamNotJoined: playerInfoArrNoContribution.push_back(member); break;
    case TeamCannotJoin: playerInfoArrCannotJoin.push_back(member); break;
    }
}

}
