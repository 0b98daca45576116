/*
 * Spaces out repeated reports by the time of each type's last success, which is held in memory
 * alone, and by the installation's age in UTC days.
 */
#include "src/tarvik_sdk/report/server_send_controller.h"

#include "platform/base/singleton.h"
#include "src/tarvik_sdk/report/report_basics.h"
#include "src/tarvik_sdk/report/report_utils.h"
#include "src/tarvik_sdk/services.h"
#include "src/tarvik_sdk/store/tarvik_file.h"

namespace {

int utcDayOf(int seconds) { return seconds / tarvik::secondsPerDay; }

}

ServerSendController* ServerSendController::getInstance() { return os::singleton<ServerSendController>(); }

ServerSendController::ServerSendController() : firstLaunchDay(utcDayOf(TarvikFile::getInstance()->getFirstLaunchSec())) { }

bool ServerSendController::isSendCheckOk(SERVER_TYPE type) const
{
    return isSendCheckOk(lastSends.at(type), firstLaunchDay, getTime());
}

void ServerSendController::onSendSuccess(SERVER_TYPE type) { lastSends.at(type) = getTime(); }

void ServerSendController::resetAllOnPause()
{
    if (!tarvik::services().ads->getAdShowing())
        lastSends = {};
}

bool ServerSendController::isSendCheckOk(int lastSend, int firstLaunchDay, int now)
{
    if (lastSend == 0)
        return true;
    // Calendar days count, not spans of 24 hours: a launch at 23:59 UTC is one day old a minute
    // later. After a first send, days 0 to 2 ask for no wait, days 3 to 5 for 300 seconds and
    // later ones for 600. A clock set back before the launch day gives a negative number, which
    // refuses.
    const int days = utcDayOf(now) - firstLaunchDay;
    if (days > 5)
        return now - lastSend >= 600;
    if (days >= 3)
        return now - lastSend >= 300;
    return days >= 0;
}
