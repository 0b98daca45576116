// The rules of one bottle: what it gives, what it takes, when it is finished.
#pragma once

#include "src/tullo/play/container_controller.h"

namespace tullo {

class BoardItemController : public ContainerController {
public:
    explicit BoardItemController(BoardItemModel* model);

    void initView(IGameView* gameView) override; // only for a visible bottle without a view
    BoardItemModel* getModel() const { return model; }
    IBoardItemView* getView() const { return view.get(); }
    ContainerModel* getBaseModel() const override { return model; }
    IContainerView* getContainerView() const override { return view.get(); }

    bool isPickable() const override;
    Items pickItems() const override; // the top run of visible units of one colour
    int countCanBePushed(ColorId color) const override;
    bool isFinished() const; // full, and of one colour
    bool isEmpty() const { return model->isEmpty(); }
    bool willFinish(ColorId color, int unitsBefore, int unitsPoured) const; // when that pour has arrived
    bool isBusy() const; // its view fills up or shuffles
    bool containsPoint(vestra::Vec2 worldPos) const;

    Items pop(int count) override;
    void push(const Items& items) override { model->push(items); }
    int showTopUnknownItems(); // the hidden units revealed: the top one, and those of its colour below

    void shuttleItems(Done done); // reorders the runs of colour, so that another comes to the top
    bool canUnlock() const;
    void unlock();
    void modifyNumber(int change, Done done); // of a curtain that has not counted down; otherwise `done` is never called
    void changeType(BoardItemModelType type);
    void changeLocked(bool locked) { model->setLocked(locked); }
    void setCanBePacked(bool value) { model->setCanBePacked(value); }
    void onFinished(); // it was packed into a bag, and leaves the board

private:
    const vestra::RefPtr<BoardItemModel> model;
    vestra::Weak<IBoardItemView> view;
};

// Null for a spare slot.
inline BoardItemController* asBottle(ContainerController* container) { return dynamic_cast<BoardItemController*>(container); }
inline const BoardItemController* asBottle(const ContainerController* container)
{
    return dynamic_cast<const BoardItemController*>(container);
}

using BoardItemControllers = vestra::RefVector<BoardItemController>;

}
