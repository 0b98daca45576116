// The retention report: on which UTC days after the first launch the player came back, and how much each day was used.
// Its state lives in the application layer's key-value store, which reads some of it. Engine thread only.
#pragma once

#include "platform/base/json.h"
#include "platform/engine/object/callbacks.h"

#include <array>

namespace vestra {
class CustomEventListener;
}

class TarvikRetained {
public:
    static TarvikRetained* getInstance();
    TarvikRetained();
    ~TarvikRetained();

    void init();
    void setGroup1_10(int newGroup) { group = newGroup; }
    void applicationOnResume(); // also at the start
    void applicationOnPause();

    // The full report goes out once a day, and again after a reset.
    bool isIntervalSendDayFinished() const;
    void resetSendDay();
    void handSendRequest();

    // Values that only the application layer reads. A change resets the send day.
    void setIntSpare(int index, int value);
    int getIntSpare(int index) const; // -1 outside the list
    void setStringSpare(int index, const std::string& text);
    void setLevelType(int type);

    int getCurIntervalLoginDay() const; // days since that of the first launch
    int getLoginNumForDay(int day) const { return logins.of(day); }
    int getUseSecForDay(int day) const { return useSeconds.of(day); }

private:
    struct DayCounts {
        void load();
        int of(int day) const;
        void add(int day, int amount);
        void store() const;

        const char* key;
        json11::Json::object counts;
    };

    void initRetainedFromPlatformDataAndroid();
    void listen(const std::string& eventName, std::function<void(const std::string& data)> action);
    void enterGame();
    void exitGame();
    void createReturnArray();

    void saveTimeForServer();
    void sendRequest(bool full);
    json11::Json::array reportItems(int serverLoginDate, const std::string& googleId) const;
    void sendEverydayRequest(int lastLoginDay);

    int firstVersionCode = 0;
    int clientLoginDay = 0; // the day of the first launch; 0 when it is unknown
    int enterGameSec = 0;
    int group = 1;
    bool isServerDatePending = false;
    std::array<int, 10> returnArray {}; // one bit for each of the 320 days after the first
    std::array<int, 5> intSpares {};
    std::array<std::string, 4> stringSpares;
    DayCounts logins { "c1_nfd" }, useSeconds { "c2_sfd" };
    std::vector<vestra::RefPtr<vestra::CustomEventListener>> listeners;
    vestra::Lifetime lifetime;
};
