// What the dynamic preload strategy and its floor algorithms are configured with: the files of the folder "dynamic_ad",
// the version of the models, and the number of the session. Engine thread only.
#pragma once

#include "src/tarvik_sdk/ads/partners.h"
#include "src/tarvik_sdk/store/stored_counter.h"
#include "src/tarvik_sdk/strategy_config/model_package.h"

namespace ad {

class StrategyConfigUtils {
public:
    using Text = const std::string&;

    static StrategyConfigUtils* getInstance();
    StrategyConfigUtils();

    // --- Tables. The parameters can be asked for between these two calls, the floors for good -------------------------
    void initConfigFile();
    void dropConfigCache();

    // A platform that a table lacks gets the entry of "admob".
    std::vector<float> getPriceVector(Text platform) const;
    json11::Json getAlgoDCParas(Text platform, AdShowType showType) const;
    AlgoRCParas getAlgoRCParas(Text platform, AdShowType showType) const;
    float getPrice(Text platform, int index) const; // 0 for an unknown platform or index.

    // --- Models ---------------------------------------------------------------------------------------------------
    static std::string getConfigPath(Text fileName);
    static bool isAlgoRCAvailable();
    ModelPackage& modelPackage() { return package; }

    int getModelConfigVersion(); // Of the files.
    void setModelConfigVersion(int version) { storedModelVersion.set(version); }
    int getModelCurVersion() const { return _curModelVersion; } // Of the models that are loaded.
    int updateModelCurVersion() { return _curModelVersion = getModelConfigVersion(); }

    // --- The highest layer that was ever requested ----------------------------------------------------------------
    static void updateMaxFloor(AdShowType showType, int floor);
    static int getMaxFloor(AdShowType showType) { return maxFloorOf(showType).get(); }

    // --- Sessions. One begins with each start, and after half an hour in the background -------------------------------
    int getSessionNum() const { return _sessionNum; }
    bool isNewSession() const { return _isNewSession; } // Whether a return has ever begun one in this run.
    void onPause();
    void onResume();

private:
    using Counter = tarvik::StoredCounter;

    static Counter maxFloorOf(AdShowType showType) { return Counter(getAdshowTypeString(showType) + "MaxOutputFloor"); }
    void _initPriceFloors();

    std::map<std::string, std::vector<float>> priceFloors; // Ascending.
    json11::Json dataCollectionParameters, modelParameters;
    ModelPackage package;

    Counter storedModelVersion { "tarvik_model_version" };
    int _curModelVersion = getModelConfigVersion();

    Counter storedSessionNum { "ad_strategy_v5_session_num", 0, Counter::Store::UserDefaults };
    int _sessionNum = storedSessionNum.get() + 1;
    bool _isNewSession = false;
    int64_t _lastPauseTimeStamp = 0;
};

}
