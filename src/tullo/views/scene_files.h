// Which file plays a scene of the board: the modes have files of their own, and some looks of the bag mode too.
#pragma once

#include <string>

namespace tullo {

std::string sceneFile(const std::string& name); // by its name in the plain mode
std::string mainSceneFile(); // what stands around the bottles

}
