// Lies over the board, shows the steps of the tutorial, and keeps touches from the board that a step does not want.
#pragma once

#include "src/kivutils/script_scene.h"
#include "src/tullo/views/board_views.h"

namespace tullo {

class TutorialGuideView final : public ITutorialGuideView {
public:
    static TutorialGuideView* create() { return vestra::createWith<TutorialGuideView>(&TutorialGuideView::init); }
    bool init() override;

    void setGuideStep(const GuideStep& step) override;
    void setClickDelegate(std::function<bool(vestra::Vec2 point)> delegate) override { blocks = std::move(delegate); }
    void setDisableNodes(bool disabled) override { nodesDisabled = disabled; }
    bool isOpenAt(vestra::Vec2 point) const; // whether a touch there passes the guide, whatever its step

private:
    void showScene(const std::string& file);
    bool keepsFromBoard(vestra::Vec2 point) const;

    kivutils::ScriptScene scene;
    std::string fileName;
    std::function<bool(vestra::Vec2)> blocks;
    std::vector<vestra::Weak<vestra::Node>> openNodes; // touches on them go through
    bool nodesDisabled = false;
};

}
