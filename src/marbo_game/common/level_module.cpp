/*
 * Hands the shared parameters and anchors to a module, storing them before the matching hook runs
 * so that the hook can use them.
 */
#include "src/marbo_game/common/level_module.h"

#include "platform/engine/device/vibrator.h"
#include "src/marbo_game/common/game_data_center.h"

namespace z5 {

void LevelModule::setUp(const z5GameAdapterParams& given)
{
    // The stored isOpen also marks a module as set up, so a second call changes nothing.
    if (params.isOpen || !given.isOpen)
        return;
    params = given;
    onSetUp();
}

void LevelModule::setPosNodes(const LevelNodes& given)
{
    nodes = given;
    onPlaced();
}

void LevelModule::saveData() const
{
    if (params.dataCenter)
        params.dataCenter->saveDataDelay(z5GameDataCenter::usualDelay);
}

void vibrateForTap() { vestra::Vibrator::getInstance()->playVibrationSequence("弱,15"); }

}
