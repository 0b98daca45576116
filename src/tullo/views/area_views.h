// Where the containers of a board stand: places them, and finds those under a touch.
#pragma once

#include "src/tullo/views/board_views.h"

namespace tullo {

// The area of the bottles, or that of the spare slots. Their views are its children.
template <typename Interface> class BaseAreaView : public Interface {
public:
    void initUI(); // of all that stand here
    void addView(ContainerController* container) override;
    void setClickCallback(std::function<void(ContainerController*)> callback) override { clicked = std::move(callback); }
    std::vector<ContainerController*> tryHit(vestra::Vec2 point) const override;
    bool containsPoint(const ContainerController* container, vestra::Vec2 point) const override;

private:
    void place(ContainerController* container);

    std::function<void(ContainerController*)> clicked;
};

class SpareAreaView final : public BaseAreaView<IAreaView> { };

class BoardItemsView final : public BaseAreaView<IBoardItemsView> {
public:
    void playEnterAnimation(Done done);
    void playRearrangeAnimation(const vestra::RefVector<BoardItemController>& bottles, int addedId) override;

private:
    void slideIn(Done done); // all at once
    void enterOneByOne(Done done); // from left to right
};

}
