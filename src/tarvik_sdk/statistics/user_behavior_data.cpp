#include "src/tarvik_sdk/statistics/user_behavior_data.h"

#include "platform/base/singleton.h"
#include "src/tarvik_sdk/core/stopwatches.h"
#include "src/tarvik_sdk/core/tarvik_sdk.h"
#include "src/tarvik_sdk/report/report_utils.h"
#include "src/tarvik_sdk/report/tarvik_net.h"
#include "src/tarvik_sdk/store/installation_age.h"
#include "src/tarvik_sdk/store/tarvik_user_data.h"
#include "src/tarvik_sdk/tools/payload_codec.h"

#include <fmt/core.h>

using json11::Json;

namespace {

constexpr int lastEarlyLevel = 10;

void sendBehaviour(NET_ACT act, Json::object report, TarvikNet::Callback callback = nullptr)
{
    constexpr int resends = 1, delaySeconds = 5;
    report["uuid"] = TarvikUserData::getRandomUUID();
    report["packname"] = TarvikPlatform::getPackageName();
    const std::string payload = tarvik::encodeWithRandomFillers(Json(report).dump()) + "&test=1";
    TarvikNet::getInstance()->sendHttp(act, payload, std::move(callback), resends, delaySeconds);
}

// Whether the player came back on the second UTC day. On the first day the question stays open.
int secondDayLogin()
{
    constexpr int open = -2;
    TarvikFile* file = TarvikFile::getInstance();
    if (file->getIs2DayLoginUser() == open) {
        const int day = tarvik::utcDaysSinceFirstLaunch();
        if (day < 1)
            return 0;
        file->setIs2DayLoginUser(day == 1);
    }
    return file->getIs2DayLoginUser();
}

}

UserBehaviorData* UserBehaviorData::getInstance() { return os::singleton<UserBehaviorData>(); }

void UserBehaviorData::setStartButtonTimeMsec(int milliseconds)
{
    if (startButtonTimeMsec == -1)
        startButtonTimeMsec = milliseconds;
}

void UserBehaviorData::addClickNumBeforeStartButton()
{
    if (startButtonTimeMsec == -1)
        ++clicksBeforeStartButton;
}

void UserBehaviorData::setSkipStartAnimPosition(int position)
{
    skipStartAnimPosition = position;
    skipStartAnimTimeMsec = tarvik::Stopwatches::getInstance()->processorMilliseconds("ClickSkipAnimTime");
}

void UserBehaviorData::beginLevel()
{
    shot.number = levelStar = gameState = 0;
    resetCurAreaVer2();
}

void UserBehaviorData::beginShot(int levelSeconds)
{
    playLevelTimeSec = levelSeconds;
    shot = { .number = shot.number + 1, .areaMin = shot.areaMin, .areaMax = shot.areaMax };
}

void UserBehaviorData::setCurAreaVec2(vestra::Vec2 touched)
{
    shot.areaMin = { std::min(shot.areaMin.x, touched.x), std::min(shot.areaMin.y, touched.y) };
    shot.areaMax = { std::max(shot.areaMax.x, touched.x), std::max(shot.areaMax.y, touched.y) };
}

void UserBehaviorData::resetCurAreaVer2()
{
    shot.areaMin = { 10000, 10000 };
    shot.areaMax = {};
}

// --- Reports ----------------------------------------------------------------------------------------------------------

bool UserBehaviorData::isReporting() const
{
    return TarvikSdk::getInstance()->isUserBehaviorData() && gameLevelType == reportedLevelType;
}

void UserBehaviorData::sendUserInfo() const
{
    using User = TarvikUserData;
    if (!isReporting())
        return;
    Json::object report {
        { "createTime", User::getFirstLaunchSec() },
        { "firstVersion", User::getFirstAppVersion() },
        { "usInfo",
            fmt::format("{},{},{},{},{},{},{}", getTime(), User::getLoginGameNum(), getTime() - User::getFirstLaunchSec(),
                User::getGameTotalTimeSec(), User::getLevelTotalTimeSec(), User::getMaxLevel(), secondDayLogin()) },
    };
    if (!TarvikFile::getInstance()->isDeviceInfoSendFinished()) {
        report["deviceInfo"] = fmt::format("{},{},{},{},{}", User::getDeviceName(), User::getDeviceResolution(),
            User::getAndroidVersion(), User::getCurrentLanguageCode(), User::getCountryCode());
    }
    sendBehaviour(NET_ACT::UserInfo, std::move(report), [](const std::string& answer) {
        if (tarvik::isAcceptedAnswer(answer))
            TarvikFile::getInstance()->setDeviceInfoSendFinish(true);
    });
}

void UserBehaviorData::sendGameOutInfo(bool atStartUp)
{
    if (!isReporting() || (atStartUp ? TarvikUserData::getMaxLevel() > lastEarlyLevel : !reportsGameOut))
        return;
    reportsGameOut = true;
    const TarvikUserData* run = TarvikUserData::getInstance();
    sendBehaviour(NET_ACT::GameOut,
        { { "createTime", run->getCurLoginGameTimeSec() }, { "loginId", TarvikUserData::getLoginGameNum() },
            { "loginInfo",
                fmt::format("{},{},{},{},{}", startButtonTimeMsec, clicksBeforeStartButton, skipStartAnimPosition,
                    skipStartAnimTimeMsec, run->getCurPlayGameTimeSec()) } });
}

void UserBehaviorData::sendPlayLevelInfo()
{
    if (!isReporting())
        return;
    const int level = TarvikUserData::getCurLevel(), enterSecond = TarvikUserData::getCurEnterLevelTimeSec();
    if (level > lastEarlyLevel || enterSecond == -1)
        return;
    const int play = TarvikUserData::getPlayNumForLevel(level);
    sendBehaviour(NET_ACT::PlayLevel,
        { { "createTime", enterSecond }, { "lvId", level }, { "playId", play }, { "loginId", TarvikUserData::getLoginGameNum() },
            { "lvInfo",
                fmt::format("{}{},{},{},{},{}", getLevelInfoForShootStep(level, play), gameState, playLevelTimeSec, levelStar,
                    shotNum, remainShotNum) } });
}
