/*
 * Keeps the fields of a team event in the user defaults as one JSON text under the object's key.
 * Changes go through change or notice, which set the member and then save the whole object. init
 * has to run before the stored values count, and adopt starts a new round when the event's id
 * changes.
 */
#include "src/guild/team_event/event_memory.h"

#include "platform/engine/file/user_defaults.h"
#include "src/kiv_core/json/json_values.h"
#include "src/zaroz/tools/lib_time.h"

namespace guild {

using vestra::UserDefaults;

void TeamEventMemory::saveData()
{
    // An unchanged state is not written again, which spares the flush.
    const std::string text = json11::Json(toJsonObject()).dump();
    if (text == UserDefaults::getInstance()->getStringForKey(key.c_str(), ""))
        return;
    UserDefaults::getInstance()->setStringForKey(key.c_str(), text);
    UserDefaults::getInstance()->flush();
}

void TeamEventMemory::clearData()
{
    UserDefaults::getInstance()->deleteValueForKey(key.c_str());
    UserDefaults::getInstance()->flush();
    updateWithJson(defaults);
}

// A negative id is stored too, but does not raise the dot.
void TeamEventMemory::updateActivityIDWhenPlayerJoin(int id) { notice(activityIDWhenPlayerJoin, id, id >= 0); }

void TeamEventMemory::updateLevelID(int level, int required)
{
    // With 10 required, going from 0 to 12 stores 12 and raises the dot; a later 13 changes
    // nothing, as 12 is no longer below 10.
    if (levelID < required && required <= level)
        notice(levelID, level);
}

void TeamEventMemory::setDelayStart(int seconds)
{
    change(delayAfterSettled, std::to_string(zaroz::LibTime::currentUTC() + seconds));
}

bool TeamEventMemory::isDelayComplete() const
{
    return zaroz::LibTime::currentUTC() >= std::strtoll(delayAfterSettled.c_str(), nullptr, 10);
}

void TeamEventMemory::init()
{
    // The defaults must be taken before the stored values are read over them, because clearData
    // goes back to them.
    defaults = toJsonObject();
    readFields(fields(), kivcore::parseJson(UserDefaults::getInstance()->getStringForKey(key.c_str(), "")), Missing::Keeps);
}

Fields TeamEventMemory::fieldsWith(Fields own)
{
    own.insert(own.end(),
        { { "activityIDWhenPlayerJoin", &activityIDWhenPlayerJoin }, { "levelID", &levelID },
            { "requireLevelID", &requireLevelID }, { "isShowRed", &isShowRed }, { "isInstantEnd", &isInstantEnd },
            { "isFirstOpenComplete", &isFirstOpenComplete }, { "delayAfterSettled", &delayAfterSettled } });
    return own;
}

void TeamEventMemory::adopt(int id)
{
    if (id != activityID) {
        isShowRed = isInstantEnd = true;
        isFirstOpenComplete = false;
        delayAfterSettled = "0";
        requireLevelID = -1;
    }
    // This still tests the old id, which changes only below. From 0 to 7 the start page counts as
    // shown; from -1 to 7 it is still due.
    if (activityID == 0) { // The device last saw no event at all; the next one then gets no start page.
        isFirstOpenComplete = true;
        requireLevelID = -1;
    }
    change(activityID, id);
}

bool TeamEventMemory::takeFirst(int& condition, int value)
{
    // Zero counts as a value, so a required level of 0 is also kept.
    if (condition >= 0)
        return false;
    change(condition, value);
    return true;
}

}
