// The home page's scene: its anchors, the background of the season, and the mask behind flying rewards.
#pragma once

#include "src/kivutils/scene_anchors.h"
#include "src/marbo_proj/features/features.h"
#include "src/marbo_proj/features/module.h"

namespace z5 {

class z5MainTabLayout : public z5Module {
public:
    z5HomeNodes createLayout(vestra::Node* homePage);
    void onTabChange(z5NavTabType from, z5NavTabType to) override;
    void createOrUpdatePropFlyLayer(Done gone); // A second call takes the mask over from the first.

    void hideAllNodes() { anchors.hideAll(); }
    void showAllNodes() { anchors.showAll(); }
    std::string getLeakLog() const { return anchors.childrenLeft(); }

private:
    z5HomeNodes getLayoutNodes() const;
    void createOrUpdateBackground();
    void destoryBackground();
    void destoryPropFlyLayer() { mask.close(); }

    kivutils::SceneAnchors anchors;
    kivutils::ScriptScene page, mask;
    vestra::Weak<vestra::Node> background;
    std::string backgroundPicture;
};

}
