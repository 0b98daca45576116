// Sessions and ad revenue of an installation that the channel "unityads" brought, for that network's conversion service.
// Each event is stored until the service has confirmed it. Engine thread only.
#pragma once

#include "platform/engine/object/callbacks.h"
#include "src/tarvik_sdk/core/timer.h"
#include "src/tarvik_sdk/services.h"

#include <map>
#include <set>

class UnityEventManager {
public:
    using Text = const std::string&;

    static UnityEventManager* GetUnityEventManager();
    UnityEventManager();

    // Nothing is sent until the attribution has delivered these.
    void SaveActData(Text campaignId, Text gamerId, Text gameId, int installTime);

    void SendSessionEventByAuto(); // a session that begins now
    void recordAndSendSession(const SessionEvent_st& event);
    void scanUnityEventLogSend(); // sends the unconfirmed sessions again

    void UnityPurchaseEventCountEcpm(float worth); // of one shown ad
    void scanUnityEventRevenue(); // from now on the sum is reported, at most every five minutes

    static void UnityS2SSendLog(Text step); // Notes a step of the reporting in the verbose log.

private:
    void SendSessionEvent(const SessionEvent_st& event);
    void saveUnityEventRecordSession() const;
    void recordRevenueIfDue();
    void sendOldestRevenue();
    void saveUnityEventRecordAdRevenue() const;
    bool hasIds() const;
    void send(const SessionEvent_st& event, Text eventFields, std::function<void(bool confirmed)> done) const;

    std::string campaignId, gamerId, gameId;
    std::vector<std::string> sessions; // their times
    std::multiset<std::string> sessionsInFlight;
    std::map<int64_t, float> revenues; // by their times
    bool isRevenueInFlight = false;
    tarvik::Timer revenueTimer { "UnityEventManager_ScheduleCountTimeForAdRevenueEvent" };
    vestra::Lifetime lifetime;
};
