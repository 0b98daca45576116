#include "src/marbo_proj/services/data_center.h"

#include "platform/base/singleton.h"
#include "platform/engine/action/scheduler.h"
#include "platform/engine/scene/director.h"
#include "src/kiv_core/log.h"

namespace z5 {

namespace {

constexpr const char* saveTimerKey = "quob_velt_data_save_key";

bool isSoundSection(const json11::Json& section)
{
    if (section.is_null() || section == json11::Json(""))
        return true;
    std::string error;
    return json11::Json::parse(section.string_value(), error).is_object();
}

}

z5DataCenter* z5DataCenter::getInstance() { return os::singleton<z5DataCenter>(); }

z5DataCenter::z5DataCenter()
{
    setMainDataKey("quob_velt_data_center_20241127");
    setBackEvent("appEnterBackground");
}

z5DataCenter::~z5DataCenter() { vestra::Director::getInstance()->getScheduler()->unscheduleAll(this); }

std::array<std::pair<const char*, DataSection*>, 5> z5DataCenter::sections() const
{
    return { { { "coin_data", coinData }, { "iap_data", purchaseData }, { "life_data", lifeData },
        { "activity_data", activityData }, { "z5_group_data", groupData } } };
}

void z5DataCenter::readData()
{
    for (const auto& [key, owner] : sections()) {
        if (!owner)
            continue;
        const json11::Json section = getJsonForKey(key);
        const bool isSound = isSoundSection(section);
        if (!isSound)
            kivcore::log(kivcore::LogLevel::Warn, "z5DataCenter", "[{}] The section {} is damaged and starts afresh.", key);
        owner->initWithData(isSound ? section.string_value() : "");
    }
    isRead = true;
}

void z5DataCenter::saveDataDelay(float seconds)
{
    if (seconds <= 0)
        return saveDataNoDelay();
    vestra::Scheduler* scheduler = vestra::Director::getInstance()->getScheduler();
    if (!scheduler->isScheduled(saveTimerKey, this))
        scheduler->schedule([this](float) { saveDataNoDelay(); }, this, 0, 0, seconds, false, saveTimerKey);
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
