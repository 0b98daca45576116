#include "src/tarvik_sdk/config/tarvik_app_config.h"

#include "platform/base/singleton.h"
#include "platform/engine/file/file_utils.h"
#include "src/tarvik_sdk/bridge/sdk_assert.h"
#include "src/tarvik_sdk/bridge/tarvik_platform.h"
#include "src/tarvik_sdk/store/stored_counter.h"

#define SI_NO_CONVERSION
#include <SimpleIni.h>

struct TarvikAppConfig::Document : CSimpleIniA {
    bool isSound = false; // A file that is faulty as a whole has been reported, so its missing keys are not.
};

TarvikAppConfig* TarvikAppConfig::getInstance()
{
    return os::singleton<TarvikAppConfig>(
        [] { return new TarvikAppConfig(vestra::FileUtils::getInstance()->getStringFromFile("app.txt")); });
}

// Only the first fault is told: a second dialog would take the place of the one that names the cause.
TarvikAppConfig::TarvikAppConfig(Text fileContent) : document(std::make_unique<Document>())
{
    constexpr long formatVersion = 3;
    if (fileContent.empty())
        SDK_ASSERT(false, "未能读取app.txt配置文件", AssertLevel::Dialog);
    else if (document->LoadData(fileContent) < 0)
        SDK_ASSERT(false, "解析app.txt有误", AssertLevel::Dialog);
    else if (getConfigLongValue("", "version", 0) != formatVersion)
        SDK_ASSERT(false, "当前SDK需要版本号为3的配置文件，请查看文档", AssertLevel::Dialog);
    else
        document->isSound = true;
}

TarvikAppConfig::~TarvikAppConfig() = default;

std::string TarvikAppConfig::getConfigStringValue(Text section, Text key, Text fallback) const
{
    return document->GetValue(section.c_str(), key.c_str(), fallback.c_str());
}

bool TarvikAppConfig::getConfigBoolValue(Text section, Text key, bool fallback) const
{
    return document->GetBoolValue(section.c_str(), key.c_str(), fallback);
}

long TarvikAppConfig::getConfigLongValue(Text section, Text key, long fallback) const
{
    return document->GetLongValue(section.c_str(), key.c_str(), fallback);
}

double TarvikAppConfig::getConfigDoubleValue(Text section, Text key, double fallback) const
{
    return document->GetDoubleValue(section.c_str(), key.c_str(), fallback);
}

std::set<int> TarvikAppConfig::getAdTestGroup() const
{
    std::vector<int> groups;
    string2Vector(groups, getConfigStringValue("ab_test", "group"), ',');
    return { groups.begin(), groups.end() };
}

int TarvikAppConfig::getAdSourceStartAppVersion() const
{
    constexpr int missing = -1;
    tarvik::StoredCounter version(
        "TarvikAppConfig_adSourceFirstSaveVersion_no1", missing, tarvik::StoredCounter::Store::UserDefaults);
    if (version.get() == missing) {
        const int configured = static_cast<int>(getConfigLongValue("", "adSourceStartAppVersion", missing));
        version.set(configured != missing ? configured : TarvikPlatform::getAppVersion());
    }
    return version.get();
}

std::string TarvikAppConfig::getGoogleS2SDeviceToken() const
{
    std::string token = getConfigStringValue("gs2s", "googleS2SToken");
    SDK_ASSERT(!token.empty() || !document->isSound, "请在app.ini中配置google s2s的token", AssertLevel::Dialog);
    return token;
}

std::string TarvikAppConfig::getGoogleS2SLinkId() const
{
    std::string linkId = getConfigStringValue("gs2s", "googleS2SLinkId");
    SDK_ASSERT(!linkId.empty() || !document->isSound, "请在app.ini中配置google s2s的link id", AssertLevel::Dialog);
    return linkId;
}
