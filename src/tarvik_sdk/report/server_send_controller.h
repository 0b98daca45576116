// Whether a periodic report may be sent now: the older the installation, the less often. Engine thread only.
#pragma once

#include <array>

class ServerSendController {
public:
    enum SERVER_TYPE { RETAINED, GT_USER };

    static ServerSendController* getInstance();
    ServerSendController();

    bool isSendCheckOk(SERVER_TYPE type) const;
    void onSendSuccess(SERVER_TYPE type);
    void resetAllOnPause(); // the first report after the return may go at once, unless an interstitial caused the pause

    // The rule itself. Times are seconds since 1970, and `lastSend` is 0 for none; the day is a UTC day since 1970.
    static bool isSendCheckOk(int lastSend, int firstLaunchDay, int now);

private:
    std::array<int, GT_USER + 1> lastSends {};
    int firstLaunchDay;
};
