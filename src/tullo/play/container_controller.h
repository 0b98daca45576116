// Joins a container of the board with its view.
#pragma once

#include "src/tullo/views/board_views.h"

namespace tullo {

class ContainerController : public vestra::Ref {
public:
    virtual void initView(IGameView* gameView) = 0;
    virtual ContainerModel* getBaseModel() const = 0;
    virtual IContainerView* getContainerView() const = 0; // null before initView and after the view is gone

    virtual bool isPickable() const = 0; // now
    virtual Items pickItems() const = 0; // what a pick would take
    virtual int countCanBePushed(ColorId color) const = 0;
    bool canPush(ColorId color) const { return countCanBePushed(color) > 0; }

    // These change only the model, not the view.
    virtual Items pop(int count) = 0;
    virtual void push(const Items& items) = 0;

    bool isSelected() const { return getContainerView() && getContainerView()->isSelected(); }
    void setSelected(bool selected)
    {
        if (getContainerView())
            getContainerView()->setSelected(selected);
    }
    int getId() const { return getBaseModel()->getId(); }
};

}
