#include "src/tarvik_sdk/strategy_config/strategy_config_utils.h"

#include "platform/base/clock.h"
#include "platform/base/singleton.h"
#include "platform/engine/file/file_utils.h"
#include "src/tarvik_sdk/ads/ad_config.h"
#include "src/tarvik_sdk/bridge/sdk_assert.h"
#include "src/tarvik_sdk/config/config_file.h"
#include "src/tarvik_sdk/config/tarvik_app_config.h"
#include "src/tarvik_sdk/valuation/ad_worth_utils.h"

#include <algorithm>

namespace ad {

namespace {

using json11::Json;
using tarvik::hasKey;

constexpr int secondsThatEndASession = 1800;
constexpr char usualPlatform[] = "admob";
constexpr char unknownPlatform[] = "不存在平台，请检查配置文件";

constexpr const char* releaseCandidateFiles[]
    = { "config_rc.json", "xgb_banner_admob.txt", "xgb_inter_admob.txt", "xgb_inter_unity.txt", "xgb_inter_ironsource.txt" };

bool _isFileExist(const std::string& name) { return vestra::FileUtils::getInstance()->isFileExist(dynamicAdFolder + name); }

Json readStrategyFile(const std::string& name)
{
    SDK_ASSERT(_isFileExist(name), "没有配置文件!!");
    return tarvik::readConfigFile(dynamicAdFolder + name, "something is wrong, please check config").value_or(nullptr);
}

const Json& entryOfPlatform(const Json& table, const std::string& platform, const char* complaint)
{
    SDK_ASSERT(hasKey(table, platform), complaint);
    return table[hasKey(table, platform) ? platform : usualPlatform];
}

}

StrategyConfigUtils* StrategyConfigUtils::getInstance() { return os::singleton<StrategyConfigUtils>(); }

StrategyConfigUtils::StrategyConfigUtils()
{
    vestra::FileUtils* files = vestra::FileUtils::getInstance();
    files->addSearchPath(files->getWritablePath(), true);
}

void StrategyConfigUtils::initConfigFile()
{
    _initPriceFloors();
    const AdStrategyType algorithm = AdConfig::getInstance()->_dyPricingAlgorithm;
    if (algorithm == AdStrategyType::DataCollection || algorithm == AdStrategyType::ReleaseCandidate)
        dataCollectionParameters = readStrategyFile("config_dc.json");
    if (algorithm == AdStrategyType::ReleaseCandidate)
        modelParameters = readStrategyFile("config_rc.json");
}

void StrategyConfigUtils::dropConfigCache() { dataCollectionParameters = modelParameters = nullptr; }

// A platform keeps the list that it has, since its pool's units stand in that order.
void StrategyConfigUtils::_initPriceFloors()
{
    const Json file = readStrategyFile("config_channel_idx.json");
    for (const auto& [platform, layers] : file.object_items()) {
        std::vector<float> floors;
        for (const auto& [unused, price] : layers.object_items()) {
            if (price.is_number())
                floors.push_back(price.number_value());
        }
        std::ranges::sort(floors);
        priceFloors.try_emplace(platform, std::move(floors));
    }
}

std::vector<float> StrategyConfigUtils::getPriceVector(Text platform) const
{
    SDK_ASSERT(priceFloors.contains(platform), unknownPlatform);
    return tarvik::valueOr(priceFloors, priceFloors.contains(platform) ? platform : usualPlatform);
}

Json StrategyConfigUtils::getAlgoDCParas(Text platform, AdShowType showType) const
{
    const std::string key = getAdshowTypeString(showType);
    SDK_ASSERT(hasKey(dataCollectionParameters, key), "missing ad show type, please check config");
    return entryOfPlatform(dataCollectionParameters[key], platform, "missing platform, please check config").object_items();
}

AlgoRCParas StrategyConfigUtils::getAlgoRCParas(Text platform, AdShowType showType) const
{
    AlgoRCParas parameters;
    const std::string key = getAdshowTypeString(showType);
    if (!hasKey(modelParameters, key)) {
        SDK_ASSERT(false, "没有广告类型！");
        return parameters;
    }
    const Json& countries = entryOfPlatform(modelParameters[key], platform, "没有此平台");
    const std::string country = playerCountry();
    const Json& entry = countries[hasKey(countries, country) ? country : "All"];
    if (!hasKey(entry, "ecpm_unset"))
        return parameters;
    parameters.ecpm_unset = entry["ecpm_unset"].number_value();
    if (hasKey(entry, "country_index"))
        parameters.country_index = entry["country_index"].int_value();
    if (hasKey(entry, "ecpm_avg"))
        parameters.ecpm_avg = entry["ecpm_avg"].number_value();
    return parameters;
}

float StrategyConfigUtils::getPrice(Text platform, int index) const
{
    const auto floors = priceFloors.find(platform);
    if (floors != priceFloors.end() && index >= 0 && index < std::ssize(floors->second))
        return floors->second[index];
    SDK_ASSERT(false, floors == priceFloors.end() ? unknownPlatform : "Idx超出范围！");
    return 0;
}

std::string StrategyConfigUtils::getConfigPath(Text fileName)
{
    return vestra::FileUtils::getInstance()->fullPathForFilename(dynamicAdFolder + fileName);
}

bool StrategyConfigUtils::isAlgoRCAvailable() { return std::ranges::all_of(releaseCandidateFiles, _isFileExist); }

int StrategyConfigUtils::getModelConfigVersion()
{
    const int downloaded = storedModelVersion.get();
    return downloaded != 0 ? downloaded : TarvikAppConfig::getInstance()->getConfigLongValue("DyPricing", "model_ver", 0);
}

void StrategyConfigUtils::updateMaxFloor(AdShowType showType, int floor)
{
    if (showType == AdShowType::Unknown)
        return SDK_ASSERT(false, "不存在的广告类型!");
    maxFloorOf(showType).raise(floor);
}

void StrategyConfigUtils::onPause()
{
    _lastPauseTimeStamp = os::clock::wholeSeconds();
    storedSessionNum.set(_sessionNum);
}

void StrategyConfigUtils::onResume()
{
    if (os::clock::wholeSeconds() - _lastPauseTimeStamp < secondsThatEndASession)
        return;
    _isNewSession = true;
    storedSessionNum.set(++_sessionNum);
}

}
