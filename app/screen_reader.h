// Tells what a player sees of the running scene and what he can tap, without touching anything.
// The nodes in the answers are valid until the next frame.
#pragma once

#include "platform/engine/object/geometry.h"

#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace vestra {
class Node;
}

namespace screen_reader {

// Goes through the node and all its descendants that are not hidden, from the bottom to the top.
void forEachVisibleNode(vestra::Node* root, const std::function<void(vestra::Node*)>& visit);

std::string sceneFileOf(const vestra::Node* node); // empty unless the node is the root of a scene file

// The file names of the visible scenes, embedded ones too, from the bottom to the top.
std::vector<std::string> scenes();
std::string sceneAround(const vestra::Node* node); // the file name of the innermost scene, leaving out a scene's own pieces

struct Text {
    vestra::Node* node; // a label or an edit box
    std::string text; // as shown, so Arabic letters have their joined forms
    std::string key; // in the text tables; empty for other texts
};
// Leaves out what is transparent, off the screen or scrolled out of its list.
std::vector<Text> texts();

struct Button {
    vestra::Node* node;
    vestra::Vec2 middle; // in design points
    std::vector<std::string> names; // its texts, its notification, its node's name, and the keys of its texts
    vestra::Node* coveredBy; // what would take a tap on the middle instead; null when the button can be hit
};
// Says whether a listener that decides by rules of its own, such as a guide's, would swallow a touch at a point.
using OwnRule = std::function<bool(vestra::Node* listening, vestra::Vec2 point)>;

// The enabled buttons whose middle is in view, the topmost first.
std::vector<Button> buttons(const OwnRule& swallows = {});
std::vector<Button> buttonsThatCanBeHit(const OwnRule& swallows = {});

bool isNamed(const Button& button, const std::string& name); // "NAME in SCENE" also asks for a part of its scene's file name

// The middle of the topmost button that can be hit and has this name.
std::optional<vestra::Vec2> findButton(const std::string& name, const OwnRule& swallows = {});
bool shows(const std::string& text); // in a text or a scene's file name, or as the key of a text
bool showsPicture(const std::string& partOfPath);

// The topmost button or shield that swallows a touch at the point before `target` is offered it, or null.
// Listeners that decide by rules of their own, such as a guide's, are taken to let every touch through.
vestra::Node* coverOf(const vestra::Node* target, vestra::Vec2 point);

}
