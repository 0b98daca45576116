// What "sdk_event.json" allows: which events may go out, with which properties, and which properties every event gets.
#pragma once

#include "src/tarvik_sdk/analytics/event_types.h"

#include <set>

class KivSdkEventConfig {
public:
    static KivSdkEventConfig* getInstance(); // reads the file once

    explicit KivSdkEventConfig(const std::string& fileContent);

    bool isSendEvent(const std::string& name) const { return _activatedEvents.contains(name); }
    void checkBaseEventProperties(const std::string& name, kivAnalytics::Properties& properties) const; // removes the unlisted
    void addBaseEventProperties(kivAnalytics::Properties& properties, int logIndex) const; // replaces none

private:
    kivAnalytics::Properties _makeBaseEventProperties(int logIndex) const;

    std::set<std::string> _baseProperties; // empty stands for all
    std::set<std::string> _activatedEvents;
    std::map<std::string, std::set<std::string>> _activatedEventsProperties;
    int appVersion; // kept, since asking the application layer for every event is slow
};
