// Stands for a window of the phone that lies over the game. While it is on stage it takes every touch and key before the
// game's own listeners, whatever their priority, and passes the touches on to the buttons inside it. The game's frames go on.
#pragma once

#include "platform/engine/input/event.h"
#include "src/engine_ext/control/block_touch_layer.h"

class ModalLayer : public QSBlockTouchLayer {
public:
    static ModalLayer* openOver(vestra::Node& scene); // removeFromParent() closes it

    std::function<void()> onBack;

    void onEnter() override;
    void onExit() override;

private:
    vestra::TouchListener* createTouchListener();
    vestra::KeyboardListener* createKeyListener();
    void offerTouch(vestra::Touch* touch, vestra::Event* event);
    bool contains(const vestra::Node* node) const;

    vestra::RefVector<vestra::EventListener> listeners;
    struct Claim {
        vestra::RefPtr<vestra::TouchListener> listener;
        vestra::RefPtr<vestra::Node> node;
    };
    std::map<int64_t, Claim> claims; // by the id of the touch
};
