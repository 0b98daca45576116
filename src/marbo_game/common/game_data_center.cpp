/*
 * Collects the text of the registered records into one stored document and hands each its section
 * back on reading. Records must be registered before readData, which visits only those in the map.
 * Delayed and immediate saves end in the same full write.
 */
#include "src/marbo_game/common/game_data_center.h"

#include "platform/engine/action/scheduler.h"
#include "platform/engine/scene/director.h"
#include "src/kiv_core/json/stored_section.h"

namespace z5 {
namespace {

constexpr char saveTimerKey[] = "quob_velt_data_ingame_save_key";

}

z5GameDataCenter::z5GameDataCenter()
{
    setMainDataKey("quob_velt_data_center_in_game_20241206");
    setBackEvent("appEnterBackground");
}

z5GameDataCenter::~z5GameDataCenter()
{
    vestra::Scheduler* scheduler = vestra::Director::getInstance()->getScheduler();
    // A timer still waiting means a requested save has not run, so it is made before the timers
    // go.
    if (scheduler->isScheduled(saveTimerKey, this))
        saveDataNoDelay();
    scheduler->unscheduleAll(this);
}

void z5GameDataCenter::readData()
{
    for (const auto& [section, record] : records)
        record->initByString(kivcore::readSection(*this, section));
}

void z5GameDataCenter::saveDataDelay(float seconds)
{
    if (seconds <= 0)
        return saveDataNoDelay();
    vestra::Director::getInstance()->getScheduler()->schedule(
        [this](float) { saveDataNoDelay(); }, this, 0, 0, seconds, false, saveTimerKey);
}

void z5GameDataCenter::saveDataNoDelay()
{
    for (const auto& [section, record] : records)
        setStringForKey(section, record->dumpString());
    flush();
}

}
