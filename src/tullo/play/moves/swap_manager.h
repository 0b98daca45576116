// The swap booster: the player chooses a bottle, and its units change their order.
#pragma once

#include "platform/engine/input/event.h"
#include "src/tullo/play/sort_controller.h"

namespace tullo {

class SwapManager {
public:
    using Callback = std::function<void(BoardItemController*)>;

    explicit SwapManager(SortController& sortController) : sortController(sortController) { }
    ~SwapManager();

    bool hasSwappableBoardItem() const;

    // The bottles to choose from stand on the effect node until the next touch. `swapped` gets the chosen one at once,
    // `finished` gets it when its animation has ended, or null when nothing was swapped.
    void startSwap(vestra::Node* effectNode, vestra::Node* labelNode, Callback finished, Callback swapped);
    void onClick(BoardItemController* bottle);

private:
    void onTouch(const BoardItemControllers& candidates, vestra::Vec2 point);
    void _endSwap();

    SortController& sortController;
    Callback finished, swapped;
    vestra::Weak<vestra::Node> effectNode, labelNode;
    vestra::RefPtr<vestra::TouchListener> touches; // only while the player chooses
};

}
