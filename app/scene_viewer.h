// Scenes of the package to look at, without the game behind them. What they tell goes to the log.
//
//     ./play --scene NAME --run FUNCTION      one scene
//     ./play --scene TEXT                     all whose names contain the text, side by side; "." is in every name
#pragma once

#include "app/game_start.h"
#include "platform/engine/scene/scene.h"

bool hasSceneToLookAt(const std::string& name); // or part of a name
vestra::Scene* scenesToLookAt(const GameStart& start);
