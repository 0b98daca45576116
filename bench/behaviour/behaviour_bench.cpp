/*
 * Measures the whole life of a behaviour agent: it is created, loads a tree, runs it and is
 * destroyed. The method that the tree calls is registered once before the loop, and the XML of the
 * tree is put into a MemoryFiles object.
 */
#include "../../tests/behaviour/memory_files.h"
#include "platform/behaviour/agent.h"
#include "platform/behaviour/metadata.h"

#include <benchmark/benchmark.h>

namespace {

class Counter : public tressil::Agent {
public:
    const tressil::HierarchyInfo& GetHierarchyInfo() const override
    {
        // The same name is used for the metadata, the registration and createAgent, so a change
        // has to reach all of them.
        static const tressil::HierarchyInfo info { "game::Counter", &Agent::hierarchyInfo };
        return info;
    }
    void add(std::string, int amount) { count += amount; }

    int count = 0;
};

// A click in a scene: an agent is made, steps through ten nodes and ends.
void startCachedTree(benchmark::State& state)
{
    tressil::storeMeta(tressil::stringId("game::Counter"), tressil::AgentMeta(1)).addMethod<&Counter::add>("add");
    tressil::registerType<Counter>("game::Counter");
    MemoryFiles files;
    // One sequence and nine calls make the ten nodes.
    std::string text = "<tree><sequence>";
    for (int i = 0; i < 9; i++)
        text += "<call><method name='add'><value v='the block that calls'/><value v='1'/></method></call>";
    // The key is the path given to loadTree, with a slash before it and .xml after it.
    files.texts["/Zappet_BT/count.xml"] = text + "</sequence></tree>";

    for (auto _ : state) {
        tressil::Agent* agent = tressil::createAgent("game::Counter");
        agent->loadTree("Zappet_BT/count");
        agent->setCurrentTree("Zappet_BT/count");
        if (agent->execute() != tressil::Success)
            state.SkipWithError("the tree failed");
        tressil::destroyAgent(agent);
    }
}
BENCHMARK(startCachedTree);

}
