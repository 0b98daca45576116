/*
 * Takes a snapshot of what the player owns and writes it into the recording, or reads one back.
 * Both directions use the table assetFields, so their keys agree. An asset record holds the
 * snapshot alone; a store record puts the product and the ad count before it.
 */
#include "src/marbo_proj/game/proj_recorder.h"

#include "platform/base/singleton.h"
#include "src/marbo_proj/features/features.h"
#include "src/marbo_proj/services/data_center.h"

namespace z5 {

namespace {

// The keys are part of the stored format: after a rename, the field reads as 0 from recordings
// made before. A new field also needs its value in current().
constexpr std::pair<const char*, int RecordedAssets::*> assetFields[] {
    { "TotalDollar", &RecordedAssets::totalDollar },
    { "TotalCoin", &RecordedAssets::totalCoin },
    { "HammerCount", &RecordedAssets::hammer },
    { "LockTimeCount", &RecordedAssets::lockTime },
    { "MagicWandCount", &RecordedAssets::magicWand },
    { "RefreshCount", &RecordedAssets::refresh },
};

// Takes the fields by value and appends, so entries given by the caller stay in front.
z5RecorderBase::Fields withAssets(z5RecorderBase::Fields fields, const RecordedAssets& assets)
{
    for (const auto& [key, member] : assetFields)
        fields.emplace_back(key, assets.*member);
    return fields;
}

}

RecordedAssets RecordedAssets::current()
{
    const z5DataCenter* center = z5DataCenter::getInstance();
    IGamePlayFeature& game = feature<IGamePlayFeature>();
    // Cents are cut off: a total of 9.99 is recorded as 9, and a replay restores 9.
    return { .totalDollar = static_cast<int>(center->getTotalPay()),
        .totalCoin = center->getCoin(),
        .hammer = game.getPropCount(z5GameAssetType::hammer),
        .lockTime = game.getPropCount(z5GameAssetType::timeFreeze),
        .magicWand = game.getPropCount(z5GameAssetType::magicWand),
        .refresh = game.getPropCount(z5GameAssetType::refresh) };
}

RecordedAssets RecordedAssets::deserialize(const json11::Json& payload)
{
    RecordedAssets assets;
    // A key that is missing from the payload yields a null value and thus 0, without an error.
    for (const auto& [key, member] : assetFields)
        assets.*member = payload[key].int_value();
    return assets;
}

z5ProjRecorderTool* z5ProjRecorderTool::getInstance() { return os::singleton<z5ProjRecorderTool>(); }

void z5ProjRecorderTool::playAssetCount(const RecordedAssets& assets) { record(assetCountType, withAssets({}, assets)); }

void z5ProjRecorderTool::playStoreChange(const std::string& product, int adCount, const RecordedAssets& assets)
{
    record(storeChangeType, withAssets({ { "ProductName", product }, { "TotalAD", adCount } }, assets));
}

}
