#include "src/tarvik_sdk/store/tarvik_file.h"

#include "platform/base/clock.h"
#include "platform/base/random.h"
#include "platform/base/singleton.h"
#include "src/kiv_core/json/json_values.h"
#include "src/tarvik_sdk/bridge/tarvik_platform.h"
#include "src/tarvik_sdk/tools/payload_codec.h"
#include "src/tarvik_sdk/tools/random_values.h"

#include <algorithm>
#include <fmt/core.h>

using json11::Json;
using tarvik::StoredCounter;

namespace {

constexpr char uuidKey[] = "RandomUUID";
constexpr char deviceIdKey[] = "UserDeviceId";
constexpr char adPackageSetKey[] = "TarvikAdPackageSet";
constexpr char vipUserSentKey[] = "isAdVipUserSend";
constexpr int uuidLength = 50;
constexpr int firstLevelStateRecorded = 99;

std::string serverConfigKey() { return fmt::format("TarvikServerConfig{}", TarvikPlatform::getAppVersion()); }
std::string adDataKey(const std::string& kind) { return kind + "TarvikAdDataArrayString"; }
std::string screenRecordKey(int level) { return fmt::format("{}SendScreenRecordFinished", level); }

StoredCounter crashes() { return StoredCounter("SdkCrashTimes", 0, StoredCounter::Store::UserDefaults); }
StoredCounter firstLevelState(int a, int b, int c) { return StoredCounter(fmt::format("{}_{}_{}", a, b, c)); }

// Not RandomValues::randomString: its generator has only 2^31 states, so two players could get the same id.
std::string drawUuid()
{
    constexpr std::string_view alphabet = tarvik::lettersAndDigits;
    std::string id(uuidLength, ' ');
    std::ranges::generate(id, [&] { return alphabet[os::randomInt(0, alphabet.size() - 1)]; });
    return id;
}

}

TarvikFile* TarvikFile::getInstance() { return os::singleton<TarvikFile>(); }

// --- The installation -----------------------------------------------------------------------------------------------

bool TarvikFile::isFirstLaunchGame()
{
    if (!firstRun) {
        Counter known("isNewUser_1");
        firstRun = known.get() == 0;
        if (*firstRun)
            known.set(1);
    }
    return *firstRun;
}

int TarvikFile::getFirstLaunchSec()
{
    if (firstLaunchSec.get() == 0)
        saveCurTimeToFirstLaunchSec();
    return firstLaunchSec.get();
}

int TarvikFile::getFirstLaunchMin()
{
    if (firstLaunchMin.get() == 0)
        saveCurTimeToFirstLaunchMin();
    return firstLaunchMin.get();
}

int TarvikFile::getFirstVersionCode()
{
    if (firstVersionCode.get() == 0)
        saveFirstVersionCode();
    return firstVersionCode.get();
}

void TarvikFile::saveCurTimeToFirstLaunchSec() { firstLaunchSec.set(static_cast<int>(os::clock::wholeSeconds())); }

void TarvikFile::saveCurTimeToFirstLaunchMin() { firstLaunchMin.set(static_cast<int>(os::clock::wholeSeconds() / 60)); }

void TarvikFile::saveFirstVersionCode() { firstVersionCode.set(TarvikPlatform::getAppVersion()); }

int64_t TarvikFile::getFirstInstallTime() { return TarvikPlatform::getInstallTime(); }

std::string TarvikFile::getRandomUUID()
{
    if (randomUuid.empty())
        randomUuid = getPlatformStringForKey(uuidKey);
    if (randomUuid.empty()) {
        randomUuid = drawUuid();
        setPlatformStringForKey(uuidKey, randomUuid);
    }
    return randomUuid;
}

std::string TarvikFile::getDeviceId()
{
    if (deviceId.empty())
        deviceId = getPlatformStringForKey(deviceIdKey);
    return deviceId;
}

void TarvikFile::setDeviceId(const std::string& id)
{
    deviceId = id;
    setPlatformStringForKey(deviceIdKey, id);
}

std::string TarvikFile::getIpCountryCode() { return getPlatformStringForKey("returnCountry"); }

// --- Launches and levels --------------------------------------------------------------------------------------------

int TarvikFile::getCrashTimes() { return crashes().get(); }

void TarvikFile::addCrashRecord() { crashes().add(); }

StoredCounter& TarvikFile::playsOf(int level)
{
    return plays.try_emplace(level, fmt::format("PlayNumForLevel:{}", level)).first->second;
}

// --- House ads ------------------------------------------------------------------------------------------------------

std::string TarvikFile::getAdPackageSet() { return tarvik::decodePayload(getPlatformStringForKey(adPackageSetKey)); }

void TarvikFile::setAdPackageSet(const std::string& json)
{
    setPlatformStringForKey(adPackageSetKey, tarvik::encodeWithRandomFillers(json));
}

void TarvikFile::addAdPackage(const std::string& name)
{
    Json::array names = kivcore::parseJson(getAdPackageSet()).array_items();
    if (std::ranges::any_of(names, [&](const Json& known) { return known.string_value() == name; }))
        return;
    names.push_back(name);
    setAdPackageSet(Json(names).dumpCompact());
}

std::string TarvikFile::getAdDataArrayString(const std::string& kind)
{
    return tarvik::decodePayload(getPlatformStringForKey(adDataKey(kind)));
}

void TarvikFile::setAdDataArrayString(const std::string& kind, const std::string& text)
{
    setPlatformStringForKey(adDataKey(kind), tarvik::encodeWithRandomFillers(text));
}

// --- The server's configuration -------------------------------------------------------------------------------------

std::string TarvikFile::getServerConfig() { return getPlatformStringForKey(serverConfigKey()); }

void TarvikFile::setServerConfig(const std::string& text) { setPlatformStringForKey(serverConfigKey(), text); }

// --- What has been reported -----------------------------------------------------------------------------------------

bool TarvikFile::getFirstLevelState(int a, int b, int c) { return firstLevelState(a, b, c).get() == 0; }

void TarvikFile::setFirstLevelState(int a, int b, int c) { firstLevelState(a, b, c).set(firstLevelStateRecorded); }

bool TarvikFile::getAdVipUserSend() { return getPlatformBoolForKey(vipUserSentKey); }

void TarvikFile::setAdVipUserSend() { setPlatformBoolForKey(vipUserSentKey, true); }

bool TarvikFile::isSendScreenRecordFinished(int level) { return getPlatformBoolForKey(screenRecordKey(level)); }

void TarvikFile::setSendScreenRecordFinished(int level) { setPlatformBoolForKey(screenRecordKey(level), true); }

// --- Any other key --------------------------------------------------------------------------------------------------

int TarvikFile::getPlatformIntForKey(const std::string& key, int fallback) { return TarvikPlatform::getIntForKey(key, fallback); }

void TarvikFile::setPlatformIntForKey(const std::string& key, int value) { TarvikPlatform::setIntForKey(key, value); }

std::string TarvikFile::getPlatformStringForKey(const std::string& key) { return TarvikPlatform::getStringForKey(key); }

void TarvikFile::setPlatformStringForKey(const std::string& key, const std::string& value)
{
    TarvikPlatform::setStringForKey(key, value);
}

bool TarvikFile::getPlatformBoolForKey(const std::string& key) { return TarvikPlatform::getBoolForKey(key); }

void TarvikFile::setPlatformBoolForKey(const std::string& key, bool value) { TarvikPlatform::setBoolForKey(key, value); }
