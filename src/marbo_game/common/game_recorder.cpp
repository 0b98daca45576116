/*
 * Turns events around the board into named records with their values and passes them to the base
 * class.
 */
#include "src/marbo_game/common/game_recorder.h"

#include "src/marbo_game/common/booster_table.h"

namespace z5 {
namespace {

// Both position methods share this factor, so recorded places agree: a point at (12.5, 40) is
// written as (125, 400).
constexpr float recordedUnitsInAPoint = 10;

}

void z5GameRecorder::playPropChange(z5GameAssetType asset, int propCount, int totalCoin, int totalAD)
{
    // The name is null for a booster that is not recorded. Both checks come before popOneID, so no
    // ID is taken for a record that is not made.
    const char* name = boosterOf(costType(asset)).recordName;
    if (!isEnabled() || !name)
        return;
    record("PropChange",
        { { "PropName", RecordIDGenerator::popOneID(name) }, { "PropCount", propCount }, { "TotalCoin", totalCoin },
            { "TotalAD", totalAD } });
}

void z5GameRecorder::playContainerCoverChange(int containerId, int totalCoin, int totalAD)
{
    record("ContainerCoverChange", { { "ContainerID", containerId }, { "TotalCoin", totalCoin }, { "TotalAD", totalAD } });
}

void z5GameRecorder::playGoldenSheetAnim(int tileId, int count, vestra::Vec2 worldPos)
{
    const vestra::Vec2 place = worldPos * recordedUnitsInAPoint;
    record("GoldenSheetAnim",
        { { "TileID", tileId }, { "GoldenSheetCount", count }, { "WorldPosX", place.x }, { "WorldPosY", place.y } });
}

void z5GameRecorder::playCardSystemFlyAnim(int tileId, vestra::Vec2 worldPos)
{
    const vestra::Vec2 place = worldPos * recordedUnitsInAPoint;
    record("CardSystemFlyAnim", { { "TileID", tileId }, { "WorldPosX", place.x }, { "WorldPosY", place.y } });
}

}
