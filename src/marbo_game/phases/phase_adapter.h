// The base of every phase's adapter. Towards the level control it is the module `Phase`. Towards the phase's system it is
// the `Delegate`, and here it answers what all delegates have in common.
#pragma once

#include "src/marbo_game/common/game_protocol.h"
#include "src/marbo_game/common/level_phases.h"
#include "src/marbo_game/phases/phase_delegate.h"

namespace z5 {

PhaseVariants variantsOfPlayersGroup();

template <typename Phase, typename Delegate> class PhaseAdapter : public Phase, public Delegate {
public:
    PhaseVariants getVariants() const override { return variantsOfPlayersGroup(); }
    int getLevelID() const override { return this->protocol().getLevelID(); }
    z5GameHardType getHardLevel() const override
    {
        const z5GameHardType type = this->protocol().getHardLevel();
        return type == z5GameHardType::hard || type == z5GameHardType::superHard ? type : z5GameHardType::normal;
    }
    int getWinStreakCount() const override { return this->protocol().getWinStreakCount(); }
    int getWinStreakOpenLevel() const override { return this->params.winStreakOpenLevel; }
    int getStarNum() const override { return this->protocol().getElemNums()[StashElemType::star]; }
    int getCoinCount() const override { return this->host().getCoinCount(); }
    GamePropLifeInfo getLifeInfo() const override { return this->host().getLifeInfo(); }
    void showPurchaseLayer(vestra::Node* parent) override { this->host().showPurchaseLayer(parent); }
    void saveData() override { LevelModule::saveData(); }
    void saveTogether(const Done& change) override { this->protocol().saveTogether(change); }
};

}
