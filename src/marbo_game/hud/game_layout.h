// The level's screen: its background, and the anchors at which the modules put their scenes. It is loaded once, and then
// shown and hidden.
#pragma once

#include "src/kivutils/scene_anchors.h"
#include "src/marbo_game/common/level_module.h"
#include "src/marbo_game/hud/picture_prefetch.h"

namespace z5 {

class z5GameLayout {
public:
    ~z5GameLayout();
    static std::string getKivFileName(); // for the player's group

    void createLayout(vestra::Node* root); // also tells the board's configuration where the middle between the bars is
    LevelNodes getPosNodes(const z5GameSystemNodes& hostNodes) const;
    vestra::Node* getWindowParent() const { return anchors.get("弹窗层定位点"); }

    void show(const std::string& background);
    void setBarVisible(bool visible) const;
    void destoryGameView() const;
    void showUnreadableNotice();

    std::string getLeakNodesLog() const { return anchors.childrenLeft(); }

private:
    std::optional<float> centringOffset(const std::string& anchorSuffix) const;

    vestra::Weak<vestra::Node> parent;
    kivutils::SceneAnchors anchors;
    kivutils::ScriptScene scene, notice;
    PicturePrefetch prefetch;
};

}
