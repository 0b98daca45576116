// The tab bar's scene: five buttons with their badges, the touch shield, and the anchors of all pages and popups.
#pragma once

#include "src/kivutils/scene_anchors.h"
#include "src/marbo_proj/features/navigation.h"
#include "src/marbo_proj/features/pos_nodes.h"

namespace z5 {

class z5NavigatorLayout {
public:
    static std::vector<std::string> getPreloadRes() { return { "Z5P_导航页模块_图片资源.plist" }; }
    void show(vestra::Node* scene); // Until then everything below does nothing.
    z5NavigatorNodes getPosNodes() const;

    z5NavTabType getNowTabType() const { return tab; }
    void changeTabTo(z5NavTabType newTab); // For a bar that shows the new tab already.
    void jumpToTab(z5NavTabType newTab);
    void refreshTipCount(z5NavTabType ofTab, int red, int green);
    void runCollectAni(z5NavTabType ofTab);
    void setTabsVisible(bool visible);
    void openTouchShield();
    void closeTouchShield();

    void hideAllNodes() { anchors.hideAll(); }
    void showAllNodes() { anchors.showAll(); }
    std::string getNodeLeak() const { return anchors.childrenLeft(); }

    std::function<void(z5NavTabType from, z5NavTabType to)> onTabChange;

private:
    z5NavTabType tab = z5NavTabType::home;
    kivutils::SceneAnchors anchors;
    kivutils::ScriptScene bar;
};

}
