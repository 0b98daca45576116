// Small things that the scenes of several modules need.
#pragma once

#include "platform/engine/object/geometry.h"
#include "src/kivutils/script_scene.h"
#include "src/marbo_game/common/game_delegate.h"

namespace z5 {

// Opens the scene in the middle of the anchor, or takes the one that is there. The scene is empty without an anchor.
kivutils::ScriptScene openCentred(vestra::Node* anchor, const std::string& file, kivutils::ScriptTable table = {});

void setPoint(const kivutils::ScriptScene& scene, const std::string& variable, vestra::Vec2 point); // As `variable` + X and Y.
void setLifeVariables(const kivutils::ScriptScene& bar, const GamePropLifeInfo& lives);

std::string minutesAndSeconds(int seconds); // 125 is "2:05". A time that has run out is "0:00".

}
