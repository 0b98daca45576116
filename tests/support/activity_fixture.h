// For the tests of an activity: a clock that stands still, an empty store, a network, and a host that keeps what it is given.
#pragma once

#include "platform/engine/file/user_defaults.h"
#include "src/activity_lib/framework/base_system.h"
#include "tests/support/screen_test.h"

#include <optional>

// An activity's own fake derives from this and from the activity's delegate.
class FakeActivityHost : public virtual actlib::ALBaseDelegate {
public:
    FakeActivityHost(); // Puts its nodes on the running scene.
    ~FakeActivityHost() override;

    bool addEntry(vestra::Node* entry) override;
    void entryRemoved(vestra::Node*) override { slot->removeAllChildren(); }
    vestra::Node* getActivityScene() override { return pages; }
    vestra::Size getDesignResolutionSize() override { return pages->getContentSize(); }
    int getMaxLvId() override { return level; }
    bool canBeginNewCircle() override { return allowsCycle; }
    void roundStarted() override { events.emplace_back("roundStarted"); }
    void roundEnded() override { events.emplace_back("roundEnded"); }
    void beforeCycleEnded() override { events.emplace_back("beforeCycleEnded"); }
    void cycleEnded() override { events.emplace_back("cycleEnded"); }
    void behavStat(const std::string&, int kind, int value) override { statistics.emplace_back(kind, value); }
    void needUpdate(bool) override { }
    void needUpdateForCollect(bool) override { }
    void needUpdateForPopUp(bool) override { }
    void giveReward2MetaGame(const std::string& kind, int count, int minutes) override;
    void giveReward2Coin(const vestra::Vec2&, int count, actlib::Done landed) override; // They land after half a second.
    void giveReward2Life(int minutes) override { giveReward2MetaGame("life", 0, minutes); }
    void giveReward2RewardDouble(int minutes) override { giveReward2MetaGame("reward_double", 0, minutes); }
    void giveRewardSilently(const std::string& kind, const std::string& count) override { given.push_back(kind + ':' + count); }
    vestra::Node* getNd4MetaGame() override { return slot; }
    vestra::Node* getNd4Life() override { return slot; }
    void userWantToBuy(
        const std::string& productId, const std::string&, int, int, actlib::Done done, actlib::Done failed) override;
    void playMetaGame() override { events.emplace_back("playMetaGame"); }
    std::string getUserName() override { return "You"; }
    int getUserPictureId() override { return -1; }
    int getUserPictureSize() override { return 192; }
    void fetchPictureIds(std::vector<int>& ids) override { ids = { 0, 1, 2, 3 }; }
    std::string getPictureName(int id) override { return "pu_avatar_pattern_" + std::to_string(id + 2) + ".webp"; }
    std::string getPicturesPlist() override { return "guild_personal_icon.plist"; }

    int level = 100;
    bool allowsCycle = true, hasRoomForEntry = true, purchasesSucceed = true;
    std::vector<std::string> given; // As "coin:50" or "life:30m".
    std::vector<std::string> events; // The names of the calls above, and "buy PRODUCT".
    std::vector<std::pair<int, int>> statistics;
    const vestra::RefPtr<vestra::Node> slot = vestra::Node::create(), pages = vestra::Node::create();
};

// The clock starts on Wednesday, 2026-03-04, at noon in UTC. Frames move it on.
class ActivityTest : public ScreenTest {
protected:
    void SetUp() override;
    void TearDown() override;

    static actlib::Stamp localStamp(const std::string& dateAndTime); // "2026-03-04 12:00", with or without seconds.
    static void setClock(const std::string& dateAndTime) { os::clock::freeze(static_cast<double>(localStamp(dateAndTime))); }
    static void skip(double seconds) { os::clock::shiftWall(seconds); } // Without frames.
    static void useZone(const char* zone); // As in TZ: "CET-1CEST,M3.5.0,M10.5.0/3".

    void becomeNewPlayer(); // Empties the store.
    std::string writeFile(const std::string& name, const std::string& text); // Gives its path. It is deleted after the test.

    bool isOnline = true, hasNetworkTime = true; // That is the same as the clock's.
    bool isDateConfirmed = false;

private:
    std::unique_ptr<vestra::KeyValueSpace> store;
    std::optional<std::string> zoneBefore;
    std::vector<std::string> files;
};
