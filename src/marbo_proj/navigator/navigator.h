// Owns the tab bar and the tabs, walks them through their life cycle, and switches between the home scene and a level.
#pragma once

#include "src/marbo_proj/features/events.h"
#include "src/marbo_proj/features/features.h"
#include "src/marbo_proj/features/module.h"
#include "src/marbo_proj/navigator/navigator_layout.h"

namespace z5 {

class z5MainTab;

class z5Navigator : public z5Module, public INavigatorFeature {
public:
    explicit z5Navigator(vestra::Node* scene);
    ~z5Navigator() override;

    // --- The launcher calls these, in this order ----------------------------------------------------------------------
    void createSubSystems(bool replayMode) override;
    void prepareData() override;
    void setUp() override;
    std::vector<std::string> getPreloadRes() override;
    void enterNavigatorScene();

    void applicationDidEnterBackground();
    void applicationWillEnterForeground();

    // --- INavigatorFeature --------------------------------------------------------------------------------------------
    z5SceneType getSceneType() override { return sceneType; }
    std::string getNodeLeak() override { return layout.getNodeLeak(); }
    void jumpToTab(z5NavTabType newTab) override { layout.jumpToTab(newTab); }
    void runCollectAni(z5NavTabType ofTab) override { layout.runCollectAni(ofTab); }
    void refreshTipCount(z5NavTabType ofTab, int red, int green) override { layout.refreshTipCount(ofTab, red, green); }
    void setTabsVisible(bool visible) override { layout.setTabsVisible(visible); }
    void openTouchShield() override { layout.openTouchShield(); }
    void closeTouchShield() override { layout.closeTouchShield(); }

private:
    void createNodes();
    void changeScene(z5SceneType newType);
    void changeTab(z5NavTabType from, z5NavTabType to);
    void _onGameEnter();
    void _onGameQuit();

    vestra::Weak<vestra::Node> scene;
    bool isReplay = false;
    bool isFirstEnterDone = false;
    z5SceneType sceneType = z5SceneType::none;
    z5NavTabType tab = z5NavTabType::none; // The bar keeps its own while a level is shown.

    z5NavigatorLayout layout;
    std::unique_ptr<z5MainTab> mainTab;
    std::unique_ptr<z5Module> cardTab, guildTab, storeTab; // The rank page belongs to the guild tab.
};

}
