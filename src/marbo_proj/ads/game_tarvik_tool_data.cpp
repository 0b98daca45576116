/*
 * Holds the counters in memory and mirrors them as one JSON text under a single key of the user
 * defaults. Each change rewrites the whole text, so readData() has to run before the first change,
 * or the stored counters are lost.
 */
#include "src/marbo_proj/ads/game_tarvik_tool_data.h"

#include "platform/engine/file/user_defaults.h"
#include "src/kiv_core/json/json11_utils.h"

namespace z5 {

namespace {
constexpr const char* countersKey = "2025_07_09_10_15_z5TarvikToolData";
}

void z5TarvikToolData::readData()
{
    zaroz::Json11Utils stored;
    stored.initWithString(vestra::UserDefaults::getInstance()->getStringForKey(countersKey));
    // A player with nothing stored starts at 0.
    videoADCount = stored.getIntegerForKey("videoADCount", 0);
    stored.getMap_IntIntForKey("customIntMap", customInts);
}

void z5TarvikToolData::setCustomInt(int index, int value)
{
    customInts[index] = value;
    saveData();
}

int z5TarvikToolData::triggerVideoADCount()
{
    ++videoADCount;
    saveData();
    return videoADCount;
}

void z5TarvikToolData::saveData() const
{
    zaroz::Json11Utils stored;
    // The field names must match those in readData().
    stored.setIntegerForKey("videoADCount", videoADCount);
    stored.setMap_IntIntForKey("customIntMap", customInts);
    vestra::UserDefaults::getInstance()->setStringForKey(countersKey, stored.dumpString());
}

}
