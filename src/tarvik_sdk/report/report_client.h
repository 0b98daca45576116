// Requests to the report servers, with resends, and downloads. TarvikNet and GameToolNet are this with a table of addresses.
//
// Engine thread only. The callback of a request is called exactly once: with the answer, or with "NETWORK_FAIL".
#pragma once

#include "platform/engine/net/downloader.h"
#include "platform/engine/object/callbacks.h"
#include "src/tarvik_sdk/report/http_call.h"

#include <functional>
#include <map>
#include <span>
#include <string>

enum class NET_ACT {
    HouseAdList = 0,
    HouseAdShown = 1,
    HouseAdClicked = 2,
    HouseAdTracking = 3,
    UserInfo = 4,
    GameOut = 5,
    PlayLevel = 6,
    SdkConfig = 7,
    AdPosition = 8,
    AdPositionDay = 9,
    LevelEventsByGet = 10,
    LevelEvents = 11,
    LevelReplay = 12,
    Statistics = 13,
    AdVipUser = 14,
    AttributionRequest = 15,
    AttributionSuperseded = 16,
    AttributionLog = 17,
    DayData = 18,
    Props = 19,
    Purchases = 20,
    ServerDate = 21,
    DailyRetention = 22,
    RetentionByGet = 23,
    Retention = 24,
    NetworkCheck = 26,
};

namespace tarvik {

inline constexpr char networkFail[] = "NETWORK_FAIL";
inline constexpr char downloadSuccess[] = "DOWNLOAD_SCUESS";
inline constexpr char downloadFail[] = "DOWNLOAD_FAIL";

struct Endpoint {
    enum Answer { Plain = 0, Gzipped = 1, StatusTested = 2 };

    NET_ACT act;
    const char* host; // a key of the section "hosts" in "app.txt"
    const char* target;
    int answer = Plain;
};

class ReportClient {
public:
    using Callback = std::function<void(const std::string&)>; // may be empty

    explicit ReportClient(std::span<const Endpoint> endpoints);
    ~ReportClient(); // what is on its way never calls back

    std::string getUrl(NET_ACT act) const; // "" for an act of another table, or without a host
    bool checkResponeDataStatus(NET_ACT act, const std::string& answer) const;

    // A GET with the payload appended to the address as it is. Each resend comes `delaySeconds` after a failure.
    void sendHttp(NET_ACT act, const std::string& payload, Callback callback, int resends, int delaySeconds);
    void post(NET_ACT act, const std::string& body, Callback callback, int resends, int delaySeconds);

    // The same, beginning after the delay.
    void sendHttpDyTime(NET_ACT act, const std::string& payload, Callback callback, int resends, int delaySeconds);
    void postDelayTime(NET_ACT act, const std::string& body, Callback callback, int resends, int delaySeconds);

protected:
    // Ends with "DOWNLOAD_SCUESS" or "DOWNLOAD_FAIL". False, and no call, when that address is being downloaded already.
    bool download(
        const std::string& url, const std::string& storagePath, Callback onEnd, std::function<void(float percent)> onProgress);

private:
    struct Request {
        NET_ACT act;
        HttpCall call;
        Callback callback;
        int resends;
        int delaySeconds;
    };
    struct Download {
        Callback onEnd;
        std::function<void(float)> onProgress;
    };

    const Endpoint* find(NET_ACT act) const;
    bool answers(NET_ACT act, Endpoint::Answer kind) const;
    HttpCall getCall(NET_ACT act, const std::string& payload) const;
    HttpCall postCall(NET_ACT act, const std::string& body) const;
    void send(const Request& request);
    void sendLater(Request request);
    void receive(Request request, int status, const std::string& body);
    void tellProgress(const std::string& url, int64_t soFar, int64_t expected);
    void endDownload(const std::string& url, const char* outcome);

    std::span<const Endpoint> endpoints;
    int delayedSends = 0; // gives each a timer of its own
    std::map<std::string, Download> downloads; // by address
    vestra::Downloader downloader;
    vestra::Lifetime lifetime;
};

}
