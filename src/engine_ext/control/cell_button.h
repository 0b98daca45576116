// A button in a cell of a list. It lets the list have its touch too, but no other such button below it.
#pragma once

#include "src/engine_ext/control/node_button.h"

class CellButton : public quendo::KIVNodeButton {
public:
    static CellButton* create() { return vestra::createWith<CellButton>(&CellButton::init); }

    bool init() override
    {
        if (!KIVNodeButton::init())
            return false;
        setSwallowsTouches(false);
        setTouchMovedCanceled(true, getTouchMoveCancelDistance());
        return true;
    }

    bool onTouchBegan(vestra::Touch* touch, vestra::Event* event) override
    {
        static vestra::Weak<CellButton> lastPressed;
        const bool isTaken = lastPressed && lastPressed.get() != this && lastPressed->pushed && lastPressed->isRunning()
            && lastPressed->isTouchInside(touch);
        if (isTaken || !KIVNodeButton::onTouchBegan(touch, event))
            return false;
        lastPressed = this;
        return true;
    }
};
