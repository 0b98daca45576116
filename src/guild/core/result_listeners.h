// Hears the results of server calls for as long as it lives. Unlike a CompoGuild it needs no node on the screen.
#pragma once

#include "platform/engine/input/event.h"
#include "src/guild/network/result_events.h"

namespace guild {

class ResultListeners {
public:
    ResultListeners() = default;
    ResultListeners(const ResultListeners&) = delete;
    ~ResultListeners() { clear(); }

    void onResult(const std::string& event, std::function<void(const NetWorkEndData&)> listener);
    void onSuccess(const std::string& event, std::function<void()> listener);
    void onEvent(const std::string& event, std::function<void()> listener); // For any custom event, also one without a record.
    void clear();

private:
    void add(const std::string& event, vestra::CustomEventListener::Callback callback);

    vestra::RefVector<vestra::CustomEventListener> listeners;
};

}
