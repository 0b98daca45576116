// Writes what happens around the board into a recording, so that a replay can show it.
#pragma once

#include "platform/engine/object/geometry.h"
#include "src/debug/recorder/recorder_base.h"
#include "src/marbo_game/common/assets.h"

namespace z5 {

class z5GameRecorder : public z5RecorderBase {
public:
    z5GameRecorder() : z5RecorderBase("GameRecorderName") { }

    void playCountDown(int seconds) { record("TimeCountDown", { { "Seconds", seconds } }); }
    void playRequestRelive(int reliveType) { record("RequestRelive", { { "ReliveType", reliveType } }); }
    void playPropChange(z5GameAssetType asset, int propCount, int totalCoin, int totalAD); // only of boosters with a button
    void playContainerCoverChange(int containerId, int totalCoin, int totalAD);
    void playGoldenSheetAnim(int tileId, int count, vestra::Vec2 worldPos);
    void playCardSystemFlyAnim(int tileId, vestra::Vec2 worldPos);
    void playGameSucceed() { record("GameSucceed"); }
    void playGameFail() { record("GameFail"); }
    void playGameBreak() { record("GameBreak"); }
    void playGameBackground() { record("GameBackground"); }
};

}
