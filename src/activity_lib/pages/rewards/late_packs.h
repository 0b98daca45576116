// A card pack opens over the whole screen as soon as it is given, and would hide the page that is showing off a reward.
// This gives such a reward with its packs held back for a moment. Meanwhile they are stored as owed.
#pragma once

#include "src/activity_lib/framework/base_runtime.h"
#include "src/activity_lib/pages/activity_page.h"

namespace actlib {

// Keep it as a member of the page that shows the reward, or of a part of that page.
class LatePacks {
public:
    static constexpr float secondsHeldBack = 1.8F;
    static bool isPack(const std::string& kind) { return kind.ends_with("卡包"); }

    void give(ALBaseRuntime& runtime, const RewardPairs& rewards, vestra::Node& timerNode);
    void giveHeldPacks(ALBaseRuntime& runtime); // For a page that leaves before their time.

private:
    RewardPairs held;
};

}
