// Small things that many screens do with nodes.
#pragma once

#include "platform/engine/draw/progress_timer.h"
#include "platform/engine/scene/node.h"
#include "src/quendo/reader/kiv_reader.h"

#include <functional>
#include <string>

namespace vestra {
class ParticleNode;
}

namespace kivutils {

// --- Walking: every descendant, a node before its children; the function may add and remove nodes ---------------------
void iterateNode(vestra::Node* node, const std::function<void(vestra::Node*)>& function);
void iterateParticles(vestra::Node* node, const std::function<void(vestra::ParticleNode*)>& function);

// --- Texts ------------------------------------------------------------------------------------------------------------
void setKivLabelOrLabelString(vestra::Node* node, const std::string& text); // other nodes are left alone
// Shows the seconds left, five times a second, until the label goes; below 0 the last text stays. One countdown a label.
void showTimingInLable(vestra::Node* label, const std::function<int()>& getSeconds, bool showHours, bool padHours);

// --- Later ------------------------------------------------------------------------------------------------------------
void RU_addCallBack(const std::function<void()>& function, float delay); // whatever scene is shown

// --- Touches: while a lock stands, nothing below it gets any ----------------------------------------------------------
void LockScreenForSec(float seconds);
void LockScreenByTag(int tag);
void unLockScreenByTag(int tag);

// --- Looks ------------------------------------------------------------------------------------------------------------
void smartScaleHeight(vestra::Node* node, const vestra::Size&); // to cover the screen

struct _ProgressArgs {
    vestra::Vec2 midpoint, barChangeRate;
    bool reverseDirection;
    vestra::ProgressTimer::Type timerType;
};
// In the place of the sprite, which is hidden. Null without a sprite that has a parent.
vestra::ProgressTimer* createQSProgressTimeFromQSSprite(vestra::Sprite* sprite, const _ProgressArgs& args);

// --- Scene files with forms for tall and wide screens: the best that there is, or null ----------------------------------
vestra::Node* readNodeWithAdapt(quendo::KIVReader* reader, const char* name, bool tall);

}
