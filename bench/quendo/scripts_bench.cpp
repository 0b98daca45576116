/*
 * Measures the script runner in two situations: many scripts that sit in a wait while their
 * managers are updated, and one function started again and again that sets variables and hands
 * nodes to the listener. Both write their scripts into the file of the test fixture first, start a
 * manager from it, and run the scripts once. What the listener heard is checked before the timed
 * loop, so a script that does not work gives an error instead of a fast figure.
 */
#include "tests/quendo/script_source.h"

#include <benchmark/benchmark.h>

namespace {

// The scenes of the tests, without their checks.
struct Scenes : ScriptTest {
    // No test runner drives the fixture here, so the constructor and destructor do its set-up and
    // clean-up.
    Scenes() { SetUp(); }
    ~Scenes() override { TearDown(); }
    void TestBody() override { }
    using ScriptTest::advance;
    using ScriptTest::director;
    using ScriptTest::file;
    using ScriptTest::function;
    using ScriptTest::listener;
    using ScriptTest::root;
    using ScriptTest::scene;
    using ScriptTest::scriptNode;
    using ScriptTest::scripts;
    using ScriptTest::start;
};

// 50 scenes, in each of which four scripts wait for the game.
void waitingScripts(benchmark::State& state)
{
    Scenes scenes;
    scenes.function(
        "等", { "storageTemporaryVariablesString 名 问", "notifyDevelopmentWait 块 名", "getNotifyDevelopmentState 名" });
    vestra::RefVector<quendo::ZappetKivManager> managers;
    for (int i = 0; i < 50; i++) {
        managers.push_back(scenes.start());
        managers.back()->setTreeObserver(nullptr);
        for (int script = 0; script < 4; script++)
            managers.back()->runTressilWhitFunName("等");
    }
    // 50 managers with four scripts each must have notified the listener once.
    if (scenes.listener.heard.size() != 200)
        state.SkipWithError("the scripts don't wait");
    // One iteration updates all 50 managers, so the time is for 200 waiting scripts together.
    for (auto _ : state) {
        for (const auto& manager : managers)
            manager->update(0.016f);
    }
}
BENCHMARK(waitingScripts)->Unit(benchmark::kMicrosecond);

// A function that sets ten variables and hands ten nodes to the game.
void aCallWithTenVariablesAndNodes(benchmark::State& state)
{
    Scenes scenes;
    std::vector<std::string> steps { "storageTemporaryVariablesString 名 绑定节点" };
    // Each round adds one node and two steps, 21 steps in all with the first.
    for (int i = 0; i < 10; i++) {
        const std::string key = "节点" + std::to_string(i);
        scenes.scriptNode(*scenes.file.mutable_root(), "QSNode", key);
        steps.push_back("setCustomDataVar 块 变量" + std::to_string(i) + " (getCoderString P-金币)");
        steps.push_back("notifyDevelopmentWithParamAndNode 块 名 名 " + key);
    }
    scenes.function("初始化", steps);
    quendo::ZappetKivManager* scripts = scenes.start();
    scripts->setTreeObserver(nullptr);
    // The steps read this value, so it is set before the first run.
    scripts->setCoderDataVar("P-金币", "100");
    scripts->runTressilWhitFunName("初始化");
    if (scenes.listener.heard.size() != 10 || !scenes.listener.lastNode)
        state.SkipWithError("the nodes were not handed over");
    int runs = 0;
    for (auto _ : state) {
        scripts->runTressilWhitFunName("初始化");
        // Every run adds ten entries to what was heard, so about a thousand are dropped here, off
        // the clock.
        if (++runs % 100 == 0) {
            state.PauseTiming();
            scripts->update(0.016f); // the ended runs go
            scripts->update(0.016f);
            scenes.listener.heard.clear();
            state.ResumeTiming();
        }
    }
}
BENCHMARK(aCallWithTenVariablesAndNodes)->Unit(benchmark::kMicrosecond);

}
