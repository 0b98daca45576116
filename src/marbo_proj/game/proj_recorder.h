// The root of all recording. It adds what the player owns to the records of the level's own recorders.
#pragma once

#include "src/debug/recorder/recorder_base.h"

namespace z5 {

// What a replay restores.
struct RecordedAssets {
    int totalDollar = 0, totalCoin = 0, hammer = 0, lockTime = 0, magicWand = 0, refresh = 0;

    static RecordedAssets current(); // Those of the player.
    static RecordedAssets deserialize(const json11::Json& payload);
    bool operator==(const RecordedAssets&) const = default;
};

class z5ProjRecorderTool : public z5RecorderBase {
public:
    static constexpr const char* recorderName = "ProjRecorderName";
    static constexpr const char *assetCountType = "AssetCount", *storeChangeType = "StoreChange";

    static z5ProjRecorderTool* getInstance();
    z5ProjRecorderTool() : z5RecorderBase(recorderName) { }

    // Both do nothing unless the recorder is enabled.
    void playAssetCount(const RecordedAssets& assets);
    void playStoreChange(const std::string& product, int adCount, const RecordedAssets& assets);
};

}
