// The values that the application layer fetches from its remote configuration service. Engine thread only.
#pragma once

#include "platform/base/json.h"

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

namespace kivgoogle {

class KivGoogleRemoteConfig {
public:
    static KivGoogleRemoteConfig* getInstance();
    KivGoogleRemoteConfig() { _init(); }

    void registeFetchCallBack(std::function<void()> callback); // once: when the fetch is complete, or at once if it is
    void forchFetchAndActive(std::function<void()> callback); // fetches again
    void callbackWithFetchActiveFinished(); // the application layer's answer

    // The values that are active now.
    std::string getString(const std::string& key) const;
    bool getBool(const std::string& key) const;
    int64_t getLong(const std::string& key) const;
    double getDouble(const std::string& key) const;
    std::string getJson(const std::string& key, json11::Json& out) const; // returns the parser's error, or ""

private:
    void _init();

    bool isFetchActivated = false;
    std::vector<std::function<void()>> fetchCallbacks;
};

}
