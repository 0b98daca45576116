// What a video player shows over its picture to be controlled with.
#pragma once

#include "platform/engine/widget/widget.h"

namespace vestra {

class MediaPlayer;

class MediaController : public Widget {
public:
    enum class Orientation { Default, RotatedLeft, RotatedRight };

    explicit MediaController(MediaPlayer* player) : player(player) { }
    virtual void updateControllerState() = 0; // shows what the player's state asks for

    void setOrientation(Orientation newOrientation) { orientation = newOrientation; }
    Orientation getOrientation() const { return orientation; }

protected:
    MediaPlayer* const player; // owns the controller

private:
    Orientation orientation = Orientation::Default;
};

}
