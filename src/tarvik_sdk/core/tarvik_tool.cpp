#include "src/tarvik_sdk/core/tarvik_tool.h"

#include "platform/base/clock.h"
#include "platform/base/singleton.h"
#include "platform/engine/file/encoding.h"
#include "platform/engine/file/file_utils.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/scene/node.h"
#include "src/tarvik_sdk/bridge/free_memory.h"
#include "src/tarvik_sdk/core/log_manager.h"
#include "src/tarvik_sdk/core/stopwatches.h"
#include "src/tarvik_sdk/core/tarvik_time.h"
#include "src/tarvik_sdk/core/web_page.h"
#include "src/tarvik_sdk/store/installation_age.h"
#include "src/tarvik_sdk/store/tarvik_user_data.h"
#include "src/tarvik_sdk/store/test_groups.h"
#include "src/tarvik_sdk/tools/archives.h"
#include "src/tarvik_sdk/tools/file_names.h"
#include "src/tarvik_sdk/tools/payload_codec.h"
#include "src/tarvik_sdk/tools/random_values.h"
#include "src/zaroz/node/touch_component.h"

using Text = const std::string&;
using tarvik::RandomValues;
using tarvik::Stopwatches;

TarvikTool* TarvikTool::getInstance() { return os::singleton<TarvikTool>(); }

void TarvikTool::SetLogMode(bool on) { tarvik::logMode = on; }
bool TarvikTool::IsLogMode() { return tarvik::logMode; }

// --- Payloads -------------------------------------------------------------------------------------------------------

std::string TarvikTool::decrypt(std::string text) { return tarvik::decodePayload(text); }
std::string TarvikTool::encrypt(std::string text) { return tarvik::encodeWithRandomFillers(text); }
std::string TarvikTool::decompress(std::string text) { return tarvik::unpackText(std::move(text)); }
std::string TarvikTool::compress(std::string text) { return tarvik::packText(text); }

// --- Random values --------------------------------------------------------------------------------------------------

int TarvikTool::randomInt(int min, int max) { return RandomValues::getInstance()->randomInt(min, max); }
int TarvikTool::randomIntEx(int min, int max) { return RandomValues::getInstance()->randomIntEx(min, max); }
float TarvikTool::randomFloat(float min, float max) { return RandomValues::getInstance()->randomFloat(min, max); }
std::string TarvikTool::randomString(int length) { return RandomValues::getInstance()->randomString(length); }

std::vector<int> TarvikTool::randomIntVector(int min, int max, int count)
{
    return RandomValues::getInstance()->randomIntVector(min, max, count);
}

// --- Test groups ----------------------------------------------------------------------------------------------------

int TarvikTool::getABTestForFirstLaunchRandom(Text name, int min, int max) { return tarvik::firstRunGroup(name, min, max); }

int TarvikTool::getABTestForFirstLaunchRandom(Text name, const std::set<int>& groups)
{
    return tarvik::firstRunGroup(name, groups);
}

int TarvikTool::getABCTestForFirstLaunchRandom(Text name, const int* groups, int count)
{
    return count <= 0 ? 0 : tarvik::firstRunGroup(name, std::span(groups, count));
}

int TarvikTool::getABTestRandomValue(Text name, const std::set<int>& groups) { return tarvik::lastingGroup(name, groups); }
int TarvikTool::getABTestRandomInt(Text name, int start, int end) { return tarvik::lastingGroup(name, start, end); }

// --- Stopwatches ----------------------------------------------------------------------------------------------------

void TarvikTool::setStartTime(Text name) { Stopwatches::getInstance()->start(name); }
void TarvikTool::resetStartTime(Text name) { Stopwatches::getInstance()->reset(name); }
int TarvikTool::getIntervalTimeForStart(Text name) const { return Stopwatches::getInstance()->seconds(name); }
void TarvikTool::setStartTimeMsec(Text name) { Stopwatches::getInstance()->startProcessorTime(name); }
int TarvikTool::getIntervalTimeMsecForStart(Text name) const { return Stopwatches::getInstance()->processorMilliseconds(name); }

// --- Clocks ---------------------------------------------------------------------------------------------------------

int64_t TarvikTool::getCurTimeSec() { return os::clock::wholeSeconds(); }
TarvikTimeInfo TarvikTool::getTimeInfo() { return TarvikTime::getInstance()->getTimeInfo(); }
int64_t TarvikTool::getCalibrateTimestamp() { return getTimeInfo().timestamp; }

// --- The age of the installation ------------------------------------------------------------------------------------

int TarvikTool::getIntervalSecForFirstLaunch() { return tarvik::secondsSinceFirstLaunch(); }
int TarvikTool::getIntervalMinForFirstLaunch() { return tarvik::minutesSinceFirstLaunch(); }
int TarvikTool::getIntervalDayForFirstLaunch() { return tarvik::dayOfUse(); }
int TarvikTool::getIntervalDayForFirstLaunchUTC(int64_t timestamp) { return tarvik::utcDaysSinceFirstLaunch(timestamp); }
int TarvikTool::getIntervalDayForFirstLaunchByRealDate() { return tarvik::localDaysSinceFirstLaunch(); }
int TarvikTool::getIntervalDayForInstall() { return tarvik::utcDaysSinceInstallation(); }

// --- Files ----------------------------------------------------------------------------------------------------------

bool TarvikTool::isPath(Text text) { return tarvik::isPath(text); }
std::string TarvikTool::getFileNameForPath(Text path) { return tarvik::lastPartOf(path); }
std::string TarvikTool::getFileNameNoSuffix(Text name) { return tarvik::withoutSuffix(name); }
std::string TarvikTool::getSuffix(Text name) { return tarvik::suffixOf(name); }
std::vector<std::string> TarvikTool::getFilePathVector(Text folder) { return tarvik::fileNamesIn(folder); }
bool TarvikTool::unCompress(const char* zipPath, Text password) { return zipPath && tarvik::unpackArchive(zipPath, password); }

bool TarvikTool::loadZIP(Text localPath, Text resourceName, Text password)
{
    return tarvik::unpackPackagedArchive(localPath, resourceName, password);
}

bool TarvikTool::loadZIP(Text name, Text password)
{
    return loadZIP(vestra::FileUtils::getInstance()->getWritablePath() + name, name, password);
}

// --- Other ----------------------------------------------------------------------------------------------------------

std::string TarvikTool::getMD5(Text text) { return text.empty() ? text : vestra::md5Hex(text); }
std::string TarvikTool::getCurrentLanguageCode() { return TarvikUserData::getCurrentLanguageCode(); }
bool TarvikTool::isMemorySafe() { return tarvik::isMemorySafe(); }
void TarvikTool::swallowTouches(vestra::Node* node) { zaroz::addSwallowTouchToNode(node); }

void TarvikTool::smartScaleHeightNoContentSize(vestra::Node* node)
{
    constexpr float designHeight = 1136;
    const float share = vestra::Director::getInstance()->getVisibleSize().height / designHeight;
    if (share < 1)
        node->setScale(node->getScale() - (1 - share));
}

void TarvikTool::openTarvikCpiUrl() { tarvik::openWebPage(); }
