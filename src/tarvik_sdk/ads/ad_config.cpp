/*
 * Picks the ad file, whether price floors are computed and by which algorithm, from remote values
 * first and otherwise from the app's own configuration. initAdConfig loads these choices and then
 * registers for fetches. A fetch leaves the loaded members as they are: it writes the algorithm
 * and run type to the user defaults, may start a model download, and reports where new values
 * differ from loaded ones. finishUpdate closes the round, at once or, while a download runs, when
 * that completes.
 */
#include "src/tarvik_sdk/ads/ad_config.h"

#include "platform/base/singleton.h"
#include "platform/engine/file/user_defaults.h"
#include "src/tarvik_sdk/ads/ad_utils.h"
#include "src/tarvik_sdk/ads/partners.h"
#include "src/tarvik_sdk/bridge/ad_platform_utils.h"
#include "src/tarvik_sdk/bridge/sdk_assert.h"
#include "src/tarvik_sdk/bridge/tarvik_platform.h"
#include "src/tarvik_sdk/config/remote_config.h"
#include "src/tarvik_sdk/config/tarvik_app_config.h"
#include "src/tarvik_sdk/core/tarvik_sdk.h"
#include "src/tarvik_sdk/store/test_groups.h"
#include "src/tarvik_sdk/tools/random_values.h"

#include <algorithm>
#include <fmt/core.h>

namespace ad {

using json11::Json;

namespace {

// The user defaults that hold the algorithm for the next load of the strategy.
constexpr char algorithmKey[] = "KivDypricingAlgoType";
// A stored 0 stands for no choice yet; _loadAdStrategy then draws one.
constexpr char runTypeKey[] = "KivDypricingAlgoRunType";

vestra::UserDefaults& storedChoices() { return *vestra::UserDefaults::getInstance(); }
void storeAlgorithm(AdStrategyType type) { storedChoices().setIntegerForKey(algorithmKey, static_cast<int>(type)); }

// A non-empty string from getJson counts as a failure and yields a null Json. Looking up a key in
// a null Json gives null again, so callers can chain lookups without checking each step.
Json remoteValue(const std::string& key)
{
    Json value;
    return kivgoogle::KivGoogleRemoteConfig::getInstance()->getJson(key, value).empty() ? value : Json();
}

// Only presence is checked. A member of the wrong type passes and later reads as an empty string,
// 0 or false, while a value that is no object has no members and fails.
bool hasMembers(const Json& object, std::initializer_list<const char*> names)
{
    return std::ranges::all_of(names, [&](const char* name) { return object.object_items().contains(name); });
}

const char* fileKeyForMemory(int megabytes)
{
    // A reading of 0 or less gets the ordinary file, as does a large memory: 1500 gives
    // "file_path_no_ads", 1501 gives "file_path_low_memory" and 2001 is back at "file_path".
    if (megabytes < 1 || megabytes > 2000)
        return "file_path";
    return megabytes <= 1500 ? "file_path_no_ads" : "file_path_low_memory";
}

// The properties of "Remote_Updated": each value before and after.
struct RemoteChanges {
    void add(const std::string& name, Json before, Json after)
    {
        values["b_" + name] = std::move(before);
        values["a_" + name] = std::move(after);
    }
    void addIfChanged(const std::string& name, const Json& before, const Json& after)
    {
        if (before != after)
            add(name, before, after);
    }
    void send() const
    {
        if (!values.empty())
            reports().customEvent("Remote_Updated", values);
    }

    Json::object values;
};

}

AdConfig* AdConfig::getInstance() { return os::singleton<AdConfig>(); }

void AdConfig::initAdConfig()
{
    const int bucket = tarvik::lastingGroup("Kiv_Ad_Admob_Bid_Special_Bind", 1, 100);
    // With a ratio of 30 the buckets 1 to 30 take part; 0 admits no bucket and 100 admits them
    // all.
    _useSpecialBind = TarvikAppConfig::getInstance()->getBindSpecialWaterfallRatio() >= bucket;
    reloadAdConfig();
    kivgoogle::KivGoogleRemoteConfig::getInstance()->registeFetchCallBack(lifetime.guard([this] { _fetchFinished(); }));
}

void AdConfig::reloadAdConfig()
{
    // A complete remote entry replaces all three values together, so remote and local settings are
    // not mixed.
    if (const auto remote = remoteMediation()) {
        _mediation = remote->name;
        _adFileName = remote->fileName;
        _isDynamic = remote->isDynamic;
    } else {
        _loadMediationTypeFromAppConfig();
    }
    // Has to follow the choice above, because the strategy's name depends on _isDynamic.
    _loadAdStrategy();
}

void AdConfig::checkAdConfigPackageName(const std::string& packageInFile, const std::string& fileName)
{
    const std::string package = TarvikPlatform::getPackageName();
    SDK_ASSERT(package == packageInFile, fmt::format("包名不匹配({}) 期待：{} 得到：{}", fileName, package, packageInFile),
        AssertLevel::Dialog);
}

void AdConfig::setDebugMode(bool on) { AdPlatformUtils::setDebugMode(on); }

std::optional<AdConfig::Mediation> AdConfig::remoteMediation()
{
    // The remote value is an object keyed by the ad group as text, so group 3 reads the member
    // "3". An entry that lacks one of the three members is ignored as a whole.
    const Json entry = remoteValue("MediationType")[std::to_string(TarvikSdk::getInstance()->getAdGroup())];
    if (!hasMembers(entry, { "mediation", "file_path", "use_dy_pricing" }))
        return {};
    return Mediation { entry["mediation"].string_value(), entry["file_path"].string_value(),
        entry["use_dy_pricing"].bool_value() };
}

void AdConfig::_loadMediationTypeFromAppConfig()
{
    const TarvikAppConfig& config = *TarvikAppConfig::getInstance();
    const int group = TarvikSdk::getInstance()->getAdGroup();
    // The group's own section counts only while the test is open and lists the group; group 4 then
    // reads "ab_test_4".
    const bool isInTest = config.isSectionOpenBool("ab_test", "open") && config.getAdTestGroup().contains(group);
    const std::string section = isInTest ? fmt::format("ab_test_{}", group) : "ad_init";

    _isDynamic = config.getConfigBoolValue(section, "use_dy_pricing", _isDynamic);
    std::string file = config.getConfigStringValue(section, fileKeyForMemory(TarvikPlatform::getTotalMemory()));
    // A section without a file for this memory size falls back to its ordinary one, and then to
    // the name already held.
    if (file.empty())
        file = config.getConfigStringValue(section, "file_path", _adFileName);
    // A file named for this channel wins over the one found so far, which serves as the default.
    _mediation = _adFileName = config.getConfigStringValue(section, "file_path_" + reports().getChannelLabel(), file);
}

void AdConfig::_loadAdStrategy()
{
    using enum AdStrategyType;
    _dyPricingAlgorithm = AdStrategyType(storedChoices().getIntegerForKey(algorithmKey, static_cast<int>(ReleaseCandidate)));
    // The release candidate needs its model. Without it this run collects data instead, and so do
    // later ones until a fetch or a finished download stores the candidate again.
    if (_dyPricingAlgorithm == ReleaseCandidate && !floors().isAlgoRCAvailable())
        _dyPricingAlgorithm = DataCollection;
    // Written back so that finishUpdate compares a fetch with what was really loaded. Otherwise
    // the fallback above would show up there as a remote change.
    storeAlgorithm(_dyPricingAlgorithm);

    _dyPricingAlgoRunType = storedChoices().getIntegerForKey(runTypeKey);
    // Drawn once and kept, so that a player stays with the same run type over later loads until a
    // remote "runType" replaces it.
    if (_dyPricingAlgoRunType == 0) {
        _dyPricingAlgoRunType = tarvik::RandomValues::getInstance()->randomInt(2, 3);
        storedChoices().setIntegerForKey(runTypeKey, _dyPricingAlgoRunType);
    }
    const char* algorithm = _dyPricingAlgorithm == ReleaseCandidate ? "rc" : "dc";
    // Data collection with run type 3 gives "dynamic_dc_3". Without computed floors the name is
    // "static", whatever algorithm was chosen.
    _nowAdStrategyStr = _isDynamic ? fmt::format("dynamic_{}_{}", algorithm, _dyPricingAlgoRunType) : "static";
}

// --- Fetched remote configuration. It is only stored and reported; the next load of the strategy applies it --------------

void AdConfig::_fetchFinished()
{
    _sendMediationTypeUpdatedEvent();
    _updateAdLoadStrategy();
    // During a download the algorithm and the model version are still open, so the completion
    // callback calls finishUpdate instead.
    if (!_isDownloading)
        finishUpdate();
}

void AdConfig::_sendMediationTypeUpdatedEvent() const
{
    const auto remote = remoteMediation();
    if (!remote)
        return;
    RemoteChanges changes;
    if (!remote->name.empty())
        changes.addIfChanged("mediation", _mediation, remote->name);
    // isDynamic is reported along with a new file name, even when it stays the same itself.
    if (!remote->fileName.empty() && remote->fileName != _adFileName) {
        changes.add("filePath", _adFileName, remote->fileName);
        changes.add("isDynamic", _isDynamic, remote->isDynamic);
    }
    changes.send();
}

void AdConfig::_updateAdLoadStrategy()
{
    const Json pricing = remoteValue("DyPricingConfig");
    // A reference into pricing, which therefore has to stay alive as a local.
    const Json& entry = pricing[std::to_string(TarvikSdk::getInstance()->getUserGroup())];
    // Any strategy other than "dc" asks for the release candidate, and _prepareDownload decides
    // whether it can be had.
    if (hasMembers(entry, { "strategy" }))
        storeAlgorithm(entry["strategy"] == "dc" ? AdStrategyType::DataCollection : _prepareDownload(pricing));
    if (hasMembers(entry, { "runType" }))
        storedChoices().setIntegerForKey(runTypeKey, entry["runType"].int_value());
}

AdStrategyType AdConfig::_prepareDownload(const Json& pricing)
{
    using enum AdStrategyType;
    // Without a file to fetch, the candidate is chosen only if its model is already there.
    if (!hasMembers(pricing, { "RCFiles" }))
        return floors().isAlgoRCAvailable() ? ReleaseCandidate : DataCollection;
    const Json& files = pricing["RCFiles"];
    if (!hasMembers(files, { "url", "md5", "ver" }))
        return DataCollection;

    const int version = files["ver"].int_value();
    // With model 3 in use and version 4 offered, a download starts unless a file with that
    // checksum exists. An offered version 3 starts none.
    if (floors().getModelCurVersion() < version && !floors().isDownLoadConfigExisting(files["md5"].string_value())) {
        _isDownloading = true;
        // The completion comes a frame later at the earliest, so that its verdict is stored after this function's.
        floors().startDownloadRCConfigFile(files["url"].string_value(), files["md5"].string_value(),
            lifetime.guardOnEngineThread([this, version](bool success) { configDownloadCompletedCallback(version, success); }));
    }
    // Returned while a download may still be running; if that fails, the callback overwrites the
    // stored choice with data collection.
    return ReleaseCandidate;
}

void AdConfig::configDownloadCompletedCallback(int version, bool success)
{
    _isDownloading = false;
    storeAlgorithm(success ? AdStrategyType::ReleaseCandidate : AdStrategyType::DataCollection);
    // The version must be set before finishUpdate, which compares it with the model in use for
    // "model_ver".
    if (success)
        floors().setModelConfigVersion(version);
    finishUpdate();
}

void AdConfig::finishUpdate() const
{
    RemoteChanges changes;
    changes.addIfChanged("algo", static_cast<int>(_dyPricingAlgorithm), storedChoices().getIntegerForKey(algorithmKey));
    changes.addIfChanged("runtype", _dyPricingAlgoRunType, storedChoices().getIntegerForKey(runTypeKey));
    changes.addIfChanged("model_ver", floors().getModelCurVersion(), floors().getModelConfigVersion());
    changes.send();
    // Called even when nothing changed and no event was sent.
    AdUtils::shared()->remoteConfigUpdateCompleted();
}

}
