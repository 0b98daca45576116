/*
 * Reads the first display's DPI from SDL, which needs its video subsystem running.
 */
#include "platform/engine/device/display.h"

#include <SDL.h>

namespace vestra {

int Display::getDPI()
{
    float dpi = 0;
    if (!SDL_WasInit(SDL_INIT_VIDEO) || SDL_GetDisplayDPI(0, &dpi, nullptr, nullptr) != 0 || dpi < 1)
        return 160;
    return static_cast<int>(dpi);
}

}
