// The stars of won levels fill a chest. A full one opens, and the stars that are left over go into the next.
#pragma once

#include "platform/engine/object/callbacks.h"
#include "src/activity_lib/star_chest/star_chest_rules.h"
#include "src/activity_lib/star_chest/star_chest_view.h"

class StarChestDelegate {
public:
    // Calls `claimed` in the frame in which it pays the rewards, and `done` when they have been shown.
    virtual void onOpenChest(const std::map<std::string, int>& rewards, actlib::Done claimed, actlib::Done done) = 0;
    virtual void onUpgradeLevel(int /*level*/) { }
    virtual void onShowEntrance() = 0;
    virtual void onHideEntrance() = 0;
    virtual void unloadWindowRes() = 0;
    virtual void onMainPageCollectStarAniFinished() = 0; // Once for every collectStar().
    virtual void mainPageShowPropFlyMask() = 0;
    virtual bool isComboEnabled() = 0;

protected:
    ~StarChestDelegate() = default;
};

class StarChestSystem {
public:
    explicit StarChestSystem(StarChestDelegate& delegate);

    void setNodes(const StarChestSystemNodes& nodes) { view.setNodes(nodes); }
    void showEntranceButton();
    void removeEntry();

    // The stars are stored before this returns. Without any, it still opens the full chests that a kill has left.
    void collectStar(int stars);

    // 1 when this level, or one more like it, fills the chest; 2 when two more do; otherwise 0. Stars of earlier levels may
    // still wait to be collected.
    int hasRewardUnlock(int stars, int waitingStars = 0) const;

    const StarChestSavedData& savedData() const { return saved; }

private:
    int need() const { return StarChestLevelConfig::starsNeeded(saved.level, delegate.isComboEnabled()); }
    void _tryOpenChestRecursively();
    void openChest();
    void showNextChest();

    StarChestDelegate& delegate;
    StarChestSavedData saved;
    StarChestViewCtrl view;
    vestra::Lifetime lifetime;
};
