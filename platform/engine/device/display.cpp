#include "platform/engine/device/display.h"

#include <SDL.h>

namespace vestra {

namespace {

int fixedDpi = 0;

}

int Display::getDPI()
{
    float dpi = 0;
    if (fixedDpi)
        return fixedDpi;
    if (!SDL_WasInit(SDL_INIT_VIDEO) || SDL_GetDisplayDPI(0, &dpi, nullptr, nullptr) != 0 || dpi < 1)
        return 160;
    return static_cast<int>(dpi);
}

void Display::setDPI(int dpi) { fixedDpi = dpi; }

}
