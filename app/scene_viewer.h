// Scenes of the package to look at, without the game behind them. What they tell, and what is wrong with them, is printed.
//
//     ./play --scene NAME [--sample NAME] [--run FUNCTION] [--set VARIABLE=VALUE]     one scene; a part of its name will do
//     ./play --scene FOLDER/ [--page N]      the samples of a folder of content/scenes/, twelve a page; a tap turns the page
//     ./play --scene TEXT [--page N]         the same for all scenes whose names contain the text
#pragma once

#include "app/game_start.h"
#include "platform/engine/scene/scene.h"

bool hasSceneToLookAt(const GameStart& start);
vestra::Scene* scenesToLookAt(const GameStart& start);
