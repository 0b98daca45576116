/*
 * Plays a level's guide step by step and lays finger or arrow tips over the board. showGuide
 * copies the level's steps and starts the first; after that touches reach _onTouchBegan, which
 * goes on, ends the guide or swallows the touch. currentStep says whether a guide runs, while
 * optionalTip is kept apart from it, so a tip can come and go without a guide.
 */
#include "src/tullo/play/guide/tutorial_guide_manager.h"

#include "src/tullo/assert.h"
#include "src/tullo/config/game_config_loader.h"

#include <algorithm>

namespace tullo {
namespace {

constexpr int aboveAll = 99;

const char* _getKivFileName()
{
    return GameConfigLoader::getInstance().isBagMode() ? "KIV玩法_新手引导.quendo" : "新手指引.quendo";
}

}

TutorialGuideManager::TutorialGuideManager(const SortController& bottles, const vestra::Lifetime& life, IGameView* gameView)
    : bottles(bottles)
    , gameView(gameView)
    , view(gameView->createTutorialGuideView())
{
    view->setClickDelegate(life.guard([this](vestra::Vec2 point) { return _onTouchBegan(point); }));
    view->setName("guideView");
    view->setVisible(false);
    resetView();
}

TutorialGuideManager::~TutorialGuideManager()
{
    view->stopAllActions();
    view->removeFromParent();
}

void TutorialGuideManager::resetView()
{
    // The view's RefPtr keeps it alive while it has no parent. Adding it again puts it on the
    // topmost order of the animation node.
    view->removeFromParentAndCleanup(false);
    gameView->getItemAnimationNode()->addChild(view, aboveAll);
    view->setPosition({});
}

// --- The steps ------------------------------------------------------------------------------------------------------

void TutorialGuideManager::showGuide(int level)
{
    const auto* list = GuideConfigLoader::getInstance().getStepsForLevel(level);
    if (!list || list->empty())
        return view->setVisible(false);
    steps = *list;
    _setCurrentStep(0);
}

void TutorialGuideManager::_setCurrentStep(int index)
{
    // A bad index leaves the step that is running as it is.
    if (!tlo_assert(
            index >= 0 && index < static_cast<int>(steps.size()), "TutorialGuideManager::_setCurrentStep: index is out of range"))
        return;
    currentStep = index;
    const GuideStep step = steps[index];
    view->setGuideStep(step);
    // Only the first clickable bottle gets the finger, though a touch on any of them counts. The
    // finger of a forced step is not optional and so outlasts the next touch.
    if (!step.clickable.empty())
        showFingerTips(step.clickable.front(), step.type == GuideStep::FORCED);
    // The action comes last, so a callback that calls gotoNextStep already finds the new
    // currentStep.
    if (step.action && actionCallback)
        actionCallback(step.action);
}

void TutorialGuideManager::gotoNextStep()
{
    if (currentStep < 0)
        return;
    // With three steps, index 2 is the last: 2 + 1 < 3 fails and the guide ends.
    if (currentStep + 1 < static_cast<int>(steps.size()))
        _setCurrentStep(currentStep + 1);
    else
        _finishGuide();
}

void TutorialGuideManager::_finishGuide()
{
    view->stopAllActions();
    view->setVisible(false);
    currentStep = -1;
}

bool TutorialGuideManager::_onTouchBegan(vestra::Vec2 point)
{
    // Tips go with any touch, even when no guide runs.
    hideOptionalTips();
    if (currentStep < 0)
        return false;
    const GuideStep& step = steps[currentStep];
    if (step.type == GuideStep::ANY_TOUCH) {
        gotoNextStep();
        return false;
    }
    if (step.type != GuideStep::FORCED && step.type != GuideStep::OPTIONAL)
        return false;

    if (wouldBlock(point))
        return true;
    // Only an optional step can still be missed here, and a miss ends the whole guide, not just
    // this step.
    if (isOnClickableBottle(point))
        gotoNextStep();
    else
        _finishGuide();
    return false;
}

bool TutorialGuideManager::wouldBlock(vestra::Vec2 point) const
{
    return currentStep >= 0 && steps[currentStep].type == GuideStep::FORCED && !isOnClickableBottle(point);
}

// Needs a running step, since it indexes steps with currentStep; wouldBlock tests that first.
bool TutorialGuideManager::isOnClickableBottle(vestra::Vec2 point) const
{
    return std::ranges::any_of(steps[currentStep].clickable, [&](int id) {
        const BoardItemController* bottle = bottles.getController(id);
        return bottle && bottles.getView()->containsPoint(bottle, point);
    });
}

// --- Tips -----------------------------------------------------------------------------------------------------------

void TutorialGuideManager::showGuideStep(const GuideStep& step) { view->setGuideStep(step); }

void TutorialGuideManager::showTip(const char* timeline, vestra::Vec2 worldPos)
{
    showGuideStep({ .type = GuideStep::ANY_TOUCH,
        .fileName = _getKivFileName(),
        .timeline = timeline,
        .params = { { "P-提示位置X", std::to_string(worldPos.x) }, { "P-提示位置Y", std::to_string(worldPos.y) } } });
}

void TutorialGuideManager::showFingerTips(int boardItemId, bool forced)
{
    const BoardItemController* bottle = bottles.getController(boardItemId);
    if (!bottle || !bottle->getView())
        return;
    const vestra::Size size = bottle->getModel()->getSize();
    const bool special = bottle->getModel()->getType() == BoardItemModelType::COMPLICATED;
    // A bottle of 90 by 240 gets the finger at (60, 80); a COMPLICATED one gets it at its own
    // origin.
    const vestra::Vec2 point = special ? vestra::Vec2() : vestra::Vec2 { size.width * 0.5F + 15, size.height / 3 };
    showTip("显示手指提示", bottle->getView()->convertToWorldSpace(point));
    optionalTip = forced ? Tip::NONE : Tip::FINGER;
}

void TutorialGuideManager::showArrowTips(vestra::Vec2 point)
{
    if (point == vestra::Vec2())
        return;
    showTip("显示箭头提示", point);
    optionalTip = Tip::ARROW;
}

void TutorialGuideManager::hideOptionalTips()
{
    if (optionalTip != Tip::NONE)
        showGuideStep({ .timeline = optionalTip == Tip::FINGER ? "隐藏手指提示" : "隐藏箭头提示" });
    optionalTip = Tip::NONE;
}

}
