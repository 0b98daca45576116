// For documents that hold the texts of several modules, each a JSON object under a key of its own.
#pragma once

#include "src/kiv_core/json/json11_utils.h"

namespace kivcore {

// Empty when the section is missing or damaged, so that its module starts afresh. Damage is logged.
std::string readSection(Json11Utils& document, const std::string& key);

}
