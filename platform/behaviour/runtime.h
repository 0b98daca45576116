// What the parts of the runtime ask of each other.
#pragma once

namespace tressil {

void loadBehavior(); // once, before the first agent is created or tree loaded
void unloadBehavior();

void freeDestroyedAgents(); // nothing while a step is on its way

}
