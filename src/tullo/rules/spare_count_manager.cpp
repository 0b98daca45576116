/*
 * Works out how many spare slots are open from the configuration, the clock and the count and
 * expiry time held by UserModel.
 */
#include "src/tullo/rules/spare_count_manager.h"

#include "platform/base/singleton.h"
#include "src/kiv_core/time/kiv_time.h"
#include "src/tullo/config/game_config_loader.h"
#include "src/tullo/rules/user_model.h"

namespace tullo {
namespace {

constexpr int alwaysOpen = 2;
constexpr int64_t sevenDays = 604800;

int64_t now() { return kivcore::KivTime::getInstance()->getTimeInfo().timestamp; }

}

SpareCountManager& SpareCountManager::getInstance()
{
    return *os::singleton<SpareCountManager>([] { return new SpareCountManager; });
}

int SpareCountManager::getUnlockSpareSlot() const
{
    if (!GameConfigLoader::getInstance().spareAreaShown)
        return 0;
    const auto& user = UserModel::getDefaultInstance();
    // The expiry second itself counts as expired, and the initial expiry time of 0 gives the 2
    // slots that are always open.
    return now() < user.getSpareExpireTime() ? user.getUnlockSpareSlotCount() : alwaysOpen;
}

void SpareCountManager::addUnlockSpareSlot(int count)
{
    auto& user = UserModel::getDefaultInstance();
    user.setUnlockSpareSlotCount(user.getUnlockSpareSlotCount() + count);
    // Replaces the old expiry instead of extending it: adding on day 5 moves the end to day 12.
    user.setSpareExpireTime(now() + sevenDays);
}

}
