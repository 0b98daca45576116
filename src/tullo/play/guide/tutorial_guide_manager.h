// Runs the steps of a level's guide, and points at things.
#pragma once

#include "src/tullo/play/guide/guide_config_loader.h"
#include "src/tullo/play/sort_controller.h"
#include "src/tullo/views/board_views.h"

namespace tullo {

class TutorialGuideManager {
public:
    TutorialGuideManager(const SortController& bottles, const vestra::Lifetime& life, IGameView* gameView);
    ~TutorialGuideManager();
    void resetView(); // back to its place, above everything that flies
    ITutorialGuideView* getGuideView() const { return view.get(); }

    void showGuide(int level);
    void gotoNextStep(); // After the last step it ends the guide.
    int getCurrentStepIndex() const { return currentStep; } // -1 when no guide runs
    bool wouldBlock(vestra::Vec2 point) const; // whether a forced step keeps a touch there from what lies below
    void setActionCallback(std::function<void(int)> callback) { actionCallback = std::move(callback); }

    // None of these changes the current step.
    void showGuideStep(const GuideStep& step);
    void showFingerTips(int boardItemId, bool forced); // one that is not forced goes with the next touch
    void showArrowTips(vestra::Vec2 worldPos); // nothing for (0, 0)
    void hideOptionalTips();

private:
    void _setCurrentStep(int index);
    void _finishGuide();
    bool _onTouchBegan(vestra::Vec2 point); // true keeps it from the board
    bool isOnClickableBottle(vestra::Vec2 point) const;
    void showTip(const char* timeline, vestra::Vec2 worldPos);

    const SortController& bottles;
    const vestra::Weak<IGameView> gameView;
    const vestra::RefPtr<ITutorialGuideView> view;
    std::vector<GuideStep> steps;
    int currentStep = -1;
    std::function<void(int)> actionCallback;
    enum class Tip { NONE, FINGER, ARROW } optionalTip = Tip::NONE;
};

}
