// When the game was used, in the table "event_log". The log ends after 90 days or 2000 rows. Engine thread only.
#pragma once

namespace db {

enum LOG_EVENT_TYPE { LOG_EVENT_GT_LOGIN = 101 };

class LocalEventLogDB {
public:
    static LocalEventLogDB* getInstance();
    LocalEventLogDB();

    void recordEventLog(LOG_EVENT_TYPE type) const;
    int countGTLogin(int untilTime) const;

private:
    bool isFull;
};

}
