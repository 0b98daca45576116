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
// Updates the label with the seconds left five times a second, until they are negative. A label has one countdown at most.
void showTimingInLable(vestra::Node* label, const std::function<int()>& getSeconds, bool showHours, bool padHours);

// --- Later ------------------------------------------------------------------------------------------------------------
void RU_addCallBack(const std::function<void()>& function, float delay); // The call survives a change of scene.
// Calls the step at once, and again each time so many seconds have passed, as long as the node lives. It replaces the node's
// earlier one of this key.
void nowAndEvery(float seconds, vestra::Node* node, const std::string& key, const std::function<void()>& step);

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
// Puts the new node where the sprite is and hides the sprite. Returns null if there is no sprite or it has no parent.
vestra::ProgressTimer* createQSProgressTimeFromQSSprite(vestra::Sprite* sprite, const _ProgressArgs& args);

// --- Scene files with forms for tall and wide screens: the best that there is, or null ----------------------------------
vestra::Node* readNodeWithAdapt(quendo::KIVReader* reader, const char* name, bool tall);

}
