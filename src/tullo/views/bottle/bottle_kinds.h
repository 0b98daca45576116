// The kinds of bottles, in both modes. What covers a bottle stands on two nodes of it, one before and one behind the glass.
#pragma once

#include "src/tullo/views/bottle/board_item_view.h"

namespace tullo {

IBoardItemView* createBoardItemView(BoardItemController* controller, GameView* gameView); // null for a kind the mode lacks

class BottleView final : public BoardItemView {
public:
    using BoardItemView::BoardItemView;
};

// Hidden by a paper bag, which tells what opens it: a colour, or in the bag mode a number of bottles to finish.
class CurtainView final : public BoardItemView {
public:
    using BoardItemView::BoardItemView;
    void playUnlockAnimation(Done done) override;
    void playClickAnimation(Done done) override;
    void updateNumber(Done done) override;
    void stopAllActionsAndBackToIdle(bool settle) override;

private:
    void onIdleSceneBound() override;
    void showBag(const std::string& suffix, const std::string& function, Done ended); // in the place of the present one
    void removeBag();
    void tell(const kivutils::ScriptScene& part) const;

    kivutils::ScriptScene front, back;
};

// Stands in ice, which shatters when the bottle is finished.
class ClayView final : public BoardItemView {
public:
    using BoardItemView::BoardItemView;
    void playWaterInAnimation(
        float initialHeight, ColorId color, int before, int count, PourState state, Done done, Done filled) override;

private:
    void onIdleSceneBound() override;
    void backToIdle() override;
    void playFinishAnimation(BottleSpineView* layer, const std::string& effect, bool isLastBottle, Done done) override;

    kivutils::ScriptScene front, back;
    bool broken = false;
};

// Inside a block of ice, which breaks when the bottle is unlocked. In the bag mode a sticker on it tells how many bottles of
// which colour that takes.
class PlasterView final : public BoardItemView {
public:
    using BoardItemView::BoardItemView;
    void playUnlockAnimation(Done done) override;
    void playClickAnimation(Done done) override;
    void updateNumber(Done done) override;
    void stopAllActionsAndBackToIdle(bool settle) override;

private:
    void onIdleSceneBound() override;
    void breakIce(BottleSpineView* layer, const Done& done);

    kivutils::ScriptScene ice, behind; // the pieces, too
    PresentLayer shudderLayer;
    bool unlockStarted = false;
    Done clicked, stickerGone;
};

// Opened by a rewarded video, or for coins.
class ADView final : public BoardItemView {
public:
    using BoardItemView::BoardItemView;
    void playUnlockAnimation(Done done) override;
    float getDistanceToClickCenter(vestra::Vec2 worldPoint) const override;

private:
    void onIdleSceneBound() override;
    void bindClickArea(const kivutils::ScriptCall& call);

    kivutils::ScriptScene button;
    std::vector<vestra::Weak<vestra::Node>> clickAreas;
};

}
