// XML property lists: a map of texts, numbers, bools, lists and maps.
#pragma once

#include "platform/engine/object/value.h"

#include <optional>
#include <string>
#include <string_view>

namespace vestra {

std::optional<ValueMap> parsePropertyList(std::string_view text); // none when malformed
std::string writePropertyList(const ValueMap& map);

}
