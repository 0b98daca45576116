// What can be wrong with a scene as it stands. docs/content.md lists the checks; their findings become faults of the sample.
#pragma once

#include "app/samples/played_sample.h"

namespace samples {

void checkLook(PlayedSample& played); // Variables, texts, places and the size of buttons.
void checkCovers(PlayedSample& played); // Only for a sample that is alone on the screen.

// A button must do something in at least one sample of its scene, unless the game is given the button itself.
class TapCheck {
public:
    // The sample is of no more use afterwards. `runFrame` lets the given seconds pass.
    void tapAll(PlayedSample& played, const std::function<void(float)>& runFrame);
    std::vector<std::string> faults() const;

private:
    std::map<std::string, bool> answered; // By file, line and name.
};

vestra::Rect boundsOf(const PlayedSample& played); // Of all that shows, on its stage.

}
