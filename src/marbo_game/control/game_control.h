// Owns the modules of a level, and tells them of its events in a fixed order.
#pragma once

#include "src/marbo_game/bars/stash_adapter.h"
#include "src/marbo_game/board/board_template.h"
#include "src/marbo_game/boosters/prop_adapter.h"
#include "src/marbo_game/common/game_data_center.h"
#include "src/marbo_game/common/game_notify.h"
#include "src/marbo_game/common/game_protocol.h"
#include "src/marbo_game/common/game_recorder.h"
#include "src/marbo_game/common/level_phases.h"
#include "src/marbo_game/control/debug_panel.h"
#include "src/marbo_game/hud/game_layout.h"
#include "src/marbo_game/hud/load_adapter.h"
#include "src/marbo_game/hud/pause_adapter.h"

namespace z5 {

struct z5GameControlSubSystem : LevelPhases {
    z5GameBoardTemplate board;
    z5GamePropAdapter boosters;
    z5GameStashAdapter bars;
    z5GamePauseAdapter pause;
    z5GameLoadAdapter loading;
};

// Set when the level control is set up for the group of that id.
struct z5GameGroupFlag {
    int id;
    bool active = false;
};
inline z5GameGroupFlag _z5GameGroup1 { 1 }, _z5GameGroup2 { 2 }, _z5GameGroup3 { 3 }, _z5GameGroup4 { 4 }, _z5GameGroup5 { 5 };

class z5GameControl {
public:
    explicit z5GameControl(LevelPhases phases);
    ~z5GameControl();

    // --- Once, in this order ------------------------------------------------------------------------------------------
    void prepareData();
    void setUp(const z5GameSystemParams& given);
    std::vector<std::string> getPreloadRes() const;
    void setPosNodes(const z5GameSystemNodes& given);

    // --- For the protocol. Of the three ends of a level only the first one counts -------------------------------------
    void onStart(z5GameStartParams start);
    void leaveUnreadableLevel();
    void onPause();
    void onResume();
    void onRelive(const z5GameReliveParams& relive);
    void onFail(const z5GameOverParams& over);
    void onSucceed(z5GameOverParams over);
    void onUserBreak(const z5GameOverParams& over);
    void onQuit();

    void saveTogether(const Done& change);
    void removePlayerNodes();

    z5GameProtocol& getProtocol() { return protocol; }
    z5GameNotify& getNotify() { return notify; }
    z5GameLayout& getView() { return view; }
    z5GameRecorder& getRecorder() { return recorder; }
    z5GameDataCenter& getDataCenter() { return dataCenter; }
    z5GameControlSubSystem& getSubSystems() { return modules; }

private:
    enum class Stage { outside, playing, won, lost, unreadable };
    using Modules = std::vector<LevelModule*>;

    Modules allModules();
    Modules usualOrder();
    Modules boardFirstOrder();
    bool end(Stage outcome); // false when the level has ended already

    z5GameAdapterParams params;
    z5GameSystemNodes nodes;
    Stage stage = Stage::outside;

    z5GameLayout view;
    z5GameRecorder recorder;
    z5GameControlSubSystem modules;
    z5GameProtocol protocol { *this, modules };
    z5GameNotify notify { params, modules };
    DebugPanel debugPanel { params, modules };
    z5GameDataCenter dataCenter; // after the modules, whose records it saves when it goes
    vestra::Lifetime life;
};

}
