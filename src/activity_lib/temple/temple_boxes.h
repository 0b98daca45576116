// The boxes on the temple's screen: what each shows, the tip with its content, and its claim.
#pragma once

#include "src/activity_lib/pages/rewards/late_packs.h"
#include "src/activity_lib/pages/tips.h"
#include "src/activity_lib/temple/temple_runtime.h"

namespace actlib {

// The value of each call is the number of the box, and its node is the box.
class HTempleBoxes {
public:
    HTempleBoxes(HTempleRunTime& runtime, vestra::Node& effects) : runtime(runtime), effects(effects) { }

    void showState(const ScriptCall& call) const;
    void toggleTip(const ScriptCall& call);
    void hideTip();
    void claim(const ScriptCall& call);
    void onScreenClosed() { packs.giveHeldPacks(runtime); }

private:
    void showFlyOut(const PicturedRewards& rewards, vestra::Vec2 place) const;

    HTempleRunTime& runtime;
    vestra::Node& effects;
    vestra::Weak<CtlTip> tip;
    int tipBox = 0;
    LatePacks packs;
};

}
