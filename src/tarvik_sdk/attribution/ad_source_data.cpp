#include "src/tarvik_sdk/attribution/ad_source_data.h"

#include "src/kiv_core/json/json_values.h"
#include "src/tarvik_sdk/report/report_basics.h"

namespace adsource {

using tarvik::userDefaults;

namespace {

constexpr char sourceKey[] = "asd213_b1";
constexpr char bestSourceKey[] = "asd213_z1";
constexpr char finishedKey[] = "asd213_c1";
constexpr char overruledKey[] = "asd213_a1";
constexpr char logKey[] = "adsource_logs2";
constexpr char logSentKey[] = "asd213_d1";

std::string keyOfType(const std::string& key, AdSourceFromType type)
{
    return key + "_" + std::to_string(static_cast<int>(type));
}

AdSource loadSource(const std::string& key)
{
    return AdSource::fromJson(kivcore::parseJson(userDefaults().getStringForKey(key)));
}

void storeSource(const std::string& key, const AdSource& source)
{
    userDefaults().setStringForKey(key, source.toJson().dumpCompact());
}

}

AdSource AdSourceData::getSource(AdSourceFromType type) { return loadSource(keyOfType(sourceKey, type)); }
void AdSourceData::saveAdSource(const AdSource& source) { storeSource(keyOfType(sourceKey, source.fromType), source); }
AdSource AdSourceData::getMaxPrioritySource() { return loadSource(bestSourceKey); }
void AdSourceData::saveMaxPrioritySource(const AdSource& source) { storeSource(bestSourceKey, source); }

bool AdSourceData::isSourceRequestFinished(AdSourceFromType type)
{
    return userDefaults().getBoolForKey(keyOfType(finishedKey, type));
}

void AdSourceData::setSourceReuestFinished(AdSourceFromType type)
{
    userDefaults().setBoolForKey(keyOfType(finishedKey, type), true);
}

bool AdSourceData::isIgnoreS2SRequestSent() { return userDefaults().getBoolForKey(overruledKey); }
void AdSourceData::onIgnoreS2SRequestSent() { userDefaults().setBoolForKey(overruledKey, true); }

std::string AdSourceData::getSourceLogString() { return userDefaults().getStringForKey(logKey); }

void AdSourceData::addAndSaveLog(const std::string& entry)
{
    constexpr size_t fullLength = 2000;
    const std::string log = getSourceLogString();
    if (log.size() >= fullLength)
        return;
    userDefaults().setStringForKey(logKey, log + "@@_@@" + entry);
    setLogSynched(false);
}

void AdSourceData::addAndSaveLog(const std::string& key, const std::string& value)
{
    constexpr size_t longest = 500;
    const std::string entry = key + "@_@" + value;
    addAndSaveLog(entry.size() > longest ? entry.substr(0, longest - 1) + "_cutted" : entry);
}

bool AdSourceData::isLogSynched() { return userDefaults().getBoolForKey(logSentKey, true); }
void AdSourceData::setLogSynched(bool synched) { userDefaults().setBoolForKey(logSentKey, synched); }

}
