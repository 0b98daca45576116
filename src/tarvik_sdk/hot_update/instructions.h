// The conversation with the hot-update server: one request that describes the client, one answer that says what to install.
#pragma once

#include "platform/base/json.h"
#include "src/tarvik_sdk/hot_update/progress.h"

#include <atomic>
#include <optional>

namespace SdkHttpUtils {

struct HttpRequestConfig {
    std::string path;
    std::string body;
    std::vector<std::string> headers { "Accept-Encoding: gzip, deflate", "Connection: keep-alive", "Accept: */*",
        "User-Agent: TarvikSDK/1.0", "Content-Type: application/json" };
    int retryCount = 3;
    int retryDelaySec = 2; // doubles after each attempt
    int timeoutSec = 15;
};

}

namespace HotUpdate {

struct AskForUpdateConfig {
    bool isForce = false;
    std::string url, title, msg;
};

// --- The request ------------------------------------------------------------------------------------------------------

inline constexpr char kRolloutIDKey[] = "hot_update_rollout_id";
int getRolloutID(); // drawn once, from 0 to 99

json11::Json::object describePlayer(); // engine thread only
json11::Json::object getHotUpdateDefaultClientInfo(json11::Json::object player, const LocalState& installed);
json11::Json::object mergeJson(json11::Json::object defaults, const json11::Json::object& extra); // `extra` wins

struct Response {
    int status = 0; // 0 when no answer came; the body is then the reason
    std::string body;
};

// `wait` is called with the seconds to wait after each failed attempt, also after the last.
Response requestWithRetry(const std::string& host, const SdkHttpUtils::HttpRequestConfig& config,
    const std::atomic<bool>& cancelled, const std::function<void(int seconds)>& wait);

// --- The answer -------------------------------------------------------------------------------------------------------

// Appends the patches and key-value updates to the run. Gives the request to upgrade the application, if there is one.
std::optional<AskForUpdateConfig> processInstructions(const json11::Json& instructions, Progress& progress);

}
