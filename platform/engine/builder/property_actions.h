// The properties that a scene-builder timeline can animate, and the values in which its files write them.
#pragma once

#include "platform/base/json.h"
#include "platform/engine/action/ease_actions.h"
#include "platform/engine/texture/sprite_frame.h"

#include <functional>

namespace vestra::builder {

using json11::Json;

// The change of one property between two keyframes.
struct Span {
    float duration;
    const Json& from;
    const Json& to;
    Size container; // Relative sizes and positions refer to this size.
};

using ActionMaker = std::function<ActionInterval*(const Span&)>;

void addPropertyAction(const std::string& name, ActionMaker maker);
ActionInterval* makePropertyAction(const std::string& name, const Span& span); // Null for an unknown property.
void applyProperty(Node& node, const std::string& name, const Json& value, const Size& container); // At once.

// 0 instant, 1 linear, and 2, 3, 4 in, out and both at the given rate. A sequence is never wrapped.
ActionInterval* eased(ActionInterval* action, int easing, float rate);

inline float instantCurve(float t) { return t < 0 ? 0 : 1; }
using QSBEaseInstant = EaseAlong<instantCurve>;

// --- Values. What is of the wrong type reads as 0 ---------------------------------------------------------------------
float numberOf(const Json& value);
inline uint8_t byteOf(const Json& value) { return static_cast<uint8_t>(static_cast<int>(numberOf(value))); }
inline Vec2 pointOf(const Json& value) { return { numberOf(value[0]), numberOf(value[1]) }; }
inline Color3B colorOf(const Json& value) { return { byteOf(value[0]), byteOf(value[1]), byteOf(value[2]) }; }
Vec2 positionOf(const Json& value, const Size& container); // [x, y, 0] is in points, [x, y, 1] in percent.
SpriteFrame* frameOf(const Json& value); // [sheet, name], where the sheet may be empty. Null when there is none.

}
