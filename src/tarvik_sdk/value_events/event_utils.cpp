#include "src/tarvik_sdk/value_events/event_utils.h"

#include "platform/base/singleton.h"
#include "platform/store/batch.h"
#include "src/tarvik_sdk/ads/ad_utils.h"
#include "src/tarvik_sdk/config/tarvik_app_config.h"
#include "src/tarvik_sdk/hot_update/updated_files.h"
#include "src/tarvik_sdk/statistics/game_time_data_monitor.h"
#include "src/tarvik_sdk/store/tarvik_user_data.h"
#include "src/tarvik_sdk/value_events/event_data.h"

namespace ad::event {

namespace {

using json11::Json;

constexpr char eventFileName[] = "ad_worth_event.json";
constexpr char oldestFileVersion[] = "9.2.2";
constexpr float secondsBetweenTicks = 3;

void _checkVersion(const Json& file)
{
    if (!tarvik::hasKey(file, "version"))
        return SDK_ASSERT(false, "【AWE】当前ad_worth_event.json版本没有verison字段");
    SDK_ASSERT(AdUtils::compareWithMinVersion(file["version"].string_value(), oldestFileVersion),
        "【AWE】当前ad_worth_event.json版本低于最小版本，请更新配置文件后运行！");
}

void _initExtras(const Json& file)
{
    if (!tarvik::hasKey(file, "extras"))
        return SDK_ASSERT(false, "【AWE】没有Extras字段!将配置文件升级至9.2.2版本以上");
    SDK_ASSERT(tarvik::hasKey(file["extras"], "condition_config"),
        "【AWE】extras没有condition_config字段!将配置文件升级至9.2.2版本以上");
    const Json& config = file["extras"]["condition_config"];

    for (const auto& [name, table] : config["weightWorth"].object_items())
        data().worth().weights().createWorthRightType(name, table);
    if (tarvik::hasKey(config, "worthLevels"))
        data()._worthLevels.clear();
    for (const Json& level : config["worthLevels"].array_items())
        data()._worthLevels.push_back(level.number_value());
    for (const auto& [name, table] : config["specificDayMinPlayMinutes"].object_items())
        data()._specificDayMinPlayMinutesConfigs[name] = numberedTable<int>(table);
    for (const auto& [name, table] : config["playTimeRatioOfDay1"].object_items())
        data()._playTimeRatioOfDay1Configs[name] = numberedTable<float>(table);
}

}

bool isFirstLoginOfToday() { return getUserDays(TimeType::UTC) != GameTimeDataMonitor::getInstance()->getLastLoginDay(true); }

// Conditions ask the engine while the file is being read, so the read begins only when the object can be found.
AdWorthEventUtils* AdWorthEventUtils::getInstance()
{
    AdWorthEventUtils* engine = os::singleton<AdWorthEventUtils>();
    if (!std::exchange(engine->isStarted, true))
        engine->_init();
    return engine;
}

void AdWorthEventUtils::_init()
{
    _read();
    if (TarvikUserData::getFirstAppVersion() >= TarvikAppConfig::getInstance()->getAdSourceStartUseEventAppVersion())
        ticks.every(secondsBetweenTicks, [this] { tick(); });
    fileUpdates = HotUpdate::whenFileUpdated(eventFileName, [this] { _reinitializeEvent(); });
}

void AdWorthEventUtils::sendTotalWorthForEventByGame()
{
    sendEventsInTimePoint(AWESendingTime::gameStart);
    if (isFirstLoginOfToday())
        sendEventsInTimePoint(AWESendingTime::dayFirstLogin);
}

void AdWorthEventUtils::sendEventsInTimePoint(AWESendingTime time)
{
    if (TarvikPlatform::isNetworkAvailable())
        _sendEvent(time);
}

void AdWorthEventUtils::_reinitializeEvent()
{
    events.clear();
    named = {};
    data().worth().clearAllKeysWhenRestart();
    _read();
}

bool AdWorthEventUtils::getEventResult(int index) const
{
    return events.contains(index) && events.at(index)->checkEventSend(true);
}

bool AdWorthEventUtils::getEventHasBeSent(int index) const
{
    return events.contains(index) && events.at(index)->isEventHasBeenSent();
}

void AdWorthEventUtils::_read()
{
    const std::optional<Json> file = tarvik::readConfigFile(eventFileName, "【AWE】配置文件解析出错，请检查配置文件");
    if (!file)
        return;
    _checkVersion(*file);
    _initExtras(*file);
    _initEvents((*file)["events"]);
    _readAdJustConfigFromFile();
}

void AdWorthEventUtils::_initEvents(const Json& records)
{
    for (const auto& [name, record] : records.object_items()) {
        const std::optional<int> index = decimalKey(name);
        if (!index || _checkKeyisExist(named.eventNumbers, *index))
            continue;
        if (auto event = AdWorthEvent::create({ record, named }, *index))
            events[*index] = std::move(event);
    }
    data().worth().initAllWorthKey(named.conditionWorthKeys);
    data().worth().initAllWorthKey(named.platformWorthKeys);
    named = {};
}

void AdWorthEventUtils::_readAdJustConfigFromFile()
{
    const Json tokens = tarvik::readConfigFile("adjust_name_token_map.json").value_or(nullptr);
    for (const auto& [name, token] : tokens.object_items())
        _adjustNameTokenMap[name] = token.string_value();
}

void AdWorthEventUtils::tick()
{
    if (!TarvikPlatform::isNetworkAvailable())
        return;
    data().updateCommonValue();
    const int today = getUserDays(TimeType::UTC);
    if (std::exchange(dayOfLastTick, today).value_or(today) != today) {
        _reinitializeEvent();
        _sendEvent(AWESendingTime::dayFirstLogin);
    }
    _sendEvent(AWESendingTime::update);
    queue._sendFackBookEvent();
}

void AdWorthEventUtils::_sendEvent(AWESendingTime time)
{
    for (const auto& [index, event] : events) {
        // Worth leaves its counter in the same step in which it enters the queue and the event counts as sent.
        const kv::Batch allOrNothing;
        if (event->isSendAtThisTime(time) && event->checkEventSend(false))
            event->sendMsgToPlatform();
    }
}

}
