// Everything that goes over the event bus.
#pragma once

#include "src/marbo_proj/features/event_bus.h"
#include "src/marbo_proj/features/game_play_data.h"
#include "src/marbo_proj/features/navigation.h"

namespace z5 {

namespace GameFlowEvent {
struct NavigatorFirstEnterDone { };

struct ApplicationState {
    bool isFirstEnterDone; // Before that the tabs have no nodes.
    z5SceneType sceneType;
    z5NavTabType tab;
};
struct ApplicationDidEnterForeground : ApplicationState { };
struct ApplicationDidEnterBackground : ApplicationState { };
}

namespace GamePlayEvent {
struct GameEnter { };
struct GameOver { // The level was won, lost or given up.
    z5GamePlayData playData;
};
struct SucceedModuleSettled { // The player has taken the rewards of a win.
    z5GamePlayData playData;
};
struct GameQuit { // The level is left for the home page.
    z5GamePlayData playData;
};
}

namespace UserDataEvent {
struct CoinChange {
    int oldCount, newCount;
};
struct RewardGotSliently {
    z5GameAssetType asset;
    int count; // Seconds, for a timed asset.
    z5GameEventPlacement placement;
    bool popup = false; // A card pack is opened at once.
};
}

// Gives the player any asset, without an animation. The module that keeps such assets books it.
inline void grant(const UserDataEvent::RewardGotSliently& reward) { EventBus::getInstance()->trigger(reward); }

}
