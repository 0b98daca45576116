// Small things that many pages of activities do with nodes. All accept null nodes.
#pragma once

#include "src/activity_lib/pages/activity_page.h"

namespace actlib {

// --- Later, as long as the node stays on stage ------------------------------------------------------------------------
void runAfter(vestra::Node* node, float seconds, Done step);
void runAfter(vestra::Node* node, float seconds, const std::string& key, Done step); // Replaces a step of that key.

// --- Places -----------------------------------------------------------------------------------------------------------
vestra::Vec2 worldPlaceOf(const vestra::Node* node);
vestra::Vec2 placeOf(const vestra::Node* node, const vestra::Node* inSpaceOf);
void changeNodeParent(vestra::Node* node, vestra::Node* newParent, int z = 0); // It stays where it is on the screen.
void centreOn(vestra::Node* node, vestra::Vec2 place); // For the root of a scene with a size of its own.
void centreInParent(vestra::Node* node);

// The way of a token or reward to its counter: along a curve, faster and faster.
vestra::FiniteTimeAction* flightTo(vestra::Vec2 end, vestra::Vec2 control1, vestra::Vec2 control2, float seconds);

// --- Labels -----------------------------------------------------------------------------------------------------------
void showWord(vestra::Node* label, const std::string& key); // From the table "activities.plist", in the player's language.

// Shows the seconds that `secondsLeft` gives, and the word while they are negative. It stops asking when the owner has gone.
void showCountdown(
    vestra::Node* label, vestra::Ref* owner, std::function<int()> secondsLeft, const std::string& endWord = "Finished");

// A new run on the same label cancels the old one. `textOf` may be empty.
void countUp(vestra::Node* label, int from, int to, float seconds, const std::function<std::string(int)>& textOf = {});

// --- A scene that plays once ------------------------------------------------------------------------------------------
// Plays a timeline of a scene without scripts, which then removes itself. Returns its node, or null if there is no such scene.
vestra::Node* playOnce(vestra::Node* parent, const std::string& file, const std::string& timeline);

// Plays a scene with scripts, and removes it when it reports its end.
struct SceneEffect {
    std::string file;
    vestra::Vec2 place {}; // Of its middle, in the parent.
    int z = 0;
    ScriptScene::Texts variables {};
    std::string function = "播放";
    std::string endsWith = "播放完成"; // The notification that removes it.
    float longest = 5; // Seconds after which it goes in any case.

    ScriptScene play(vestra::Node* parent, Done done = {}) const; // Without such a scene `done` is called at once.
};

}
