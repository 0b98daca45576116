// The entry to the lives. It owns their record, the bar and the popup, and makes a gift to a player who is at the floor.
#pragma once

#include "src/marbo_proj/features/features.h"
#include "src/marbo_proj/lives/life_bar.h"
#include "src/marbo_proj/lives/more_lives_popup.h"

namespace z5 {

class LifeSystem {
public:
    static LifeSystem* getInstance();
    LifeSystem();
    ~LifeSystem();
    static void destroyInstance(); // Ends the screens and the gift, and forgets the host. The record stays: others point to it.

    Inf_data_life* getDataInterface(LifeDelegate* host); // Without a host the record loads itself.
    void setDelegate(LifeDelegate* host) { data.delegate = host; }
    void setLeastLifeCountsZero() { data.setLeastLifeToZero(); }

    // --- Screens ------------------------------------------------------------------------------------------------------
    void showLifeBar(vestra::Node* parent);
    void updateLifeBar() { bar.refresh(); }
    void destoryLifeBar() { bar.remove(); }
    vestra::Vec2 getBarWorldPos() const { return bar.worldCentre(); }
    void showMoreLifeLayer(vestra::Node* parent) { popup.open(parent); }
    void updateLifeCoins() { popup.showCoins(); }

    // --- The count ----------------------------------------------------------------------------------------------------
    LifeInfo getLifeInfo();
    int getLifeCounts() { return data.getLife(Item::count); }
    void addLifeCounts(int delta);
    void addFullLifeCount() { data.setLife(Item::count, getMaxLifeCounts()); }
    int getMaxLifeCounts() { return data.getLife(Item::maxCount); }
    void setMaxLifeCounts(int count) { data.setLife(Item::maxCount, count); }
    void setMaxLifeCountsDefault() { data.setLifeMaxCountsDefault(); }
    int getDonateLifeCount() { return data.getLife(Item::freeLives); }
    void addDonateLifeCounts(int delta) { data.addLife(Item::freeLives, delta); }

    // --- Times, in seconds --------------------------------------------------------------------------------------------
    int getNextLifeTime() { return data.getLife(Item::secondsToNextLife); }
    std::string getNextLifeTimeString() { return data.getNextLifeTimeString(); }
    void setRecoverLifeTime(int seconds) { data.setLife(Item::recoverySeconds, seconds); }
    void setRecoverLifeTimeDefault() { data.setLifeRecoverTimeDefault(); }
    int getInfinityLifeTime() { return data.getLife(Item::unlimitedSeconds); }
    std::string getInfinityLifeTimeString() { return data.getInfinityTimeString(); }
    void addLifeTime(int seconds) { data.addLife(Item::unlimitedSeconds, seconds); }
    void clearInfinityLifeTime() { data.setLife(Item::unlimitedSeconds, 0); }

private:
    using Item = Impl_data_life::ItemType;

    void onBarTapped();
    void scheduleSendGiftLife();

    Impl_data_life data;
    LifeBar bar { data };
    MoreLivesPopup popup { data };
};

using LifeControl = LifeSystem;

}
