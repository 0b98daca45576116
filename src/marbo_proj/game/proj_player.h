// The game adapter of a replay. It restores what the recorded player owned, and hands all other records to the level's players.
#pragma once

#include "src/marbo_proj/game/game_adapter.h"

namespace z5 {

struct RecordedAssets;

class z5ProjPlayer : public z5GameAdapter {
public:
    z5ProjPlayer();
    void resetData();
    void showContinueWindow() override { } // The recorded level begins by itself.

private:
    void playRecord(const z5Record& record, bool jump) override;
    void restore(const RecordedAssets& assets, const char* paymentLabel);
};

}
