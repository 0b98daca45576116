#include "src/tarvik_sdk/config/remote_config.h"

#include "platform/base/singleton.h"
#include "src/tarvik_sdk/bridge/tarvik_platform.h"

#include <utility>

namespace kivgoogle {

KivGoogleRemoteConfig* KivGoogleRemoteConfig::getInstance() { return os::singleton<KivGoogleRemoteConfig>(); }

void KivGoogleRemoteConfig::registeFetchCallBack(std::function<void()> callback)
{
    if (!callback)
        return;
    if (isFetchActivated)
        callback();
    else
        fetchCallbacks.push_back(std::move(callback));
}

void KivGoogleRemoteConfig::forchFetchAndActive(std::function<void()> callback)
{
    _init();
    registeFetchCallBack(std::move(callback));
}

void KivGoogleRemoteConfig::callbackWithFetchActiveFinished()
{
    isFetchActivated = true;
    for (const auto& callback : std::exchange(fetchCallbacks, {})) // one of them may force the next fetch
        callback();
}

std::string KivGoogleRemoteConfig::getString(const std::string& key) const
{
    return TarvikPlatform::getGoogleRemoteConfigString(key);
}

bool KivGoogleRemoteConfig::getBool(const std::string& key) const { return TarvikPlatform::getGoogleRemoteConfigBool(key); }

int64_t KivGoogleRemoteConfig::getLong(const std::string& key) const { return TarvikPlatform::getGoogleRemoteConfigLong(key); }

double KivGoogleRemoteConfig::getDouble(const std::string& key) const { return TarvikPlatform::getGoogleRemoteConfigDouble(key); }

std::string KivGoogleRemoteConfig::getJson(const std::string& key, json11::Json& out) const
{
    std::string error;
    out = json11::Json::parse(getString(key), error);
    return error;
}

void KivGoogleRemoteConfig::_init()
{
    isFetchActivated = false;
    TarvikPlatform::remoteConfigFetchAndActivate();
}

}
