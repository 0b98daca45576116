/*
 * Plays tutorial steps as timelines of a script scene and decides for each touch whether the board
 * gets it. setGuideStep opens a scene when the file changes, and calls from its script hand over
 * the nodes that let touches through. A touch elsewhere goes to the delegate, whose answer decides
 * whether it is kept; without a delegate it passes.
 */
#include "src/tullo/views/tutorial_guide_view.h"

#include "platform/engine/input/event_dispatcher.h"
#include "platform/engine/object/callbacks.h"
#include "platform/engine/scene/director.h"
#include "src/tullo/assert.h"
#include "src/tullo/play/guide/guide_config_loader.h"

#include <algorithm>

namespace tullo {

using vestra::Vec2;

bool TutorialGuideView::init()
{
    vestra::Director* director = vestra::Director::getInstance();
    setContentSize(director->getVisibleSize());
    auto* touches = vestra::TouchListener::create();
    touches->setSwallowTouches(true);
    touches->onTouchBegan = [this](vestra::Touch* touch, vestra::Event*) { return keepsFromBoard(touch->getLocation()); };
    director->getEventDispatcher()->addListener(touches, this);
    return true;
}

void TutorialGuideView::setGuideStep(const GuideStep& step)
{
    setVisible(true);
    if (!step.fileName.empty() && step.fileName != fileName)
        showScene(step.fileName);
    if (!tlo_assert(static_cast<bool>(scene), "layer is null"))
        return;
    for (const auto& [name, value] : step.params) {
        // For this one param, -1 means the middle: a width of 750 gives the text 375.000000.
        const bool isMiddle = name == "P-提示位置X" && value == "-1";
        scene.set(name, isMiddle ? std::to_string(getContentSize().width / 2) : value);
    }
    scene.run(step.timeline);
}

void TutorialGuideView::showScene(const std::string& file)
{
    // The old nodes are forgotten before the new scene opens, because its script calls fill the
    // list again.
    scene.close();
    openNodes.clear();
    fileName = file;
    auto onBound = [this](const kivutils::ScriptCall& call) { openNodes.emplace_back(call.node); };
    scene = kivutils::ScriptScene::open(this, file, { { "绑定按钮区域", vestra::guard(this, onBound) } });
    scene.run("初始化");
}

bool TutorialGuideView::isOpenAt(Vec2 point) const
{
    return !nodesDisabled && std::ranges::any_of(openNodes, [point](const auto& node) {
        // The point is converted into the node's own space, where its area starts at zero. Nodes
        // that are gone are skipped.
        return node && vestra::Rect({}, node->getContentSize()).containsPoint(node->convertToNodeSpace(point));
    });
}

bool TutorialGuideView::keepsFromBoard(Vec2 point) const
{
    const auto delegate = blocks; // it may bring the next step
    return !isOpenAt(point) && delegate && delegate(point);
}

}
