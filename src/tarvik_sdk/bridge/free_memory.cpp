/*
 * Compares the available megabytes with a limit: 0 and 301 pass, 1 to 300 fail.
 */
#include "src/tarvik_sdk/bridge/free_memory.h"

#include "src/tarvik_sdk/bridge/tarvik_platform.h"

bool tarvik::isMemorySafe()
{
    constexpr int tooLittle = 300; // megabytes; 0 is no answer
    const int available = TarvikPlatform::getAvailableMemory();
    return available < 1 || available > tooLittle;
}
