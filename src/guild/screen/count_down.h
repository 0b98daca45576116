// Count-downs in the scenes of the guild and the team events.
#pragma once

#include "src/guild/screen/page.h"

namespace guild {

// Calls the function now and then every second, until it returns false or the node goes. It replaces the node's earlier one.
void countDown(vestra::Node* node, const std::function<bool()>& tick);

// Sets "P-小时", "P-分钟" and "P-秒" and runs "更新倒计时". Whole days are not shown, and a time that has passed is zero.
void showTimeLeft(const ScriptScene& scene, int64_t seconds);

}
