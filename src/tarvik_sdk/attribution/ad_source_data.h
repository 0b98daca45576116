// What the attribution keeps over restarts, in the user defaults.
#pragma once

#include "src/tarvik_sdk/attribution/ad_source.h"

namespace adsource {

class AdSourceData {
public:
    // A source that was never stored has the type None.
    static AdSource getSource(AdSourceFromType type);
    static void saveAdSource(const AdSource& source);
    static AdSource getMaxPrioritySource();
    static void saveMaxPrioritySource(const AdSource& source);

    static bool isSourceRequestFinished(AdSourceFromType type);
    static void setSourceReuestFinished(AdSourceFromType type);
    static bool isIgnoreS2SRequestSent();
    static void onIgnoreS2SRequestSent();

    // The log stops growing at about 2000 characters.
    static std::string getSourceLogString();
    static void addAndSaveLog(const std::string& entry);
    static void addAndSaveLog(const std::string& key, const std::string& value);
    static bool isLogSynched();
    static void setLogSynched(bool synched);
};

}
