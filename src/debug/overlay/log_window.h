// The window in which the overlay shows logged texts: it covers the scene until its close button is pressed.
#pragma once

#include "platform/engine/scene/scene.h"

namespace zaroz::libdebug {

vestra::Node* textLayer(const std::string& text, float fontSize); // the text is scaled to the width of the screen
void openLogWindow(vestra::Scene* scene, const std::string& text);

void keepLogWindowsOut(vestra::Scene* scene);
bool takesLogWindows(const vestra::Scene* scene); // false for null

}
