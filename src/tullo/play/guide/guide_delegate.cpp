/*
 * Connects the tutorial guide with the board: it holds one bag on level 1, marks the bottles that
 * fit on level 2 outside bag mode, and delays tips. When the bag pauses, the guide advances; the
 * actions that reach onAction() then move the bag to the effect layer or put it back and let it
 * run on. The view, the guide and the controllers are only borrowed and must outlive this object.
 */
#include "src/tullo/play/guide/guide_delegate.h"

#include "platform/engine/action/composite_actions.h"
#include "platform/engine/action/instant_actions.h"
#include "platform/engine/action/interval_actions.h"
#include "src/kivutils/node_parent.h"
#include "src/tullo/config/game_config_loader.h"

namespace tullo {
namespace {

// Separate keys let a tip be cancelled without stopping the timer that advances the bag's step.
constexpr char kShowTipsDelay[] = "showTipsDelay";
constexpr char kPackageTipsDelay[] = "packageTipsDelay";
constexpr float tipSeconds = 2;

constexpr int bagLevel = 1; // teaches the bags
constexpr int markerLevel = 2; // of the plain mode: shows where a colour fits
constexpr int guidedBagId = firstPackageBagId;

// The actions that a step of the guide can ask for.
constexpr int showBagAction = 1, releaseBagAction = 2;

}

GuideDelegate::GuideDelegate(int level, const SortController& bottles, const PackageBagAreaController* bags,
    const vestra::Lifetime& life, IGameView* gameView, TutorialGuideManager& guide)
    : level(level)
    , bottles(bottles)
    , bags(bags)
    , gameView(gameView)
    , guide(guide)
{
    if (PackageBagController* bag = bags && level == bagLevel ? bags->getController(guidedBagId) : nullptr) {
        bag->setPauseEnable(true);
        bag->setPauseCallback(life.guard([this] { onBagPaused(); }));
    }
}

GuideDelegate::~GuideDelegate()
{
    // The scheduled callbacks can hold this object, so they must not remain on the view after it
    // is gone.
    if (!gameView)
        return;
    gameView->unschedule(kShowTipsDelay);
    gameView->unschedule(kPackageTipsDelay);
}

void GuideDelegate::onAction(int action)
{
    if (!bags)
        return;
    if (action == showBagAction)
        showBag();
    else if (action == releaseBagAction)
        releaseBag();
}

void GuideDelegate::onBagPaused()
{
    guide.gotoNextStep();
    if (guide.getCurrentStepIndex() < 0) // without a further step, nothing else releases the bag
        releaseBag();
}

void GuideDelegate::showBag()
{
    vestra::Node* layer = gameView->getSwapEffectLayer();
    kivutils::changeNodeParent(guide.getGuideView(), layer);
    if (PackageBagController* bag = bags->getController(guidedBagId))
        kivutils::changeNodeParent(bag->getView(), layer);
    guide.getGuideView()->setDisableNodes(true);
    // The step is remembered because the guide may move on during the two seconds: if step 3 was
    // captured and step 4 is current, the timer does nothing.
    gameView->scheduleOnce(
        [this, step = guide.getCurrentStepIndex()](float) {
            if (guide.getCurrentStepIndex() == step)
                guide.gotoNextStep();
        },
        tipSeconds, kPackageTipsDelay);
}

void GuideDelegate::releaseBag()
{
    guide.getGuideView()->setDisableNodes(false);
    guide.resetView();
    if (PackageBagController* bag = bags->getController(guidedBagId)) {
        kivutils::changeNodeParent(bag->getView(), gameView->getPackageBagNode(0));
        // Pausing is switched off before the animation resumes, so that the bag is not held again.
        bag->setPauseEnable(false);
        bag->resumeAnim();
    }
    vestra::Node* layer = gameView->getSwapEffectLayer();
    layer->stopAllActions(); // Whoever asks for the layer darkens it.
    layer->runAction(vestra::Sequence::create(vestra::FadeTo::create(0.2F, 0), vestra::Hide::create()));
}

void GuideDelegate::onPackageFinished()
{
    // Only the second finished bag advances the guide; a third makes the count 3 and changes
    // nothing.
    if (level == bagLevel && ++packageFinishedCount == 2)
        guide.gotoNextStep();
}

void GuideDelegate::onBoardItemSelectChanged(int id, ActionState state)
{
    // Comes before the level check, so a change of selection drops a waiting tip on every level.
    gameView->unschedule(kShowTipsDelay);
    if (level != markerLevel || GameConfigLoader::getInstance().isBagMode())
        return;
    if (state == ActionState::SELECTED)
        showMarkers(id);
    else
        guide.showGuideStep({ .timeline = "清除所有对错提示" });
}

void GuideDelegate::showMarkers(int selectedId)
{
    const BoardItemController* selected = bottles.getController(selectedId);
    if (!selected)
        return;
    const ColorId color = selected->getModel()->getTopItemColor();
    int number = 0;
    for (const auto& bottle : bottles.getBoardItemControllers()) {
        if (bottle.get() == selected || !bottle->getView())
            continue;
        const vestra::Size size = bottle->getModel()->getSize();
        // The point is in the bottle's own coordinates: for a size of 100 by 300 it is (50, 380),
        // centred and 80 above the top.
        const vestra::Vec2 point = bottle->getView()->convertToWorldSpace({ size.width * 0.5F, size.height + 80 });
        guide.showGuideStep({ .timeline = "显示提示图标",
            .params = { { "P-提示位置X", std::to_string(point.x) }, { "P-提示位置Y", std::to_string(point.y) },
                { "P-提示节点", std::to_string(++number) }, { "P-是否正确", bottle->canPush(color) ? "true" : "false" } } });
    }
}

void GuideDelegate::showTips(Done tip)
{
    // A new tip replaces the waiting one and starts the two seconds again.
    gameView->unschedule(kShowTipsDelay);
    gameView->scheduleOnce([tip = std::move(tip)](float) { tip(); }, tipSeconds, kShowTipsDelay);
}

void GuideDelegate::cancelTips()
{
    guide.hideOptionalTips();
    gameView->unschedule(kShowTipsDelay);
}

}
