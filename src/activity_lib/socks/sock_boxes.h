// The three gift boxes on the sock race's track. Towards that track this class is the host.
#pragma once

#include "src/activity_lib/clover/clover_runtime.h"
#include "src/activity_lib/socks/socks_data.h"

namespace actlib {

class CTSockDelegateImpl : public CloverTreasureDelegate {
public:
    CTSockDelegateImpl(ALBaseRuntime& race, SocksUserData& saved, CTCtlRuntime& track)
        : race(race)
        , saved(saved)
        , track(track) { }

    void countReachedBoxes(); // Socks that wait for the track count too.
    RewardPairs takeReachedBoxes(); // Opens all that are left. Give what was in them in the same batch.
    void refreshBox();
    void closeBubble(int keep); // Of all boxes but that one.

    void topBarOnSubNotifyDevelopment(const std::string& name, const ScriptScene& embedded) override;

    // --- What the track gets from the race's host ---------------------------------------------------------------------
    void giveRewardSilently(const std::string& kind, const std::string& count) override
    {
        race.giveSilently({ { kind, count } });
    }
    vestra::Size getDesignResolutionSize() override { return race.delegate->getDesignResolutionSize(); }
    void behavStat(const std::string& name, int kind, int value) override { race.delegate->behavStat(name, kind, value); }

    // --- What an embedded track has no use for ------------------------------------------------------------------------
    bool addEntry(vestra::Node*) override { return false; }
    void entryRemoved(vestra::Node*) override { }
    int getMaxLvId() override { return 1; }
    bool canBeginNewCircle() override { return true; }
    void roundStarted() override { }
    void roundEnded() override { }
    void beforeCycleEnded() override { }
    void cycleEnded() override { }
    void needUpdate(bool) override { }
    void needUpdateForCollect(bool) override { }
    void needUpdateForPopUp(bool) override { }
    void giveReward2MetaGame(const std::string&, int, int) override { }
    void giveReward2Coin(const vestra::Vec2&, int, Done) override { }
    void giveReward2Life(int) override { }
    void giveReward2RewardDouble(int) override { }
    vestra::Node* getNd4MetaGame() override { return nullptr; }
    vestra::Node* getNd4Life() override { return nullptr; }
    void userWantToBuy(const std::string&, const std::string&, int, int, Done, Done) override { }
    void playMetaGame() override { }
    std::string getUserName() override { return {}; }
    int getUserPictureId() override { return -1; }
    int getUserPictureSize() override { return 1; }
    void fetchPictureIds(std::vector<int>&) override { }
    std::string getPictureName(int) override { return {}; }
    std::string getPicturesPlist() override { return {}; }

private:
    struct BoxScenes {
        ScriptScene box, bubble;
    };

    void bindBox(int box, const ScriptScene& scene);
    void bindBubble(int box, const ScriptScene& scene);
    void createRewardOnPos(int box, const ScriptCall& call) const;
    void openBox(int box, vestra::Node* node);
    const char* stateOf(int box) const;
    StepParams paramsOf(int box) const { return track.trackConf().getBoxParams(box); }

    ALBaseRuntime& race; // It owns this object and the other two.
    SocksUserData& saved;
    CTCtlRuntime& track;
    std::array<BoxScenes, sockBoxCount> scenes;
};

}
