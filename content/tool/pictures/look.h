// A look at everything that is drawn, on the two grounds it will stand on.
#pragma once

#include "content/tool/build.h"

namespace content {

void drawContactSheet(const Content& content, const Path& file);

}
