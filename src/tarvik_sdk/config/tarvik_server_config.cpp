#include "src/tarvik_sdk/config/tarvik_server_config.h"

#include "platform/base/singleton.h"
#include "platform/engine/file/file_utils.h"
#include "src/kiv_core/text.h"
#include "src/tarvik_sdk/bridge/sdk_assert.h"
#include "src/tarvik_sdk/bridge/tarvik_platform.h"
#include "src/tarvik_sdk/services.h"
#include "src/tarvik_sdk/store/tarvik_file.h"
#include "src/tarvik_sdk/tools/random_values.h"

#include <algorithm>
#include <array>

using json11::Json;

TarvikServerConfig* TarvikServerConfig::getInstance() { return os::singleton<TarvikServerConfig>(); }

void TarvikServerConfig::init(int newMode)
{
    mode = newMode;
    std::string text, error;
    _readAdConfig(text);
    const Json document = Json::parse(text, error);
    SDK_ASSERT(error.empty(), "配置文件读取错误(ad.json)", AssertLevel::Dialog);
    if (error.empty()) {
        adConfig = document;
        TarvikPlatform::getInstance()->setApplovinUser(hasAppLovinBidder());
        tarvik::AdService& ads = *tarvik::services().ads;
        ads.checkAdConfigPackageName(adConfig["package"].string_value(), ads.getAdConfigFileName());
        ads.indexUnits(adConfig["ad"]);
    }
    takeParametersOf(adConfig);
    sampleUser();
    forceUpdateIfAsked();
}

bool TarvikServerConfig::hasAppLovinBidder() const
{
    return std::ranges::any_of(std::array { "banners", "interstitials", "videos" },
        [this](const char* kind) { return adConfig["ad"][kind]["bidders"].object_items().contains("applovin"); });
}

void TarvikServerConfig::updateJsonParameters(const std::string& text)
{
    std::string error;
    const Json document = Json::parse(text, error);
    if (!error.empty())
        return;
    takeParametersOf(document);
    forceUpdateIfAsked();
}

void TarvikServerConfig::setServerConfig(const std::string& text) { TarvikFile::getInstance()->setServerConfig(text); }

std::string TarvikServerConfig::getServerConfig() const { return TarvikFile::getInstance()->getServerConfig(); }

bool TarvikServerConfig::isGameUpdatePrompt() const
{
    const int newestVersion = kivcore::leadingInt(getParametersForKey("GV"));
    return newestVersion > TarvikPlatform::getAppVersion() && TarvikPlatform::isNetworkAvailable();
}

void TarvikServerConfig::gameUpdateToStore() const
{
    const std::string target = getParametersForKey("GVPN");
    TarvikPlatform::showUpdateGameDialog(target.empty() ? TarvikPlatform::getPackageName() : target, true);
}

void TarvikServerConfig::_readAdConfig(std::string& text) const
{
    text = vestra::FileUtils::getInstance()->getStringFromFile(tarvik::services().ads->getAdConfigFileName());
}

void TarvikServerConfig::takeParametersOf(const Json& document)
{
    std::string error;
    const Json embedded = Json::parse(document["parameters"].string_value(), error);
    if (error.empty())
        parameters = embedded;
}

void TarvikServerConfig::sampleUser() const
{
    const auto drawPerMille = [this](const char* shareKey) {
        return tarvik::RandomValues::getInstance()->randomInt(1, 1000) <= kivcore::leadingInt(getParametersForKey(shareKey));
    };
    TarvikFile* file = TarvikFile::getInstance();
    if (file->getLevelStatisticsUserState() == TarvikFile::undecided)
        file->setLevelStatisticsUser(drawPerMille("LSR"));
    if (file->getGTStatisticsUserState() == TarvikFile::undecided)
        file->setGTStatisticsUser(drawPerMille("GTSR"));
}

void TarvikServerConfig::forceUpdateIfAsked() const
{
    const std::string target = getParametersForKey("FUTPN");
    if (getParametersForKey("IFU") == "1" && !target.empty())
        TarvikPlatform::forceUpdateGame(target);
}
