#include "src/tarvik_sdk/attribution/ad_source_utils.h"

#include "platform/base/singleton.h"
#include "src/kiv_core/json/json_values.h"
#include "src/tarvik_sdk/analytics/kiv_google_analytics.h"
#include "src/tarvik_sdk/attribution/ad_source_data.h"
#include "src/tarvik_sdk/bridge/ad_source_platform_utils.h"
#include "src/tarvik_sdk/bridge/sdk_assert.h"
#include "src/tarvik_sdk/config/tarvik_app_config.h"
#include "src/tarvik_sdk/conversion/conversion_events.h"
#include "src/tarvik_sdk/conversion/idfa_tool.h"
#include "src/tarvik_sdk/conversion/unity_event_manager.h"
#include "src/tarvik_sdk/report/game_tool_net.h"
#include "src/tarvik_sdk/report/referrer.h"
#include "src/tarvik_sdk/report/report_basics.h"
#include "src/tarvik_sdk/report/report_utils.h"
#include "src/tarvik_sdk/store/tarvik_user_data.h"

namespace adsource {

using json11::Json;
using From = AdSourceFromType;

namespace {

// Installations that are older than the attribution itself are never attributed.
bool isAttributed()
{
    return TarvikUserData::getFirstAppVersion() >= TarvikAppConfig::getInstance()->getAdSourceStartAppVersion();
}

std::string trackingId() { return tarvik::userDefaults().getStringForKey("adsource_idfa"); }

void sendToTracking(NET_ACT act, const Json::object& payload, GameToolNet::Callback callback)
{
    constexpr int resends = 3, delaySeconds = 5;
    GameToolNet::getInstance()->sendHttp(act, tarvik::urlEncodedData(payload), std::move(callback), resends, delaySeconds);
}

AdSource sourceOfReferrer(From type, const std::string& channel, const std::string& referrer)
{
    AdSource source { .fromType = type, .channel = channel };
    if (channel == "facebook") {
        parseFacebookApiReferrer(referrer, source.subChannelFrom, source.subChannelCreative, source.country, source.price,
            source.campaignId, source.deeplink);
    }
    return source;
}

}

AdSourceUtils* AdSourceUtils::getInstance() { return os::singleton<AdSourceUtils>(); }

AdSourceUtils::AdSourceUtils() : current(AdSourceData::getMaxPrioritySource()) { }

// --- Requests ---------------------------------------------------------------------------------------------------------

void AdSourceUtils::requestAllSource()
{
    if (!isAttributed())
        return;
    const int best = current.getPriority();
    if (!AdSourceData::isSourceRequestFinished(From::FacebookApi) && begin(Request::FacebookReferrer))
        AdSourcePlatformUtils::callFacebookApi();
    callGoogleS2SAPI();
    callS2SApi();
    if (!AdSourceData::isSourceRequestFinished(From::GoogleReferrer) && begin(Request::GoogleReferrer))
        AdSourcePlatformUtils::callGoogleReferrerApi();
    if (best < AdSource::getPriorityByFromType(From::Broadcast))
        AdSourcePlatformUtils::requestGoogleReferrerBroadcast();
    if (best < AdSource::getPriorityByFromType(From::FacebookContentProvider))
        AdSourcePlatformUtils::callFacebookContentProvider();
}

void AdSourceUtils::callGoogleS2SAPI()
{
    constexpr int mostAnswers = 4;
    const TarvikAppConfig* config = TarvikAppConfig::getInstance();
    if (!config->isRequestGoogleS2S() || googleAnswers >= mostAnswers || AdSourceData::isSourceRequestFinished(From::GoogleS2S)
        || !begin(Request::GoogleS2S))
        return;
    SendFirstOpenEvent(config->getGoogleS2SDeviceToken(), config->getGoogleS2SLinkId(),
        lifetime.guard([this](const AdMobResponseEvent& answer) { googleS2SAPICallback(answer); }));
}

void AdSourceUtils::googleS2SAPICallback(const AdMobResponseEvent& answer)
{
    ++googleAnswers;
    if (answer.resultType != S2SRESULT_TYPE::Failed)
        AdSourceData::setSourceReuestFinished(From::GoogleS2S);
    if (answer.resultType == S2SRESULT_TYPE::Attributed) {
        receiveAdSource("google_s2s_api",
            { From::GoogleS2S, answer.channel, answer.subchannel, answer.material, answer.country, answer.price });
    }
    sending.erase(Request::GoogleS2S);
}

void AdSourceUtils::callS2SApi()
{
    if (AdSourceData::isSourceRequestFinished(From::S2S) || trackingId().empty() || !begin(Request::S2S))
        return;
    kivAnalytics::KivGoogleAnalytics::getInstance()->onGotUserIDFA(trackingId());
    UnityEventManager::UnityS2SSendLog("adsourceS2S_RequestStart_");
    AdSourceData::addAndSaveLog("callS2SApi_start");
    sendToTracking(NET_ACT::AttributionRequest,
        { { "pn", TarvikPlatform::getPackageName() }, { "ia", trackingId() }, { "ud", TarvikUserData::getRandomUUID() } },
        lifetime.guard([this](Text answer) { onS2SAnswered(answer); }));
}

void AdSourceUtils::onS2SAnswered(Text answer)
{
    if (!tarvik::isAcceptedAnswer(answer)) {
        sending.erase(Request::S2S);
        UnityEventManager::UnityS2SSendLog("adsourceS2S_Response_Error_");
        return;
    }
    std::vector<std::string> values;
    const Json data = kivcore::parseJson(answer)["data"];
    for (const Json& value : data.array_items())
        values.push_back(value.string_value());
    const bool isShortForm = values.size() == 6;
    if (isShortForm)
        values.insert(values.begin() + 2, 3, ""); // The short form lacks the creative, the country and the price.
    if (values.size() != 9) // The request stays marked as being on its way, so this run does not ask again.
        return UnityEventManager::UnityS2SSendLog("adsourceS2S_Response_JsonLenError_");
    UnityEventManager::UnityS2SSendLog(isShortForm ? "adsourceS2S_Response_OKSaveID6_" : "adsourceS2S_Response_OKSaveID9_");

    const AdSource source { From::S2S, values[0], values[1], values[2], values[3], string2Float(values[4]), values[5] };
    if (!source.channel.empty())
        receiveAdSource("s2s", source);
    UnityEventManager::GetUnityEventManager()->SaveActData(source.campaignId, values[6], values[7], string2Int(values[8]));
    UnityEventManager::GetUnityEventManager()->SendSessionEventByAuto();
    AdSourceData::addAndSaveLog("callS2SApi_finish", answer);
    AdSourceData::setSourceReuestFinished(From::S2S);
    sending.erase(Request::S2S);
}

// Tells the tracking server that a more believable source has overruled its answer.
void AdSourceUtils::ignoreS2SUser()
{
    const std::string channel = AdSourceData::getSource(From::S2S).channel;
    if (AdSourceData::isIgnoreS2SRequestSent() || current.getPriority() <= AdSource::getPriorityByFromType(From::S2S)
        || channel.empty() || trackingId().empty() || !begin(Request::IgnoreS2S))
        return;
    AdSourceData::addAndSaveLog("ignoreS2SUser_start");
    sendToTracking(NET_ACT::AttributionSuperseded,
        { { "pn", TarvikPlatform::getPackageName() }, { "ia", trackingId() }, { "cn", channel } },
        lifetime.guard([this](Text answer) {
            AdSourceData::addAndSaveLog("ignoreS2SUser_finish", answer);
            if (tarvik::isAcceptedAnswer(answer))
                AdSourceData::onIgnoreS2SRequestSent();
            sending.erase(Request::IgnoreS2S);
        }));
}

void AdSourceUtils::sendLogs()
{
    if (AdSourceData::isLogSynched())
        return;
    if (sending.contains(Request::Log)) {
        isLogResendPending = true;
        return;
    }
    if (IDFATool::getIDFAForUnity().empty())
        return;
    const int serverLoginDate = TarvikPlatform::getLongForKey("ReturnServerLoginDate2", 0);
    if (serverLoginDate == 0)
        return AdSourcePlatformUtils::requestServerDate();
    begin(Request::Log);
    sendToTracking(NET_ACT::AttributionLog, { { "p", TarvikPlatform::getPackageName() }, { "i", logValues(serverLoginDate) } },
        lifetime.guard([this](Text answer) {
            sending.erase(Request::Log);
            if (tarvik::isAcceptedAnswer(answer) && !std::exchange(isLogResendPending, false))
                AdSourceData::setLogSynched(true);
        }));
}

Json::array AdSourceUtils::logValues(int serverLoginDate) const
{
    Json::array values { serverLoginDate, TarvikUserData::getRandomUUID(), IDFATool::getIDFAForUnity(), current.channel };
    const auto addDetails = [&values](const AdSource& source) {
        values.insert(values.end(), { source.subChannelFrom, source.subChannelCreative, source.country, source.price });
    };
    addDetails(current);
    values.insert(values.end(), 4, "");
    addDetails(AdSourceData::getSource(From::FacebookApi));
    values.push_back(AdSourceData::getSource(From::S2S).channel);
    for (const From type : { From::S2S, From::Broadcast, From::GoogleReferrer })
        addDetails(AdSourceData::getSource(type));
    values.push_back("");
    return values;
}

// --- The application layer's answers ----------------------------------------------------------------------------------

void AdSourceUtils::platformCallback_onGoogleReferrerApiGot(Text referrer)
{
    sending.erase(Request::GoogleReferrer);
    AdSourceData::setSourceReuestFinished(From::GoogleReferrer);
    receiveAdSource("google_ref_api", sourceOfReferrer(From::GoogleReferrer, parseGoogleReferrerApi(referrer), referrer));
}

void AdSourceUtils::platformCallback_onGoogleReferrerBroadcastGot(Text referrer)
{
    receiveAdSource("broadcast", sourceOfReferrer(From::GoogleReferrer, parseGoogleReferrerBoradcast(referrer), referrer));
}

void AdSourceUtils::platformCallback_onFacebookApiGot(Text referrer)
{
    sending.erase(Request::FacebookReferrer);
    AdSourceData::setSourceReuestFinished(From::FacebookApi);
    if (referrer.empty() || referrer == "null")
        return;
    receiveAdSource("facebook_api", sourceOfReferrer(From::FacebookApi, "facebook", referrer));

    constexpr int endOfTest = 1'735'660'799; // the last second of 2024 in UTC+8
    if (TarvikAppConfig::getInstance()->isTestOpen("log_facebook_event_to_firebase", false) && getTime() <= endOfTest)
        tarvik::userDefaults().setBoolForKey("Tarvik_awec_is_facebook_user", true);
}

void AdSourceUtils::platformCallback_onFacebookContentProvider(Text campaignId, Text subChannelFrom)
{
    receiveAdSource("facebook_content_provider",
        { .fromType = From::FacebookContentProvider,
            .channel = "facebook",
            .subChannelFrom = subChannelFrom,
            .campaignId = campaignId });
}

void AdSourceUtils::platformCallback_adJustCallBack(Text channel, Text subChannelFrom, Text subChannelCreative, float price)
{
    receiveAdSource("adjust_api", { From::Adjust, channel, subChannelFrom, subChannelCreative, "", price });
}

void AdSourceUtils::receiveAdSource(Text sourceName, const AdSource& source)
{
    if (!isAttributed())
        return;
    AdSourceData::saveAdSource(source);
    tarvik::services().valuation->onAdSourceGot(sourceName, source);
    kivAnalytics::KivGoogleAnalytics::getInstance()->onAdSourceGot(sourceName, source.channel, source.subChannelFrom,
        source.subChannelCreative, source.country, source.price, source.campaignId, source.getProcessedFbDeeplink());
    if (current.fromType == From::None || current.getPriority() < source.getPriority())
        makeCurrent(source);
    ignoreS2SUser();
    AdSourceData::setLogSynched(false);
    TarvikPlatform::handSendReturnRequest();
}

void AdSourceUtils::makeCurrent(const AdSource& source)
{
    current = source;
    AdSourceData::saveMaxPrioritySource(source);
    if (!source.country.empty())
        tarvik::services().valuation->refreshOnCountryChanged(source.country);
    AdSourcePlatformUtils::sendUserRetain();
}

// --- Diagnostics ------------------------------------------------------------------------------------------------------

void AdSourceUtils::__unitTestRereadCurrentMax() { current = AdSourceData::getMaxPrioritySource(); }

void AdSourceUtils::__unitTestAdSource(
    const AdSource& source, From fromType, Text channel, Text subChannelFrom, Text subChannelCreative, Text country, float price)
{
    for (const bool holds : { source.fromType == fromType, source.channel == channel, source.subChannelFrom == subChannelFrom,
             source.subChannelCreative == subChannelCreative, source.country == country, source.price == price })
        SDK_ASSERT(holds, "");
}

}
