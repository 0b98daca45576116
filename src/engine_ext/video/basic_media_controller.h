// The usual controls: buttons over a dark veil and a bar to seek with. They fade in at a touch, and out again by themselves.
#pragma once

#include "src/engine_ext/video/media_controller.h"
#include "src/engine_ext/video/media_player_control.h"

namespace vestra {

class BasicMediaController : public MediaController {
public:
    static BasicMediaController* create(MediaPlayer* player);
    using MediaController::MediaController;
    bool init() override;

    void updateControllerState() override;
    void setTimelineBarHeight(float height); // at least 12 pixels
    float getTimelineBarHeight() const { return barHeight; }

    void setGlobalZOrder(float z) override;
    void setContentSize(const Size& size) override;
    void onEnter() override;
    void update(float dt) override;

protected:
    void initRenderer() override;
    void onPressStateChangedToPressed() override;

private:
    void createControls();
    void createTimeline();
    MediaPlayerControl* addButton(
        Widget* parent, MediaPlayerControl::Icon icon, const Vec2& place, void (BasicMediaController::*press)());
    void updateProgress();
    void arrange();
    Size barSize() const;
    Size knobSize() const;

    void pressPlay();
    void pressStop();
    void pressPause();
    void pressFullScreen();
    void pressExitFullScreen();
    bool isShown() const;
    bool seekTo(const Touch* touch);
    void fadeWhenIdle();

    static constexpr float leastBarHeight = 12;

    RefPtr<Widget> root; // parent of all but the veil; null until the controls are made
    RefPtr<Layout> veil;
    RefPtr<Widget> panel;
    RefPtr<MediaPlayerControl> play, stopButton, pauseButton, fullScreen, exitFullScreen;
    RefPtr<Sprite> timeline, progress, knob;
    double lastPress = 0;
    float barHeight = leastBarHeight;
};

}
