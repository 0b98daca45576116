/*
 * Reads the event configuration from a JSON file and applies it to outgoing events. The
 * constructor fills three collections: active event names, property lists for some of them, and
 * the base properties to keep. For each event KivGoogleAnalytics asks for the name if it filters,
 * then has the properties trimmed, then has the base ones added. After construction the
 * collections do not change.
 */
#include "src/tarvik_sdk/analytics/sdk_event_config.h"

#include "platform/base/singleton.h"
#include "platform/engine/file/file_utils.h"
#include "src/kiv_core/json/json_values.h"
#include "src/tarvik_sdk/bridge/sdk_assert.h"
#include "src/tarvik_sdk/core/tarvik_sdk.h"
#include "src/tarvik_sdk/report/report_basics.h"
#include "src/tarvik_sdk/report/report_utils.h"
#include "src/tarvik_sdk/services.h"
#include "src/tarvik_sdk/store/tarvik_user_data.h"

using json11::Json;
using kivAnalytics::Properties;

namespace {

// Duplicates collapse, and anything other than an array gives an empty set.
std::set<std::string> namesIn(const Json& list)
{
    std::set<std::string> names;
    for (const Json& name : list.array_items())
        names.insert(name.string_value());
    return names;
}

}

KivSdkEventConfig* KivSdkEventConfig::getInstance()
{
    return os::singleton<KivSdkEventConfig>([] {
        constexpr char fileName[] = "sdk_event.json";
        const vestra::FileUtils* files = vestra::FileUtils::getInstance();
        SDK_ASSERT(files->isFileExist(fileName), "BigQuery事件配置文件sdk_event.json不存在", AssertLevel::Dialog);
        return new KivSdkEventConfig(files->getStringFromFile(fileName));
    });
}

KivSdkEventConfig::KivSdkEventConfig(const std::string& fileContent) : appVersion(TarvikPlatform::getAppVersion())
{
    const Json file = kivcore::parseJson(fileContent);
    _baseProperties = namesIn(file["base_properties"]);
    for (const auto& [event, properties] : file["activated"].object_items()) {
        _activatedEvents.insert(event);
        // An event whose value is not an array is active without a list. With {"A": ["x"], "B":
        // 1}, A keeps only "x" and the base properties, while B keeps everything.
        if (properties.is_array())
            _activatedEventsProperties[event] = namesIn(properties);
    }
}

void KivSdkEventConfig::checkBaseEventProperties(const std::string& name, Properties& properties) const
{
    const auto allowed = _activatedEventsProperties.find(name);
    if (allowed == _activatedEventsProperties.end())
        return;
    // An empty base list exempts nothing here, although it means all properties in
    // addBaseEventProperties.
    std::erase_if(properties, [&](const auto& property) {
        return !allowed->second.contains(property.first) && !_baseProperties.contains(property.first);
    });
}

void KivSdkEventConfig::addBaseEventProperties(Properties& properties, int logIndex) const
{
    Properties base = _makeBaseEventProperties(logIndex);
    if (!_baseProperties.empty())
        std::erase_if(base, [this](const auto& property) { return !_baseProperties.contains(property.first); });
    // Merging a map leaves existing keys alone, so an event that already has "time" or "user_id"
    // keeps its own value.
    properties.merge(base);
}

Properties KivSdkEventConfig::_makeBaseEventProperties(int logIndex) const
{
    // Fetched for every event, so a change of mediation or pricing strategy shows in the next one.
    const tarvik::AdService::Setup ads = tarvik::services().ads->getSetup();
    return {
        { "idx", logIndex },
        { "mediation", ads.mediation },
        { "user_id", TarvikUserData::getRandomUUID() },
        { "time", getTime() },
        { "local_time", tarvik::localTimeText() },
        { "ver", appVersion },
        { "group", TarvikSdk::getInstance()->getUserGroup() },
        { "adGroup", TarvikSdk::getInstance()->getAdGroup() },
        { "group_dynamic", ads.pricingStrategy },
        { "use_special_bind", ads.usesSpecialBind },
    };
}
