/*
 * Returns the stored id if there is one, and otherwise asks TarvikFile and stores what it gets.
 */
#include "src/tarvik_sdk/report/device_id_utils.h"

#include "src/tarvik_sdk/bridge/tarvik_platform.h"
#include "src/tarvik_sdk/report/report_basics.h"
#include "src/tarvik_sdk/store/tarvik_file.h"

std::string DeviceIdUtils::getDeviceId()
{
    constexpr char key[] = "diu_did";
    constexpr size_t madeUpLength = 50; // of the random id that stands in for a missing advertising id
    if (std::string stored = tarvik::userDefaults().getStringForKey(key); !stored.empty())
        return stored;
    const std::string id = TarvikFile::getInstance()->getDeviceId();
    // An id of exactly 50 characters counts as made up. It is not stored, so a real one can still
    // take its place later.
    if (id.size() == madeUpLength)
        return TarvikPlatform::getLocalSharedDeviceId();
    if (!id.empty())
        tarvik::userDefaults().setStringForKey(key, id);
    return id;
}
