/*
 * The four senders differ in the event they build: its type and, for two of them, a value or a
 * name. They all hand it to sendWithId(), which adds the versions and the advertising id and
 * passes the whole to AdMobNetWork.
 */
#include "src/tarvik_sdk/conversion/conversion_events.h"

#include "src/tarvik_sdk/conversion/idfa_tool.h"
#include "src/tarvik_sdk/store/tarvik_user_data.h"

namespace {

void sendWithId(const std::string& devToken, const std::string& linkId, const AdMobRequestEvent& event, AdMobCallback callback)
{
    // Both versions are read before the wait, so the event carries what held when it was raised.
    const std::string appVersion = std::to_string(TarvikUserData::getFirstAppVersion());
    const std::string osVersion = std::to_string(TarvikPlatform::getAndroidAPIVersion());
    // Everything is captured by copy, because the id may come long after the caller's strings are
    // gone.
    IDFATool::getInstance()->getIdfa([=](const std::string& id) {
        AdMobNetWork::getInstance(devToken, linkId)->SendAdMobEvent(event, appVersion, osVersion, id, callback);
    });
}

}

void SendFirstOpenEvent(const std::string& devToken, const std::string& linkId, AdMobCallback callback)
{
    sendWithId(devToken, linkId, { .type = S2SEVENT_TYPE::FirstOpen }, std::move(callback));
}

void SendGoogleEvent(const std::string& devToken, const std::string& linkId, AdMobCallback callback, S2SEVENT_TYPE type)
{
    sendWithId(devToken, linkId, { .type = type }, std::move(callback));
}

void SendGoogleEventInAppPurchase(const std::string& devToken, const std::string& linkId, AdMobCallback callback, float value)
{
    sendWithId(devToken, linkId, { .type = S2SEVENT_TYPE::InAppPurchase, .value = value }, std::move(callback));
}

void SendCustomEvent(const std::string& devToken, const std::string& linkId, const std::string& name, AdMobCallback callback)
{
    sendWithId(devToken, linkId, { .type = S2SEVENT_TYPE::Custom, .customName = name }, std::move(callback));
}
