/*
 * Turns a property name from a timeline into a change of a node, either at once or as an action
 * that leads to the next keyframe. Both entry points look the name up in one table, built on first
 * use from the families that allAnimations lists, and then call the row's set or go. Rows keep no
 * state: what they need comes in a Setting or Step made of references for that one call, so
 * whatever runs later has to hold copies.
 */
#include "src/quendo/timeline/properties/animated_properties.h"

#include "platform/engine/draw/sprite.h"
#include "platform/engine/object/log.h"
#include "src/quendo/timeline/equal_points_path.h"
#include "src/quendo/timeline/properties/animated_property.h"
#include "src/quendo/timeline/property_tween.h"

#include <string_view>
#include <unordered_map>

using namespace vestra;

namespace quendo {

using Setting = AnimatedProperty::Setting;
using Step = AnimatedProperty::Step;

// A list with fewer than two entries gives (0, 0); further entries are ignored.
Vec2 pointOf(const Value& value)
{
    const ValueVector& list = value.asValueVector();
    return list.size() >= 2 ? Vec2 { list[0].asFloat(), list[1].asFloat() } : Vec2();
}

// A missing channel counts as 0, so an empty map gives black.
Color3B colorOf(const Value& value)
{
    const ValueMap& map = value.asValueMap();
    auto channel = [&](const char* key) {
        auto found = map.find(key);
        return found != map.end() ? found->second.asByte() : uint8_t { 0 };
    };
    return { channel("r"), channel("g"), channel("b") };
}

// --- Properties of every node, and of sprites -------------------------------------------------------------------------

namespace {

// The getter and setter are template arguments, which lets the lambdas use them without captures
// and so become the plain function pointers of a row. The tween reads its start from the node when
// it begins, not from the earlier keyframe.
template <auto get, auto put> constexpr AnimatedProperty number(const char* name)
{
    return { name, [](const Setting& s) { (s.node.*put)(s.value.asFloat()); },
        [](const Step& s) -> ActionInterval* {
            return PropertyTween<float>::create(
                s.duration, s.to.getValue().asFloat(), [](Node& node) { return (node.*get)(); },
                [](Node& node, const float& value) { (node.*put)(value); });
        } };
}

// Without a node there is nothing to resolve the stored position against, so it is passed on
// unchanged.
Vec2 place(KIVAnimationManager& manager, Node* node, const Vec2& stored)
{
    return node ? manager.absolutePosition(node, stored) : stored;
}

ActionInterval* move(const Step& s)
{
    // The path to the next keyframe belongs to the earlier one. It is held in a local list because
    // the loop below rewrites its points, while the keyframe must keep them as stored.
    std::vector<Vec2> path = s.from.getEqualPoints();
    if (path.empty())
        return MoveTo::create(s.duration, place(s.manager, s.node, pointOf(s.to.getValue())));
    // Points of a path are stored like positions, so each needs the same conversion as a single
    // target.
    for (Vec2& point : path)
        point = place(s.manager, s.node, point);
    return BezierEqualPointsAction::create(s.duration, path, false);
}

void setSkew(const Setting& s)
{
    s.node.setSkewX(pointOf(s.value).x);
    s.node.setSkewY(pointOf(s.value).y);
}

// A timeline of the file that the node shows; -1 and -2 are the one that plays by itself.
void resetEmbeddedTimeline(const Setting& s)
{
    RefPtr<KIVAnimationManager> embedded = KIVAnimationManager::fromNode(&s.node);
    if (!embedded)
        return;
    const int id = s.value.asInt();
    const bool autoPlay = id == -1 || id == -2;
    embedded->refreshStatusOnFirstFream(autoPlay ? embedded->getAutoPlaySequenceId() : id, 0);
}

// The id is taken by reference and overwritten, so the lambda that owns it keeps the timeline
// found here for its next call.
void runEmbeddedTimeline(Node* node, int& id)
{
    RefPtr<KIVAnimationManager> embedded = KIVAnimationManager::fromNode(node);
    if (!embedded)
        return;
    if (id == -1 || id == -2) {
        id = embedded->getAutoPlaySequenceId();
        // With no timeline that plays by itself there is nothing to run; the embedded file only
        // has its status refreshed.
        if (id == KIVSequence::none) {
            embedded->refreshStatusOnFirstFream(id, 0);
            return;
        }
    }
    embedded->runAnimations(id, 0);
}

void setVisible(Node& node, const Value& value, Ref*) { node.setVisible(value.asBool()); }

// Through its row this fires in both cases: at once when set as a first frame, and again from an
// action when a later keyframe's time has come.
void triggerEvent(Node& node, const Value& value, Ref*) { node.triggerQuendoTimelineEvent(value.asInt()); }

void setMaterialEnabled(Sprite& sprite, const Value& value, Ref*) { sprite.setMaterialEnable(value.asBool()); }

// The picture comes as the object, and the value is not looked at. If the object is null or no
// sprite frame, the sprite keeps the picture it has.
void setPicture(Sprite& sprite, const Value&, Ref* object)
{
    if (auto* frame = dynamic_cast<SpriteFrame*>(object))
        sprite.setSpriteFrame(frame);
}

}

std::span<const AnimatedProperty> nodeAnimations()
{
    // Static, because the returned span and the pointers in the lookup table go on referring to
    // these rows.
    static constexpr AnimatedProperty rows[] = {
        number<&Node::getRotation, &Node::setRotation>("rotation"),
        number<&Node::getRotationSkewX, &Node::setRotationSkewX>("rotationX"),
        number<&Node::getRotationSkewY, &Node::setRotationSkewY>("rotationY"),
        { "position", [](const Setting& s) { s.node.setPosition(place(s.manager, &s.node, pointOf(s.value))); }, move },
        { "scale", [](const Setting& s) { s.node.setScale(pointOf(s.value).x, pointOf(s.value).y); },
            [](const Step& s) -> ActionInterval* {
                const Vec2 scale = pointOf(s.to.getValue());
                return ScaleTo::create(s.duration, scale.x, scale.y);
            } },
        { "skew", setSkew,
            [](const Step& s) -> ActionInterval* {
                const Vec2 skew = pointOf(s.to.getValue());
                return SkewTo::create(s.duration, skew.x, skew.y);
            } },
        { "opacity", [](const Setting& s) { s.node.setOpacity(s.value.asByte()); },
            [](const Step& s) -> ActionInterval* { return FadeTo::create(s.duration, s.to.getValue().asByte()); } },
        { "color", [](const Setting& s) { s.node.setColor(colorOf(s.value)); },
            [](const Step& s) -> ActionInterval* {
                const Color3B color = colorOf(s.to.getValue());
                return TintTo::create(s.duration, color.r, color.g, color.b);
            } },
        moment<Node, setVisible>("visible"),
        moment<Node, triggerEvent>("quendoTimelineEvent"),
        moment<Sprite, setPicture>("displayFrame"),
        moment<Sprite, setMaterialEnabled>("useMaterial"),
        { "animation", resetEmbeddedTimeline,
            [](const Step& s) {
                // The id is copied out of the keyframe now; the lambda is mutable because
                // runEmbeddedTimeline writes to its copy.
                return later(s, [id = s.to.getValue().asInt()](Node* node) mutable { runEmbeddedTimeline(node, id); });
            } },
    };
    return rows;
}

// --- The table --------------------------------------------------------------------------------------------------------

std::span<const std::span<const AnimatedProperty>> allAnimations()
{
    // The order matters if two families use the same name: the lookup table keeps the row of the
    // later one.
    static const std::span<const AnimatedProperty> families[]
        = { nodeAnimations(), textAnimations(), specialAnimations(), particleAnimations(), skeletonAnimations() };
    return families;
}

namespace {

const AnimatedProperty* findProperty(const std::string& name)
{
    // Filled once, on the first lookup. Keys and pointers refer to the rows and their literal
    // names, which live as long as the program, so nothing is copied.
    static const auto table = [] {
        std::unordered_map<std::string_view, const AnimatedProperty*> all;
        for (const auto& family : allAnimations()) {
            for (const AnimatedProperty& row : family)
                all[row.name] = &row;
        }
        return all;
    }();
    // "color_2" is the row "color_"
    const size_t underscore = name.find('_');
    // Without an underscore the whole name is the key. The case needs its own branch, since npos +
    // 1 would wrap to 0 and leave an empty key.
    auto found = table.find(std::string_view(name).substr(0, underscore == std::string::npos ? underscore : underscore + 1));
    return found != table.end() ? found->second : nullptr;
}

}

// The later keyframe must exist, the earlier one may be null. Then the later one stands in for
// both ends, and the time counts from 0: a keyframe at 2 s gets a duration of 2, but after one at
// 1.5 s only 0.5.
ActionInterval* KIVNodePropertyHelper::getAction(
    KIVAnimationManager* manager, KIVKeyframe* from, KIVKeyframe* to, const std::string& name, Node* node)
{
    const AnimatedProperty* property = findProperty(name);
    if (!property) {
        log("KIVReader: Failed to create animation for property: %s", name.c_str());
        return nullptr;
    }
    // The row gets the full name, not the shortened key, because rows such as "opacity_" read the
    // label's digit from it.
    return property->go({ *manager, node, name, from ? *from : *to, *to, to->getTime() - (from ? from->getTime() : 0) });
}

// Manager and node are dereferenced, so for a known property neither may be null.
void KIVNodePropertyHelper::setAnimatedProperty(
    KIVAnimationManager* manager, const std::string& name, Node* node, const Value& value, Ref* object)
{
    // Three things let a change through: a value, an object alone, as for "displayFrame", whose
    // row ignores the value, or the name "string", whose row takes its text from the manager's
    // base values and so works with a null value.
    const AnimatedProperty* property = findProperty(name);
    if (!property)
        log("unsupported property name is %s", name.c_str());
    else if (!value.isNull() || object || name == "string") // of what the file says nothing, it stays as it is
        property->set({ *manager, *node, name, value, object });
}

}
