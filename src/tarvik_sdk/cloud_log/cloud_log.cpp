/*
 * Keeps one logger, built on first use, and puts the switches of the configuration in front of it.
 * The tracking and pause functions reach it through cloudLog(); when logging is off the optional
 * stays empty and they do nothing. Firebase events also pass a filter, and some of them flush the
 * queue at once.
 */
#include "src/tarvik_sdk/cloud_log/cloud_log.h"

#include "platform/base/clock.h"
#include "platform/base/random.h"
#include "platform/base/singleton.h"
#include "src/tarvik_sdk/bridge/sdk_assert.h"
#include "src/tarvik_sdk/cloud_log/event_logger.h"
#include "src/tarvik_sdk/config/tarvik_app_config.h"
#include "src/tarvik_sdk/report/report_utils.h"

#include <optional>

namespace kivlog {

namespace {

struct CloudLog {
    CloudLog()
    {
        const TarvikAppConfig* config = TarvikAppConfig::getInstance();
        const std::string type = config->getLoggingType();
        // A misspelt type would otherwise go unnoticed, because it merely counts as not
        // "logging_all" below.
        SDK_ASSERT(type.empty() || type == "logging_all" || type == "firebase_all" || type == "firebase_watch", "type拼写错误!");
        isFiltered = config->isLoggingFilterOrNot(false);
        if (config->isLoggingOpen(type == "logging_all"))
            logger.emplace(*config);
    }

    // sendFirebaseEvent() unpacks the two members by position, so their order must match the names
    // there.
    bool isFiltered;
    std::optional<KivEventLogger> logger;
};

CloudLog& cloudLog() { return *os::singleton<CloudLog>(); }

std::string utcNowAs(const char* pattern)
{
    const std::tm now = os::clock::utcTime(getTime());
    // The longer pattern gives 20 characters and the closing null. strftime returns 0 for a text
    // that does not fit, which would make the result empty.
    char text[32];
    return { text, std::strftime(text, sizeof text, pattern, &now) };
}

}

bool isLoggingOpen() { return cloudLog().logger.has_value(); }

void sendEvent(const std::string& name, const kivAnalytics::TextProperties& parameters)
{
    if (isLoggingOpen())
        cloudLog().logger->trackEvent(name, parameters);
}

void sendFirebaseEvent(const std::string& name, kivAnalytics::ANA_LOG_EVENT_TYPE type, const kivAnalytics::Properties& parameters)
{
    using namespace kivAnalytics;
    auto& [isFiltered, logger] = cloudLog();
    const bool passesFilter = type == ANA_kRegistUser || type == ANA_kKivGeneralEvent_5Mins_Ad_Shows;
    if (!logger || (isFiltered && !passesFilter))
        return;
    logger->trackFirebaseEvent(name, parameters);
    // With the filter on, only the two types above get this far, and both are flushed at once.
    if (isFiltered || type == ANA_kRegistUser || type == ANA_kUpdateCountry || type == ANA_kUpdateUser)
        logger->forcedFlush();
}

void onPause()
{
    if (isLoggingOpen())
        cloudLog().logger->onPause();
}

void onResume()
{
    if (isLoggingOpen())
        cloudLog().logger->onResume();
}

std::string generateZuluTimeStamp() { return utcNowAs("%Y-%m-%dT%H:%M:%SZ"); }

// For example "20240131T235959-48213". The random digits make a clash within one second unlikely,
// not impossible.
std::string generateEventId() { return utcNowAs("%Y%m%dT%H%M%S-") + std::to_string(os::randomInt(10000, 99999)); }

}
