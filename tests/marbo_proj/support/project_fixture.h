// A new player on a stage, with the content package. The game can be launched in it, killed, and launched again.
#pragma once

#include "platform/engine/file/user_defaults.h"
#include "src/marbo_proj/ads/sdk_services.h"
#include "src/marbo_proj/features/events.h"
#include "src/marbo_proj/features/features.h"
#include "src/marbo_proj/services/data_center.h"
#include "tests/support/package.h"
#include "tests/support/touch_stage.h"

#include <filesystem>
#include <unistd.h>

namespace z5 {

// Registers itself for the interface, as long as it lives.
template <typename Interface> struct Registered : Interface {
    Registered() { enter(); }
    void enter() { FeatureLocator::getInstance()->addFeature<Interface>(this); } // Again after a kill, or to replace another.
};

// Keeps what is reported, a line each.
struct RecordedStatistics : Registered<IStatisticsService> {
    void customInt(int index, int value) override;
    void updatePropNum(int placement, int item, int count, int level, const Items& linked) override;
    void purchase(int placement, int serial, float dollars, int level, const Items& linked) override;
    void levelStart(int group, int level) override;
    void levelEnd(const LevelEndReport& report) override;

    std::vector<std::string> lines;
};

// Keeps the pages that were asked for, and lets the test decide how an ad ends.
struct RecordedAds : Registered<IAdService> {
    void setBannerVisible(bool visible) override { isBannerVisible = visible; }
    void showInterstitial(const std::string& page, Outcome shown, Outcome notShown) override { showVideo(page, shown, notShown); }
    bool hasVideo(const std::string&) override { return isVideoReady; }
    void showVideo(const std::string& page, Outcome rewarded, Outcome failed) override;

    bool isVideoReady = true, isBannerVisible = false;
    std::vector<std::string> pages;
    Outcome succeed, fail;
};

class ProjectFixture : public TouchStage {
protected:
    ProjectFixture();
    ~ProjectFixture() override;

    void joinGroup(int group); // Before the first launch.
    void launch(std::optional<int> level = {}); // Returns when the loading screen has gone.
    void kill(); // Nothing more is stored, and everything in memory is lost.
    void becomeNewPlayer();

    static vestra::UserDefaults& stored() { return *vestra::UserDefaults::getInstance(); }

    // Many activities open by themselves on the home page, so they have no entry and no popup
    // unless a test allows them before its launch.
    bool allowsOffers = false;
    std::string allowedOffer; // Allows only the one of this name in "actConf.json".
    void replaceFile(const std::string& name, const std::string& text); // Of the package, until the player is a new one.

    ContentPackage package;

private:
    void keepOffersAway();

    std::unique_ptr<vestra::KeyValueSpace> storage;
    const std::string dataFolder = testing::TempDir() + "project_test_" + std::to_string(getpid()) + "/";
};

}
