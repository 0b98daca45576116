#include "src/tarvik_sdk/start/rule_partners.h"

#include "src/tarvik_sdk/rules/ad_group_manager.h"
#include "src/tarvik_sdk/rules/ad_rule.h"
#include "src/tarvik_sdk/strategy_config/country_price_utils.h"
#include "src/tarvik_sdk/strategy_config/strategy_config_utils.h"

namespace ad {

namespace {

class RulePartner final : public AdRules {
    static AdRule& engine() { return *AdRule::getInstance(); }

    void addAdSearchPathByUserGroup(int userGroup) override { AdGroupManager::addAdSearchPathByUserGroup(userGroup); }
    void updateGroup() override { engine().updateGroup(); }
    float getBoundPrice(AdShowType show, AdType type, Text adKey) override { return engine().getBoundPrice(show, type, adKey); }
    bool adShowTypeStopShow(AdShowType show) override { return engine().adShowTypeStopShow(show); }
    bool stopPreload(AdShowType show, AdType type, Text adKey) override { return engine().stopPreload(show, type, adKey); }

    std::optional<std::vector<std::string>> getSetPieceResult(AdShowType show) override
    {
        const auto* adIds = engine().getSetPieceResult(show);
        return adIds ? std::optional(*adIds) : std::nullopt;
    }

    std::optional<AdGroup> getUserGroupResult(AdShowType show) override
    {
        const UserGroupConfig* config = engine().getUserGroupResult(show);
        return config ? std::optional(config->group) : std::nullopt;
    }

    std::vector<SubStrategyConfig> getCombinationStrategyConfig(AdShowType show, Text name) override
    {
        const auto* steps = engine().getCombinationStrategyConfig(show, name);
        return steps ? *steps : std::vector<SubStrategyConfig>();
    }

    float getCountryRealP75Ecpm(Text country, AdShowType show) override
    {
        return CountryPriceUtils::getInstance()->getCountryRealP75Ecpm(country, show);
    }
};

class FloorPartner final : public AdFloors {
    static StrategyConfigUtils& config() { return *StrategyConfigUtils::getInstance(); }

    void initConfigFile() override { config().initConfigFile(); }
    void dropConfigCache() override { config().dropConfigCache(); }
    std::vector<float> getPriceVector(Text pool) override { return config().getPriceVector(pool); }
    json11::Json getAlgoDCParas(Text pool, AdShowType show) override { return config().getAlgoDCParas(pool, show); }
    AlgoRCParas getAlgoRCParas(Text pool, AdShowType show) override { return config().getAlgoRCParas(pool, show); }
    std::string getConfigPath(Text fileName) override { return config().getConfigPath(fileName); }
    void updateMaxFloor(AdShowType show, int layer) override { config().updateMaxFloor(show, layer); }

    int getSessionNum() override { return config().getSessionNum(); }
    bool isNewSession() override { return config().isNewSession(); }
    void onPause() override { config().onPause(); }
    void onResume() override { config().onResume(); }

    bool isAlgoRCAvailable() override { return config().isAlgoRCAvailable(); }
    int getModelCurVersion() override { return config().getModelCurVersion(); }
    int getModelConfigVersion() override { return config().getModelConfigVersion(); }
    void updateModelCurVersion() override { config().updateModelCurVersion(); }
    void setModelConfigVersion(int version) override { config().setModelConfigVersion(version); }
    bool isDownLoadConfigExisting(Text md5) override { return ModelPackage::isDownLoadConfigExisting(md5); }
    void startDownloadRCConfigFile(Text url, Text md5, std::function<void(bool)> done) override
    {
        config().modelPackage().startDownloadRCConfigFile(url, md5, std::move(done));
    }
};

}

std::unique_ptr<AdRules> createAdRules() { return std::make_unique<RulePartner>(); }

std::unique_ptr<AdFloors> createAdFloors() { return std::make_unique<FloorPartner>(); }

}
