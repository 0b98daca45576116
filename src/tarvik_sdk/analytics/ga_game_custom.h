// The game's own analytics events. No filter holds them back.
#pragma once

#include <string>

namespace ga_game {

// Holds no state, so nothing has to be created first. The first call also starts
// KivGoogleAnalytics if nothing has used it yet, which sends the start events ahead of the game's
// own.
class GAGameCustom {
public:
    static void onRVReward(int level, int price, const std::string& sku);
    static void onIAP(int level, const std::string& sku, float price);
    static void onRoomTaskEnd(const std::string& taskId, int level, int roomId, int dayId, int haveStar);
    static void onGotSkin(int level, int coins, int price, int items);
    static void onRelive(int level, int byType, int reliveType);
    static void onGetLive(int level, int price, int lives);
};

}
