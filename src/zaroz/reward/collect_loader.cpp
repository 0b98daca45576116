/*
 * Picks a row of the kinds table by collect type, and that row supplies both the reward part to
 * build and the scene function to run. The calls go in the order CreateCollectLoader(),
 * LoadLayer(), RunAnimation(). The loader owns the reward part but holds the layer weakly, so the
 * caller has to keep the layer alive.
 */
#include "src/zaroz/reward/collect_loader.h"

#include "src/zaroz/reward/reward_screens.h"

#include <algorithm>

namespace kivcomps {

using kivutils::RUZappetLayer;

namespace {

RefPtr<RewardPart> makeCoins(const RewardItems& items, const CollectTaskSet_st& set)
{
    return RCCollectCoins::create(
        items.front(), std::make_shared<RCCollectRewardTask>(set.callback, CollectType::GrantCollectOtherPos));
}

RefPtr<RewardPart> makeGrant(const RewardItems& items, const CollectTaskSet_st& set)
{
    return RCTreasureBoxRewards::create(set, items);
}

RefPtr<RewardPart> makeGroups(const RewardItems& items, const CollectTaskSet_st& set)
{
    return RCollectRewards::create(items, set.callback);
}

}

// A type without a row here gets no loader. Both grant types share one screen.
const CollectLoader::Kind CollectLoader::kinds[] = {
    { CollectType::CoinsCollect, makeCoins, "金币收集" },
    { CollectType::GrantCollectOtherPos, makeGrant, "发放奖励界面" },
    { CollectType::GrantCollectSamePos, makeGrant, "发放奖励界面" },
    { CollectType::OnlyCollect, makeGroups, "收集动画" },
};

std::shared_ptr<CollectLoader> CollectLoader::CreateCollectLoader(const RewardItems& items, const CollectTaskSet_st& set)
{
    const auto* kind = std::find_if(std::begin(kinds), std::end(kinds), [&](const Kind& k) { return k.type == set.collectType; });
    // makeCoins() reads the first item, so an empty list must be refused for it; the other kinds
    // are built even without items.
    if (kind == std::end(kinds) || (items.empty() && kind->type == CollectType::CoinsCollect))
        return nullptr;
    auto loader = std::make_shared<CollectLoader>();
    loader->kind = kind;
    loader->items = items;
    loader->taskSet = set;
    return loader;
}

RUZappetLayer* CollectLoader::LoadLayer(const std::string& sceneFile)
{
    root = kind->makeRoot(items, taskSet);
    RUZappetLayer* loaded = RUZappetLayer::createZappetLayer(sceneFile);
    if (!loaded || !loaded->getZappetKivManager())
        return nullptr;
    // The part needs the scene's manager before RunAnimation() starts any scene function.
    root->setZappetManager(loaded->getZappetKivManager());
    layer = loaded;
    return loaded;
}

void CollectLoader::RunAnimation()
{
    for (const char* function : { "初始化", kind->function }) {
        // Asked before each of the two functions, as the first may already have closed the layer.
        if (layer)
            layer->runTressilWhitFunName(function);
    }
}

}
