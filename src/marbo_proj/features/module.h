// The life cycle of every tab and adapter. The navigator runs each step on its tabs, and a tab on its adapters.
#pragma once

#include "src/marbo_proj/features/event_bus.h"
#include "src/marbo_proj/features/navigation.h"
#include "src/marbo_proj/features/pos_nodes.h"

#include <string>
#include <vector>

namespace z5 {

class z5Module {
public:
    z5Module() = default;
    z5Module(const z5Module&) = delete;
    virtual ~z5Module() = default;

    // --- At the start, in this order ----------------------------------------------------------------------------------
    virtual void createSubSystems(bool /*replayMode*/) { } // Only tabs get this step: they make their adapters in it.
    virtual void prepareData() { } // Registers the module's section with the data centre, which reads it next.
    virtual void setUp() { }
    virtual std::vector<std::string> getPreloadRes() { return {}; } // Sheets for the loading screen to load.
    virtual void setPosNodes(const z5PosNodes&) { }
    virtual void preparePurchase() { }

    // --- Afterwards ---------------------------------------------------------------------------------------------------
    virtual void onSceneChange(z5SceneType /*from*/, z5SceneType /*to*/) { }
    virtual void onTabChange(z5NavTabType /*from*/, z5NavTabType /*to*/) { }

protected:
    // The module hears the event as long as it lives.
    template <typename Event> void listen(std::function<void(const Event&)> listener)
    {
        connections.push_back(EventBus::getInstance()->connect<Event>(std::move(listener)));
    }

private:
    std::vector<vestra::Connection> connections;
};

// Modules in the order in which a step visits them.
using ModuleOrder = std::initializer_list<z5Module*>;

template <typename Step, typename... Arguments> void runStep(ModuleOrder modules, Step step, const Arguments&... arguments)
{
    for (z5Module* module : modules)
        (module->*step)(arguments...);
}

std::vector<std::string> preloadResOf(ModuleOrder modules);

}
