// A house ad on screen. Nothing beneath it gets a touch or the back key.
#pragma once

#include "src/tarvik_sdk/ads/house/builder_view.h"

class KivInterstitialAdLayer : public ad::BuilderView<vestra::Layer>, private vestra::builder::AnimationDelegate {
public:
    // From the bundle that stands first in the search paths. Null also for a layout that the player could not close.
    static KivInterstitialAdLayer* load();
    static void removeSelf(); // Closes the ad at once, without its closing timeline.

    void onEnter() override;
    void onExit() override;
    void onKeyReleased(int key, vestra::Event* event) override;

private:
    bool onAssignMember(const std::string& name, Node* node) override;
    vestra::Control::Handler onResolveControlSelector(const std::string& name) override;
    void onNodeLoaded() override;
    void completedAnimationSequenceNamed(const std::string& name) override;
    void onCloseClick();

    vestra::Weak<Node> background, content, listHost;
    vestra::Weak<vestra::Control> closeButton;
    bool canBeClosed = false;
};
