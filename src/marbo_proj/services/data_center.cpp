/*
 * Loads and saves five sections of one stored document, asking each registered owner for its text.
 * Owners must register before readData, and until that has run a direct save writes nothing.
 * Delayed saves share one timer, which also stores the gameplay data in the same batch.
 */
#include "src/marbo_proj/services/data_center.h"

#include "platform/base/singleton.h"
#include "platform/engine/action/scheduler.h"
#include "platform/engine/scene/director.h"
#include "platform/store/batch.h"
#include "src/kiv_core/json/stored_section.h"
#include "src/marbo_proj/features/features.h"

namespace z5 {

namespace {

constexpr const char* saveTimerKey = "quob_velt_data_save_key";

}

z5DataCenter* z5DataCenter::getInstance() { return os::singleton<z5DataCenter>(); }

z5DataCenter::z5DataCenter()
{
    setMainDataKey("quob_velt_data_center_20241127");
    setBackEvent("appEnterBackground");
}

// The pending timer captures this object, so it must not outlive it.
z5DataCenter::~z5DataCenter() { vestra::Director::getInstance()->getScheduler()->unscheduleAll(this); }

std::array<std::pair<const char*, DataSection*>, 5> z5DataCenter::sections() const
{
    // Reading and saving both use this list. A key renamed here would no longer find its stored
    // text.
    return { { { "coin_data", coinData }, { "iap_data", purchaseData }, { "life_data", lifeData },
        { "activity_data", activityData }, { "z5_group_data", groupData } } };
}

void z5DataCenter::readData()
{
    for (const auto& [key, owner] : sections()) {
        if (owner)
            owner->initWithData(kivcore::readSection(*this, key));
    }
    isRead = true;
}

void z5DataCenter::saveDataDelay(float seconds)
{
    // This saves the sections at once and leaves a pending timer in place.
    if (seconds <= 0)
        return saveDataNoDelay();
    vestra::Scheduler* scheduler = vestra::Director::getInstance()->getScheduler();
    if (scheduler->isScheduled(saveTimerKey, this))
        return;
    // Coins that were spent are never stored without the boosters that they bought.
    const auto save = [this](float) {
        // The batch lives until the end of the function, so it covers both saves.
        const kv::Batch allOrNothing;
        feature<IGamePlayFeature>().saveNow();
        saveDataNoDelay();
    };
    scheduler->schedule(save, this, 0, 0, seconds, false, saveTimerKey);
}

void z5DataCenter::saveDataNoDelay()
{
    if (!isRead) // The owners still hold their defaults, which must not replace what is stored.
        return;
    for (const auto& [key, owner] : sections()) {
        if (owner)
            setStringForKey(key, owner->dumpData());
    }
    flush();
}

void z5DataCenter_saveDataDelay(float) { z5DataCenter::getInstance()->saveDataDelay(); }

}
