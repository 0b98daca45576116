/*
 * Turns happenings in the game into named events with a flat set of properties. Each goes through
 * one helper to KivGoogleAnalytics::sendVOvEvent, which sends it as ANA_kGameEvent and skips the
 * name filter. A property list in sdk_event.json under the same name would still trim it.
 */
#include "src/tarvik_sdk/analytics/ga_game_custom.h"

#include "src/tarvik_sdk/analytics/kiv_google_analytics.h"

namespace ga_game {

namespace {

void sendGameEvent(const char* name, kivAnalytics::Properties properties)
{
    kivAnalytics::KivGoogleAnalytics::getInstance()->sendVOvEvent(name, std::move(properties));
}

}

void GAGameCustom::onRVReward(int level, int price, const std::string& sku)
{
    // This name differs from "ANA_GetRvReward", the one that KivGoogleAnalytics::getReward sends
    // under, so the two count as separate events.
    sendGameEvent("ANA_kGetRvReward", { { "level_id", level }, { "price", price }, { "sku", sku } });
}

void GAGameCustom::onIAP(int level, const std::string& sku, float price)
{
    sendGameEvent("ANA_kInAppPurchase", { { "level_id", level }, { "price", price }, { "sku", sku } });
}

void GAGameCustom::onRoomTaskEnd(const std::string& taskId, int level, int roomId, int dayId, int haveStar)
{
    sendGameEvent("ANA_kce_TaskEnd",
        { { "task_id", taskId }, { "level_id", level }, { "room_id", roomId }, { "day_id", dayId }, { "have_star", haveStar } });
}

void GAGameCustom::onGotSkin(int level, int coins, int price, int items)
{
    sendGameEvent("ANA_kce_Skins", { { "level_id", level }, { "coins", coins }, { "price", price }, { "items", items } });
}

void GAGameCustom::onRelive(int level, int byType, int reliveType)
{
    sendGameEvent("ANA_kce_Relive", { { "level_id", level }, { "by_type", byType }, { "relive_type", reliveType } });
}

void GAGameCustom::onGetLive(int level, int price, int lives)
{
    sendGameEvent("ANA_kce_GetLive", { { "level_id", level }, { "price", price }, { "live_num", lives } });
}

}
