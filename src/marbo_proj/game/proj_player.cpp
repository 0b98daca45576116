/*
 * Brings the replaying player to the recorded state. Asset and store records are decoded into
 * RecordedAssets and go through restore, which empties coins, payments and boosters with resetData
 * and then adds the recorded amounts. Records of other types have no effect here.
 */
#include "src/marbo_proj/game/proj_player.h"

#include "src/marbo_proj/game/proj_recorder.h"
#include "src/marbo_proj/services/data_center.h"

namespace z5 {

namespace {

// Clearing and restoring both walk this table, so a booster added here is covered by both.
constexpr std::pair<z5GameAssetType, int RecordedAssets::*> recordedBoosters[] {
    { z5GameAssetType::hammer, &RecordedAssets::hammer },
    { z5GameAssetType::timeFreeze, &RecordedAssets::lockTime },
    { z5GameAssetType::magicWand, &RecordedAssets::magicWand },
    { z5GameAssetType::refresh, &RecordedAssets::refresh },
};

}

z5ProjPlayer::z5ProjPlayer() : z5GameAdapter(z5ProjRecorderTool::recorderName) { }

void z5ProjPlayer::resetData()
{
    z5DataCenter* center = z5DataCenter::getInstance();
    if (center->coinData)
        center->coinData->setCoin(0);
    // The total is cleared by booking its negative: after payments of 12, a payment of -12 leaves
    // 0.
    if (center->purchaseData)
        center->purchaseData->addPay(-center->getTotalPay(), "z5录屏_清空总消费记录");
    for (const auto& [booster, count] : recordedBoosters)
        addPropCount(booster, -getPropCount(booster), z5GameEventPlacement::unreported);
}

void z5ProjPlayer::playRecord(const z5Record& record, bool)
{
    if (record.type == z5ProjRecorderTool::assetCountType)
        restore(RecordedAssets::deserialize(record.payload), "z5录屏_资产总消费统计");
    else if (record.type == z5ProjRecorderTool::storeChangeType)
        restore(RecordedAssets::deserialize(record.payload), "z5录屏_商店总消费统计");
}

void z5ProjPlayer::restore(const RecordedAssets& assets, const char* paymentLabel)
{
    // Must come first, because the amounts below are added: two records of 300 coins each would
    // otherwise leave 600.
    resetData();
    z5DataCenter* center = z5DataCenter::getInstance();
    if (center->coinData)
        center->coinData->addCoin(assets.totalCoin);
    if (center->purchaseData)
        center->purchaseData->addPay(static_cast<float>(assets.totalDollar), paymentLabel);
    for (const auto& [booster, count] : recordedBoosters)
        addPropCount(booster, assets.*count, z5GameEventPlacement::unreported);
    updateInGameUI();
}

}
