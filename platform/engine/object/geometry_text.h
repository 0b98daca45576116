// "{x,y}" and "{{x,y},{w,h}}", as property lists write them. Blanks are allowed; anything else gives zeros.
#pragma once

#include "platform/engine/object/geometry.h"

#include <string>

namespace vestra {

Vec2 pointFromText(const std::string& text);
Size sizeFromText(const std::string& text);
Rect rectFromText(const std::string& text);

}
