// Turns what happens to ads and to the application into small JSON records. Engine thread only.
//
// No server takes this log, so no record leaves the device, and only the latest ones are kept, in memory.
#pragma once

#include "platform/base/json.h"

#include <deque>
#include <functional>

namespace adsource {
struct AdSource;
}

namespace ad {

class AdWorthLogSender {
public:
    using Text = const std::string&;

    static constexpr size_t keptRecords = 50;

    static AdWorthLogSender* getInstance();

    // --- The player -----------------------------------------------------------------------------------------------
    void _registUser(); // Once for an installation.
    void onAdWorthCountryGot(Text country); // Only when it differs from the one that was last recorded.
    void onAdSourceGot(Text api, const adsource::AdSource& source);
    void onGotIPAndServerTime(Text ip) { _addOneLog(Kind::Address, { { "ip", ip } }); }
    void onLevelStart(int level) { _addOneLog(Kind::LevelStart, { { "level_id", level } }); }
    void onAppResume() { _addOneLog(Kind::Resume, {}); }
    void onAppPause() { _addOneLog(Kind::Pause, {}); }

    // --- Ads ------------------------------------------------------------------------------------------------------
    void onAdLoadSuccessed(Text adId) { _addOneLog(Kind::LoadResult, { { "ad_id", adId }, { "result", 1 } }); }
    void onAdLoadFailed(Text adId, bool flag, Text message);
    void onAdShouldShow_Banner() { _addOneLog(Kind::ShouldShow, { { "ad_type", 1 } }); }
    void onAdShouldShow_Interstitial() { _addOneLog(Kind::ShouldShow, { { "ad_type", 2 } }); }
    void onAdShow(Text adId) { _addOneLog(Kind::Show, { { "ad_id", adId } }); }
    void onAdClicked(Text adId) { _addOneLog(Kind::Click, { { "ad_id", adId } }); }

    // --- For a sender ---------------------------------------------------------------------------------------------
    const std::deque<json11::Json>& records() const { return queue; } // The oldest comes first.
    static int _logIndex(); // The next number of a count that goes on across restarts.
    static void _postDataToServer(Text url, Text body, std::function<void(bool accepted)> done);

private:
    // The "id" of a record.
    enum class Kind {
        Registration = 1,
        Country,
        LevelStart,
        LoadResult,
        Show,
        Click,
        Source,
        ShouldShow,
        Resume,
        Pause,
        Address
    };

    void _addOneLog(Kind kind, json11::Json::object record);

    std::deque<json11::Json> queue;
};

inline AdWorthLogSender& adLog() { return *AdWorthLogSender::getInstance(); }

}
