#include "src/tarvik_sdk/store/tarvik_user_data.h"

#include "platform/base/singleton.h"
#include "platform/engine/file/user_defaults.h"
#include "platform/engine/scene/application.h"
#include "src/tarvik_sdk/services.h"

using vestra::UserDefaults;

namespace {

std::string lastRequestStatusKey(int type) { return "ad_rule_last_request_status_" + std::to_string(type); }
std::string lastPreloadEcpmKey(int type) { return "ad_rule_last_preload_success_ecpm_" + std::to_string(type); }

int countOfType(const std::map<int, int>& counts, int type) { return counts.contains(type) ? counts.at(type) : 0; }

}

TarvikUserData* TarvikUserData::getInstance() { return os::singleton<TarvikUserData>(); }

int TarvikUserData::getCurEnterLevelTimeSec() { return tarvik::services().statistics->getCurEnterLevelTimeSec(); }

std::string TarvikUserData::getCurrentLanguageCode() { return vestra::Application::getInstance()->getCurrentLanguageCode(); }

int TarvikUserData::getLaunchAdRequestCount(int type) const { return countOfType(launchAdRequestCounts, type); }

int TarvikUserData::getLaunchAdShowCount(int type) const { return countOfType(launchAdShowCounts, type); }

int TarvikUserData::getLastAdRequestStatus(int type)
{
    return UserDefaults::getInstance()->getIntegerForKey(lastRequestStatusKey(type), -1);
}

void TarvikUserData::setLastAdRequestStatus(int type, bool succeeded)
{
    UserDefaults::getInstance()->setIntegerForKey(lastRequestStatusKey(type), succeeded);
}

float TarvikUserData::getLastAdPreloadSuccessEcpm(int type)
{
    return UserDefaults::getInstance()->getFloatForKey(lastPreloadEcpmKey(type));
}

void TarvikUserData::setLastAdPreloadSuccessEcpm(int type, float ecpm)
{
    UserDefaults::getInstance()->setFloatForKey(lastPreloadEcpmKey(type), ecpm);
}
