// The hidden temple: the player digs for the gems that open its gates, and each gate gives a box. The host runs the dig game,
// and passes on to this system what the open screen must know of it.
#pragma once

#include "src/activity_lib/framework/base_system.h"
#include "src/activity_lib/temple/temple_runtime.h"

namespace actlib {

class HiddenTempleSystem : public ALBaseSystem {
public:
    static HiddenTempleSystem* create(const std::string& path);

    void showEfxWhileCollectingRes(int count, bool doubled, Done done); // Pickaxes fly to the entry.
    void claimReward(const RewardPairs& rewards, Done done);
    bool isWithoutEntry() const { return !runtime->entry; }
    void setIsEntryShowKivTips(bool isShown) { temple().saved().setIsEntryShowKivTips(isShown); }
    void setParentNode(vestra::Node* node) { temple().parentNode = node; }
    void parentNodeRemoved() { } // The screen leaves with its parent.

    int getStage() const { return temple().saved().getStage(); }
    const std::string& getLevelFile() const { return temple().currentStage().level; }
    bool isInLastStage() const { return getStage() == temple().stageConf.getStageCount(); }
    bool isDugUp() const { return getStage() > temple().stageConf.getStageCount(); }
    bool isPlayedGuide() const { return temple().saved().isPlayedGuide(); }
    void setIsPlayedGuide(bool isPlayed) { temple().saved().setIsPlayedGuide(isPlayed); }
    void reset() { runtime->userData->reset(); }

    // --- While the screen is closed these do nothing, and give 0 ------------------------------------------------------
    vestra::Node* getTopEffectNode() const;
    float getTargetScale(int instanceId) const;
    vestra::Vec2 getTargetWorldPosition(int instanceId) const;
    void onCollected(int instanceId);
    void setQuickPassButton(bool isShown);

private:
    HTempleRunTime& temple() const { return static_cast<HTempleRunTime&>(*runtime); }
    vestra::Node* targetNode(int instanceId) const;
};

}
