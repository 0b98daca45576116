// The ad configuration document and the server parameters, a flat map of texts that is embedded in it and that the
// configuration server may replace. Engine thread only.
#pragma once

#include "platform/base/json.h"

#include <string>

class TarvikServerConfig {
public:
    static TarvikServerConfig* getInstance();

    // Reads the ad configuration file, and decides once for the installation which reports the player is sampled for.
    void init(int mode);
    void reloadConfig() { init(mode); }

    json11::Json getJsonServerConfig() const { return adConfig; }
    bool hasAppLovinBidder() const;
    std::string getParametersForKey(const std::string& key) const { return parameters[key].string_value(); }

    // The configuration server's answer: its parameters hold at once; the document itself is only stored.
    void updateJsonParameters(const std::string& text);
    void setServerConfig(const std::string& text);
    std::string getServerConfig() const;

    bool isGameUpdatePrompt() const; // whether a newer version of the application can be fetched now
    void gameUpdateToStore() const;

private:
    void _readAdConfig(std::string& text) const;
    void takeParametersOf(const json11::Json& document);
    void sampleUser() const;
    void forceUpdateIfAsked() const;

    int mode = 0;
    json11::Json adConfig = "";
    json11::Json parameters;
};
