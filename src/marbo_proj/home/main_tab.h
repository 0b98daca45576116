// The home tab. It owns the home page and the adapters that live on it, and hands them the events of the application.
#pragma once

#include "src/marbo_proj/home/main_tab_layout.h"
#include "src/marbo_proj/home/rating_popup.h"
#include "src/marbo_proj/home/task_handler.h"

namespace z5 {

class z5ActvityAdapter;
class z5GameAdapter;
class z5KivCompsAdapter;

// Owns the adapters and is their only link to the module steps. They are null until
// createSubSystems(), so nothing but that call and the layout's methods may come before it.
class z5MainTab : public z5Module, public IMainTabFeature {
public:
    // Both are defined in the source file, where the adapters are complete types. A unique_ptr
    // cannot delete a type that is only declared, as three of them are above.
    z5MainTab();
    ~z5MainTab() override;

    void createSubSystems(bool replayMode) override;
    void prepareData() override;
    void setUp() override;
    std::vector<std::string> getPreloadRes() override;
    z5HomeNodes createLayout(vestra::Node* homePage) { return layout.createLayout(homePage); }
    void setPosNodes(const z5PosNodes& nodes) override;
    void preparePurchase() override;
    // Unlike a tab change, this reaches the game adapter alone.
    void onSceneChange(z5SceneType from, z5SceneType to) override;
    void onTabChange(z5NavTabType from, z5NavTabType to) override;
    void hideAllNodes() { layout.hideAllNodes(); }
    void showAllNodes() { layout.showAllNodes(); }

    // --- IMainTabFeature ----------------------------------------------------------------------------------------------
    std::string getNodeLeakLog() override { return layout.getLeakLog(); }
    // The callback is moved through to the layout, so nothing of it stays here.
    void createOrUpdatePropFlyLayer(Done gone) override { layout.createOrUpdatePropFlyLayer(std::move(gone)); }
    void showRatedStarLayer(Done done) override;
    void flyCoin(z5RC_GiveCoinAnamteParam flight) override;
    void flyProps(z5RC_GivePropsAnamteParam flight) override;
    void showRewardCollectAni_Complex(
        z5GameEventPlacement, vestra::Node* parent, std::vector<z5CollectRewardParams>, CollectCallbacks) override;
    void showRewardCollectAni_Default(
        z5GameEventPlacement, vestra::Node* parent, std::map<std::string, int>, CollectCallbacks) override;
    bool isRunAppDidLaunchTasks() override { return tasks.isRunAppDidLaunchTasks(); }
    bool isRunGameQuitTasks() override { return tasks.isRunGameQuitTasks(); }

private:
    void _connectEvents();
    void _onRewardGotSliently(const UserDataEvent::RewardGotSliently& reward);

    // Held by value and thus usable before createSubSystems(). It is a module as well and takes
    // part in onTabChange().
    z5MainTabLayout layout;
    z5MainTabTaskHandler tasks;
    RatingPopup rating;
    // Weak, because the navigator's node tree owns the popups and this tab must not keep them
    // alive.
    vestra::Weak<vestra::Node> popupNode;

    // Plain modules here, since beyond the common steps they are reached through their features.
    std::unique_ptr<z5Module> settings, coins, lives;
    // These three keep their own types, because this class calls methods on them that z5Module
    // does not have.
    std::unique_ptr<z5KivCompsAdapter> rewards;
    std::unique_ptr<z5ActvityAdapter> activities;
    std::unique_ptr<z5GameAdapter> game;
};

}
