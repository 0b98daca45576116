// Writes a model's ids beside its view, when the configuration's debug flags ask for it.
#pragma once

#include "platform/engine/scene/node.h"
#include "src/tullo/model/base_model.h"

namespace tullo {

void addDebugLabel(vestra::Node* view, const BaseModel& model);

}
