/*
 * Runs a repeated tick on a node, and shows a remaining time through a scene's variables.
 */
#include "src/guild/screen/count_down.h"

#include "src/guild/core/dorl_func.h"
#include "src/kivutils/node_helpers.h"

namespace guild {

void countDown(vestra::Node* node, const std::function<bool()>& tick)
{
    static constexpr const char* key = "guildCountDown";
    kivutils::nowAndEvery(1, node, key, [node, tick] {
        // The tick may remove the node; this reference keeps it alive for the unschedule() that
        // follows.
        const vestra::RefPtr<vestra::Node> kept = node;
        if (!tick())
            node->unschedule(key);
    });
}

void showTimeLeft(const ScriptScene& scene, int64_t seconds)
{
    // A negative time is raised to 0 first, as the cast to unsigned would make it huge.
    const DorlFunc::TimeParts left = DorlFunc::getCountDownTime(static_cast<uint64_t>(std::max<int64_t>(seconds, 0)));
    scene.set("P-秒", left.second);
    scene.set("P-分钟", left.minute);
    scene.set("P-小时", left.hour);
    scene.run("更新倒计时");
}

}
