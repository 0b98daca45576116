// The developers' buttons over a level. They show with their pages of the debug overlay.
#pragma once

#include "src/marbo_game/common/level_module.h"

namespace z5 {

struct z5GameControlSubSystem;

class DebugPanel {
public:
    static constexpr char layerName[] = "z5GameControl调试层定位点";

    DebugPanel(const z5GameAdapterParams& params, z5GameControlSubSystem& modules) : params(params), modules(modules) { }
    ~DebugPanel() { removeDebugNodes(); }

    void addDebugNodes(vestra::Node* root); // nothing unless the host has asked for them
    void removeDebugNodes();

private:
    void addTools();
    void addClock();
    void addCheats();
    void addStrategyPage();
    void shiftClock();

    const z5GameAdapterParams& params;
    z5GameControlSubSystem& modules;
    vestra::Weak<vestra::Node> layer;

    // What the buttons have been set to, kept from one level to the next.
    int pendingDays = 0, pendingHalfHours = 0;
    int timeDelta = -30;
};

}
