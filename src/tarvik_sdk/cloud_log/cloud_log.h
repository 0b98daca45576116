// The cloud log copies the analytics events to a logging service, in batches. "app.txt" switches it on; the first call of
// any function here starts it. Engine thread only.
#pragma once

#include "src/tarvik_sdk/analytics/event_types.h"

namespace kivlog {

bool isLoggingOpen();
inline bool confirmLoggingState() { return isLoggingOpen(); }

void sendEvent(const std::string& name, const kivAnalytics::TextProperties& parameters = {});
void sendFirebaseEvent(
    const std::string& name, kivAnalytics::ANA_LOG_EVENT_TYPE type, const kivAnalytics::Properties& parameters);

void onPause();
void onResume();

// The forms of the parameters "timestamp" and "insertId", which the service reads.
std::string generateZuluTimeStamp();
std::string generateEventId();

}
