// Binds one reward screen to its scene file.
#pragma once

#include "src/kivutils/ru_zappet_layer.h"
#include "src/zaroz/reward/reward_part.h"

#include <memory>

namespace kivcomps {

class CollectLoader {
public:
    // Returns null if the type has no screen or there is nothing to collect.
    static std::shared_ptr<CollectLoader> CreateCollectLoader(const RewardItems& items, const CollectTaskSet_st& set);

    kivutils::RUZappetLayer* LoadLayer(const std::string& sceneFile); // null for a file without scripts: it would never end
    void RunAnimation();

private:
    struct Kind {
        CollectType type;
        RefPtr<RewardPart> (*makeRoot)(const RewardItems& items, const CollectTaskSet_st& set);
        const char* function; // The scene function to run after "初始化".
    };
    static const Kind kinds[];

    const Kind* kind = nullptr;
    RewardItems items;
    CollectTaskSet_st taskSet;
    RefPtr<RewardPart> root;
    vestra::Weak<kivutils::RUZappetLayer> layer;
};

}
