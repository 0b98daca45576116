// What the device remembers of a team event: which one the player has seen, its notice dot, and the pause after its end.
// It is one JSON object in the user defaults, and every operation saves it.
#pragma once

#include "src/guild/records/json_record.h"

namespace guild {

class TeamEventMemory : public JsonRecord {
public:
    void saveData();
    void clearData();

    void updateActivityIDWhenPlayerJoin(int id);
    void updateLevelID(int level, int required); // Raises the dot when the player first reaches the required level.
    bool updateRequireLevel(int level) { return takeFirst(requireLevelID, level); }
    bool isLevelValid(int level) const { return requireLevelID >= 0 && level >= requireLevelID; }

    void setDelayStart(int seconds);
    void setDelayComplete() { change(delayAfterSettled, std::string("0")); }
    bool isDelayComplete() const;

    void setRedComplete() { change(isShowRed, false); }
    void setNotInstantEnd() { change(isInstantEnd, false); }
    void setFirstOpenComplete() { change(isFirstOpenComplete, true); }

    int activityID = -1, endActivityID = -1;
    int activityIDWhenPlayerJoin = -1; // The event in which the player last won points.
    int levelID = 0;
    int requireLevelID = -1; // Negative until the server has named it for this event.
    bool isShowRed = false;
    bool isInstantEnd = true; // No level has been won since the event ended.
    bool isFirstOpenComplete = false; // The start page has been shown.
    std::string delayAfterSettled = "0"; // The end of the pause, in seconds since 1970.

protected:
    explicit TeamEventMemory(std::string key) : key(std::move(key)) { }
    void init(); // The derived class's constructor calls it.
    Fields fieldsWith(Fields own);

    void adopt(int id); // Forgets what belonged to the last event if this is another.
    bool takeFirst(int& condition, int value); // A condition keeps the first value that it gets in an event.
    template <typename Value> void change(Value& member, const Value& value)
    {
        member = value;
        saveData();
    }
    template <typename Value> void notice(Value& member, const Value& value, bool raisesDot = true)
    {
        isShowRed |= raisesDot && member != value;
        change(member, value);
    }

private:
    const std::string key;
    json11::Json defaults;
};

}
