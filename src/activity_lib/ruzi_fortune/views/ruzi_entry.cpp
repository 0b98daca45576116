/*
 * Shows the ratio of the streak on the home page and gives out rewards that are still waiting in
 * the save. A change reaches the tab at once, while its callback is kept until the bar's scene
 * reports its end.
 */
#include "src/activity_lib/ruzi_fortune/views/ruzi_entry.h"

#include "platform/store/batch.h"
#include "src/activity_lib/pages/effects.h"

namespace actlib {

void RuziCtlEntry::refresh()
{
    ALBaseEntry::refresh();
    showRatioOnTab("刷新页签");
}

// The callback waits where that of the tokens does, so it also comes when the entry leaves.
void RuziCtlEntry::updateRewardProgress(RatioChange change, Done done)
{
    showRatioOnTab("更新页签");
    if (!ratioBar)
        return callIfSet(done);
    collectDone = std::move(done);
    // The larger ratio is shown either way: 3 for a rise from 2 to 3, and 3 again for a fall from
    // 3 to 1.
    ratioBar.set("P-当前倍数", std::max(change.previous, change.current));
    ratioBar.run(change.current > change.previous ? "增长倍数" : "还原倍数");
}

ScriptTable RuziCtlEntry::answers()
{
    const auto bindTab = [this](const ScriptCall& call) {
        ratioTab = ScriptScene::of(call.node);
        showRatioOnTab("刷新页签");
    };
    // The callback is taken out before it is called, so a second report from the scene calls
    // nothing.
    return {
        { "绑定入口页签", bindTab },
        { "绑定入口倍数栏", &ratioBar },
        { "倍数更新完成", [this] { callIfSet(std::exchange(collectDone, nullptr)); } },
    };
}

void RuziCtlEntry::setZappetVars()
{
    ALBaseEntry::setZappetVars();
    if (const RewardPairs waiting = ruzi().saved().getRewardData().content; !waiting.empty()) {
        // The batch spans both the emptying of the save and the giving. `waiting` is a copy and
        // survives the emptying.
        const kv::Batch together;
        ruzi().saved().saveRewardData({});
        runtime->giveSilently(waiting);
    }
}

int RuziCtlEntry::secondsLeftToPlay() { return ruzi().getLeftTime(); }

void RuziCtlEntry::showRatioOnTab(const char* function) const
{
    ratioTab.set("P-当前倍数", 'x' + std::to_string(ruzi().saved().getCurrentMagRatio()));
    ratioTab.run(function);
}

}
