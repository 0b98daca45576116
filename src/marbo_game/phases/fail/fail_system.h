// Counts the revives of an attempt at a level, and owns the screen of a lost level.
#pragma once

#include "src/kivutils/script_scene.h"
#include "src/marbo_game/phases/phase_delegate.h"
#include "src/marbo_game/phases/phase_record.h"

namespace z5 {

enum class FailSysReliveType { enhance, refresh, time };

class FailDelegate : public PhaseDelegate {
public:
    virtual void onClickRetryButton() = 0;
    virtual void onClickQuitButton() = 0;
    virtual void sendRelivePopCounts(FailSysReliveType type, int total) = 0;
};

class Imp_data_fail : public PhaseRecord {
public:
    Imp_data_fail();

    int getNowLevelCounts() const { return nowlevelCounts; }
    void setNowLevelCounts(int level) { change(nowlevelCounts, level); }
    int getReliveCounts() const { return reliveCounts; }
    void setReliveCounts(int count) { change(reliveCounts, count); }
    int addRelivePopCounts(FailSysReliveType type); // Returns the new total.

    int getPurchaseBannerWeight() const { return purchaseBannerWeight; }
    void addPurchaseBannerWeight() { change(purchaseBannerWeight, purchaseBannerWeight + 1); }
    void resetPurchaseBannerWeight() { change(purchaseBannerWeight, 0); }

private:
    int nowlevelCounts = 0; // The level that the revives belong to.
    int reliveCounts = 0;
    int failCounts = 0; // It is stored and restored, and nothing changes it.
    int enhanceAllCounts = 0, refreshAllCounts = 0, timeAllCounts = 0; // The revives of each type that were ever offered.
    int purchaseBannerWeight = 3;
};

class FailSystem {
public:
    explicit FailSystem(FailDelegate& delegate) : delegate(delegate) { record.setDelegate(&delegate); }

    Imp_data_fail& getDataInterface() { return record; }
    void setNodes(vestra::Node* windowParent) { parent = windowParent; }

    int getReliveCounts() const; // A higher level than the last one starts at 0.
    void addReliveCounts();
    void clearReliveCounts() { record.setReliveCounts(0); }
    void addRelivePopCounts(FailSysReliveType type) { delegate.sendRelivePopCounts(type, record.addRelivePopCounts(type)); }

    void createWindow();
    void destoryWindow();

private:
    FailDelegate& delegate;
    Imp_data_fail record;
    vestra::Weak<vestra::Node> parent;
    kivutils::ScriptScene window;
};

}
