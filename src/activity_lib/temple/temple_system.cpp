/*
 * Passes calls between the host and the temple's runtime, its entry and its open screen. What
 * concerns the screen goes through the runtime's weak gameLayer, which is tested at each call
 * because the player can close the screen while gems are still flying. Rewards and the pickaxe
 * animation do not need the screen.
 */
#include "src/activity_lib/temple/temple_system.h"

#include "src/activity_lib/pages/base_entry.h"
#include "src/activity_lib/pages/effects.h"
#include "src/activity_lib/temple/temple_game_layer.h"

namespace actlib {

HiddenTempleSystem* HiddenTempleSystem::create(const std::string& path)
{
    return assemble<HiddenTempleSystem, HTempleRunTime, HTempleConf, HTempleUserData>(path);
}

void HiddenTempleSystem::showEfxWhileCollectingRes(int count, bool doubled, Done done)
{
    runtime->syncBotsWithNetworkTime();
    // Without an entry there is nothing to animate, so done runs at once and doAfterResCollected
    // is skipped.
    if (const vestra::RefPtr<ALBaseEntry> entry = runtime->entry)
        entry->showCollectAnim(count, doubled, vestra::guard(this, [this, done] { doAfterResCollected(done); }));
    else
        callIfSet(done);
}

void HiddenTempleSystem::claimReward(const RewardPairs& rewards, Done done)
{
    runtime->showClaimPage(runtime->conf->getPageResName("collectPage"), rewards, std::move(done));
}

vestra::Node* HiddenTempleSystem::getTopEffectNode() const
{
    return temple().gameLayer ? temple().gameLayer->getTopEffectNode() : nullptr;
}

float HiddenTempleSystem::getTargetScale(int instanceId) const
{
    const vestra::Node* target = targetNode(instanceId);
    return target ? target->getScaleX() : 0;
}

// The null target of a closed screen is passed on as it is, and worldPlaceOf has to cope with it.
vestra::Vec2 HiddenTempleSystem::getTargetWorldPosition(int instanceId) const { return worldPlaceOf(targetNode(instanceId)); }

void HiddenTempleSystem::onCollected(int instanceId)
{
    if (temple().gameLayer)
        temple().gameLayer->onCollected(instanceId);
}

void HiddenTempleSystem::setQuickPassButton(bool isShown)
{
    if (temple().gameLayer)
        temple().gameLayer->setQuickPassButton(isShown);
}

vestra::Node* HiddenTempleSystem::targetNode(int instanceId) const
{
    return temple().gameLayer ? temple().gameLayer->getTargetNode(instanceId) : nullptr;
}

}
