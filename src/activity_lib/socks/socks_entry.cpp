/*
 * Feeds the home page entry with the round's state and plays changes of the ratio. The caller's
 * callback is kept in collectDone until the script reports the end of the animation.
 */
#include "src/activity_lib/socks/socks_entry.h"

#include "src/activity_lib/pages/effects.h"
#include "src/activity_lib/socks/socks_runtime.h"

namespace actlib {

void SocksCtlEntry::updateMagR(RatioChange change, Done done)
{
    // Without a scene no report would come, so the caller is released at once.
    if (!scene)
        return callIfSet(done);
    collectDone = std::move(done);
    scene.set("P-当前倍数", change.previous);
    scene.set("P-新的倍数", change.current);
    scene.run("开始更新倍数");
}

ScriptTable SocksCtlEntry::answers()
{
    // collectDone is emptied before it is called, so a repeated report does not call it twice.
    return {
        { "收集动画播放完成", [this] { refresh(); } },
        { "倍数更新完成", [this] { callIfSet(std::exchange(collectDone, nullptr)); } },
    };
}

void SocksCtlEntry::setZappetVars()
{
    ALBaseEntry::setZappetVars();
    scene.set("P-入口位置", "左");
    scene.set("P-打开过", yesOrNo(runtime->isRoundRunning()));
    // Saved boxes matter only while a round runs.
    scene.set("P-是否可领取", runtime->isRoundRunning() && SocksCtlRuntime::of(*runtime).saved().canCollectBox());
}

// Between two rounds the saved ratio is still that of the last one.
void SocksCtlEntry::doWhileDisplayed()
{
    scene.set("P-当前倍数", runtime->isRoundRunning() ? SocksCtlRuntime::of(*runtime).saved().getCurrentMagRatio() : 1);
}

int SocksCtlEntry::showTimeLeft(vestra::Node* label)
{
    if (const int seconds = runtime->secondsLeftInCycle(); seconds > 0)
        return seconds;
    showWord(label, "Finished");
    return -1;
}

}
