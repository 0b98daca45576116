#include "src/tarvik_sdk/core/tarvik_tool.h"

#include "platform/base/clock.h"
#include "platform/base/random.h"
#include "platform/base/singleton.h"
#include "platform/engine/file/encoding.h"
#include "platform/engine/file/file_utils.h"
#include "platform/engine/scene/application.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/scene/node.h"
#include "src/kiv_core/storage/archive.h"
#include "src/tarvik_sdk/bridge/sdk_assert.h"
#include "src/tarvik_sdk/bridge/tarvik_platform.h"
#include "src/tarvik_sdk/config/tarvik_app_config.h"
#include "src/tarvik_sdk/core/tarvik_time.h"
#include "src/tarvik_sdk/report/report_basics.h"
#include "src/tarvik_sdk/store/tarvik_file.h"
#include "src/tarvik_sdk/tools/payload_codec.h"
#include "src/zaroz/node/touch_component.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <filesystem>
#include <iostream>
#include <numeric>

using tarvik::StoredCounter;
using vestra::FileUtils;

namespace {

constexpr int minutesInADay = 1440;
constexpr char badRangeMessage[] = "----------ERROR:随机值范围不对";

int intoRange(int64_t drawn, int min, int max)
{
    SDK_ASSERT(max >= min, badRangeMessage);
    return max < min ? min : static_cast<int>(min + drawn % (int64_t { max } - min + 1));
}

int pickOne(const std::set<int>& groups) { return *std::next(groups.begin(), os::randomInt(0, groups.size() - 1)); }

int groupOfFirstRun(const std::string& name, const std::function<int()>& draw)
{
    StoredCounter group(name);
    if (TarvikFile::getInstance()->isFirstLaunchGame())
        group.set(draw());
    return group.get();
}

int64_t processorMilliseconds() { return os::clock::processorMicroseconds() / 1000; }

int utcDaysBetween(int64_t earlier, int64_t later)
{
    return static_cast<int>(later / tarvik::secondsPerDay - earlier / tarvik::secondsPerDay);
}

}

TarvikTool* TarvikTool::getInstance() { return os::singleton<TarvikTool>(); }

// Both generators follow the process's own, so that a run with a given seed can be repeated.
TarvikTool::TarvikTool() : generator(os::randomEngine()()) { std::srand(os::randomEngine()()); }

// --- Payloads -------------------------------------------------------------------------------------------------------

std::string TarvikTool::decrypt(std::string text) { return tarvik::decodePayload(text); }

std::string TarvikTool::encrypt(std::string text)
{
    return tarvik::encodePayload(text.c_str(), [this] { return randomString(1).front(); });
}

std::string TarvikTool::decompress(std::string text) { return tarvik::unpackText(std::move(text)); }

std::string TarvikTool::compress(std::string text) { return tarvik::packText(text); }

// --- Random values --------------------------------------------------------------------------------------------------

int TarvikTool::randomInt(int min, int max) { return intoRange(std::rand(), min, max); }

int TarvikTool::randomIntEx(int min, int max) { return intoRange(generator(), min, max); }

float TarvikTool::randomFloat(float min, float max)
{
    return static_cast<float>(min + std::rand() / static_cast<double>(RAND_MAX) * (static_cast<double>(max) - min));
}

std::vector<int> TarvikTool::randomIntVector(int min, int max, int count)
{
    const int size = std::max(max - min + 1, 0);
    SDK_ASSERT(max >= min && count >= 0 && count <= size, badRangeMessage);
    std::vector<int> values(size);
    std::iota(values.begin(), values.end(), min);
    std::ranges::shuffle(values, os::randomEngine());
    values.resize(std::clamp(count, 0, size));
    return values;
}

std::string TarvikTool::randomString(int length)
{
    std::string text;
    for (int i = 0; i < length; ++i)
        text += lettersAndDigits[generator() % lettersAndDigits.size()];
    return text;
}

// --- Test groups ----------------------------------------------------------------------------------------------------

int TarvikTool::getABTestForFirstLaunchRandom(const std::string& name, int min, int max)
{
    return groupOfFirstRun(name, [&] { return randomInt(min, max); });
}

int TarvikTool::getABTestForFirstLaunchRandom(const std::string& name, const std::set<int>& groups)
{
    return groups.empty() ? 0 : groupOfFirstRun(name, [&] { return pickOne(groups); });
}

int TarvikTool::getABCTestForFirstLaunchRandom(const std::string& name, const int* groups, int count)
{
    return count <= 0 ? 0 : groupOfFirstRun(name, [&] { return groups[randomInt(0, count - 1)]; });
}

int TarvikTool::getABTestRandomValue(const std::string& name, const std::set<int>& groups)
{
    SDK_ASSERT(!groups.contains(0), "集合中不可以包含0!");
    if (groups.empty())
        return 0;
    StoredCounter group(name, 0, StoredCounter::Store::UserDefaults);
    if (!groups.contains(group.get()))
        group.set(pickOne(groups));
    return group.get();
}

int TarvikTool::getABTestRandomInt(const std::string& name, int start, int end)
{
    SDK_ASSERT(start <= end && (start > 0 || end < 0), "集合中不可以包含0且start必须小于等于end");
    StoredCounter group(name);
    if (group.get() < start || group.get() > end)
        group.set(randomInt(start, end));
    return group.get();
}

// --- Timers ---------------------------------------------------------------------------------------------------------

void TarvikTool::setStartTime(const std::string& name) { timers[name] = getCurTimeSec(); }

int TarvikTool::getIntervalTimeForStart(const std::string& name) const { return sinceStart(name, getCurTimeSec()); }

void TarvikTool::setStartTimeMsec(const std::string& name) { timers[name] = processorMilliseconds(); }

int TarvikTool::getIntervalTimeMsecForStart(const std::string& name) const { return sinceStart(name, processorMilliseconds()); }

int TarvikTool::sinceStart(const std::string& name, int64_t now) const
{
    const auto start = timers.find(name);
    return start == timers.end() ? 0 : static_cast<int>(now - start->second);
}

// --- Clocks ---------------------------------------------------------------------------------------------------------

int64_t TarvikTool::getCurTimeSec() { return os::clock::wholeSeconds(); }

TarvikTimeInfo TarvikTool::getTimeInfo() { return TarvikTime::getInstance()->getTimeInfo(); }

int64_t TarvikTool::getCalibrateTimestamp() { return getTimeInfo().timestamp; }

int TarvikTool::getIntervalSecForFirstLaunch()
{
    const int first = TarvikFile::getInstance()->getFirstLaunchSec();
    return static_cast<int>(getCurTimeSec() - first);
}

int TarvikTool::getIntervalMinForFirstLaunch()
{
    const int first = TarvikFile::getInstance()->getFirstLaunchMin();
    return static_cast<int>(getCurTimeSec() / 60 - first);
}

int TarvikTool::getIntervalDayForFirstLaunch() { return getIntervalMinForFirstLaunch() / minutesInADay + 1; }

int TarvikTool::getIntervalDayForFirstLaunchUTC(int64_t timestamp)
{
    return utcDaysBetween(TarvikFile::getInstance()->getFirstLaunchSec(), timestamp);
}

int TarvikTool::getIntervalDayForFirstLaunchByRealDate()
{
    const int64_t first = tarvik::localMidnightBefore(TarvikFile::getInstance()->getFirstLaunchSec());
    const int64_t today = tarvik::localMidnightBefore(getCurTimeSec());
    if (first == -1 || today == -1)
        return 0;
    // Rounded, because the day on which daylight saving begins is an hour short.
    return static_cast<int>(std::lround(static_cast<double>(today - first) / tarvik::secondsPerDay));
}

int TarvikTool::getIntervalDayForInstall()
{
    const int64_t installed = TarvikFile::getInstance()->getFirstInstallTime();
    return utcDaysBetween(installed, getCurTimeSec());
}

// --- Files ----------------------------------------------------------------------------------------------------------

bool TarvikTool::isPath(const std::string& text) { return text.find_first_of("/\\") != text.npos; }

std::string TarvikTool::getFileNameForPath(const std::string& path) { return path.substr(path.find_last_of("/\\") + 1); }

std::string TarvikTool::getFileNameNoSuffix(const std::string& name) { return name.substr(0, name.rfind('.')); }

std::string TarvikTool::getSuffix(const std::string& name) { return name.substr(name.rfind('.') + 1); }

std::vector<std::string> TarvikTool::getFilePathVector(const std::string& folder)
{
    std::error_code error;
    std::filesystem::directory_iterator entries(folder, error);
    if (error)
        std::cerr << "cannot open " << folder << std::endl;
    std::vector<std::string> names;
    for (const std::filesystem::directory_entry& entry : entries) {
        if (entry.is_regular_file(error))
            names.push_back(entry.path().filename());
    }
    return names;
}

bool TarvikTool::unCompress(const char* zipPath, const std::string& password)
{
    FileUtils* files = FileUtils::getInstance();
    const std::filesystem::path path = zipPath ? files->fullPathForFilename(zipPath) : "";
    if (!path.is_absolute()) // missing, or in the package, where nothing can be written
        return false;
    const std::string archive = files->getStringFromFile(path);
    if (archive.empty() || !Utils::extract_zip_from_string(archive, path.parent_path(), password))
        return false;
    files->removeFile(path);
    return true;
}

bool TarvikTool::loadZIP(const std::string& localPath, const std::string& resourceName, const std::string& password)
{
    FileUtils* files = FileUtils::getInstance();
    if (!files->isFileExist(localPath)) {
        const vestra::Data archive = files->getDataFromFile(resourceName);
        if (archive.isNull() || !files->writeDataToFile(archive, localPath))
            return false;
    }
    return unCompress(localPath.c_str(), password);
}

bool TarvikTool::loadZIP(const std::string& name, const std::string& password)
{
    return loadZIP(FileUtils::getInstance()->getWritablePath() + name, name, password);
}

// --- Other ----------------------------------------------------------------------------------------------------------

std::string TarvikTool::getMD5(const std::string& text) { return text.empty() ? text : vestra::md5Hex(text); }

std::string TarvikTool::getCurrentLanguageCode() { return vestra::Application::getInstance()->getCurrentLanguageCode(); }

bool TarvikTool::isMemorySafe()
{
    constexpr int tooLittle = 300; // megabytes; 0 is no answer
    const int available = TarvikPlatform::getAvailableMemory();
    return available < 1 || available > tooLittle;
}

void TarvikTool::swallowTouches(vestra::Node* node) { zaroz::addSwallowTouchToNode(node); }

void TarvikTool::smartScaleHeightNoContentSize(vestra::Node* node)
{
    constexpr float designHeight = 1136;
    const float share = vestra::Director::getInstance()->getVisibleSize().height / designHeight;
    if (share < 1)
        node->setScale(node->getScale() - (1 - share));
}

void TarvikTool::openTarvikCpiUrl()
{
    const std::string page = TarvikAppConfig::getInstance()->getHost("web_page");
    if (!page.empty())
        vestra::Application::getInstance()->openURL(page);
}
