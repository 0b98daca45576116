/*
 * Holds a table from property name to a pair of functions: one sets the property on a node at
 * once, the other builds the action that leads to a keyframe's value. getAction and
 * setAnimatedProperty look the name up in that same table, pack their arguments into a Step or a
 * Setting and call the row. Rows whose value can't be blended wait out the time between keyframes
 * and then switch. Stored positions go through the manager, which turns them into absolute ones.
 */
#include "src/quendo/timeline/animated_properties.h"

#include "platform/engine/action/composite_actions.h"
#include "platform/engine/action/instant_actions.h"
#include "platform/engine/action/interval_actions.h"
#include "platform/engine/draw/sprite.h"
#include "platform/engine/object/log.h"
#include "platform/engine/text/label.h"
#include "src/quendo/timeline/animation_manager.h"
#include "src/quendo/timeline/property_tween.h"

#include <unordered_map>

using namespace vestra;

namespace quendo {

// Entries after the second are ignored, so a base position such as [10, 20, 1] gives (10, 20). A
// list with fewer than two entries gives a default point instead of reading past its end.
Vec2 pointOf(const Value& value)
{
    const ValueVector& list = value.asValueVector();
    return list.size() >= 2 ? Vec2 { list[0].asFloat(), list[1].asFloat() } : Vec2();
}

namespace {

// Made of references to the caller's arguments, so it is good for the length of one call. The
// object may be null.
struct Setting {
    KIVAnimationManager& manager;
    Node& node;
    const Value& value;
    Ref* object;
};

// Also good for one call only: an action built from it runs later, so a row must copy what the
// action will need.
struct Step {
    KIVAnimationManager& manager;
    Node& node;
    const KIVKeyframe& from;
    const KIVKeyframe& to;
    float duration;
    const Value& value; // of the keyframe it leads to
};

// These are plain function pointers, so a row's lambdas can't capture; what varies between rows
// comes in as template arguments.
struct AnimatedProperty {
    void (*set)(const Setting& setting);
    ActionInterval* (*go)(const Step& step);
};

// --- Parts that the rows are made of ----------------------------------------------------------------------------------

// When the next keyframe's time has come.
ActionInterval* later(const Step& step, FiniteTimeAction* moment)
{
    // For keyframes at 1 s and 3 s the wait is 2 s. A step from a keyframe to itself has a
    // duration of 0, so the moment follows without a wait.
    return Sequence::create(DelayTime::create(step.duration), moment);
}

// Sets the property at that time just as it would be set now.
template <void (*set)(const Setting&)> ActionInterval* setLater(const Step& step)
{
    // The Step is gone by the time this runs, so the value is copied and the object is held. The
    // manager is held weakly: a waiting action doesn't keep it alive, and if it has gone the
    // property is left as it is.
    return later(step,
        CallFuncN::create(
            [manager = Weak(&step.manager), value = step.value, object = RefPtr<Ref>(step.to.getObject())](Node* node) {
                if (const RefPtr<KIVAnimationManager> living = manager.get())
                    set({ *living, *node, value, object });
            }));
}

// A missing channel counts as 0, so a map with just r = 255 gives pure red.
Color3B colorOf(const Value& value)
{
    const ValueMap& map = value.asValueMap();
    auto channel = [&](const char* key) {
        auto found = map.find(key);
        return found != map.end() ? found->second.asByte() : uint8_t { 0 };
    };
    return { channel("r"), channel("g"), channel("b") };
}

// A number of the node: read, write.
template <auto get, auto put> constexpr AnimatedProperty number {
    [](const Setting& s) { (s.node.*put)(s.value.asFloat()); },
    [](const Step& s) -> ActionInterval* {
        // The first keyframe's value is not handed over. The tween gets the target, and a getter
        // for the number that the node itself holds.
        return PropertyTween<float>::create(
            s.duration, s.value.asFloat(), [](Node& node) { return (node.*get)(); },
            [](Node& node, const float& value) { (node.*put)(value); });
    },
};

// --- Rows with more to say --------------------------------------------------------------------------------------------

// A timeline of the file that the node shows.
void resetEmbeddedTimeline(const Setting& s)
{
    // Stops what the embedded manager plays and shows first values without starting tracks. The
    // ids -1 and -2 stand for the timeline that it names for automatic playing.
    RefPtr<KIVAnimationManager> embedded = KIVAnimationManager::fromNode(&s.node);
    if (!embedded)
        return;
    const int id = s.value.asInt();
    const bool autoPlay = id == -1 || id == -2;
    embedded->refreshStatusOnFirstFream(autoPlay ? embedded->getAutoPlaySequenceId() : id, 0);
}

// The id that replaces -1 or -2 is written back to the caller's copy, so a second call of the same
// function begins with that id.
void runEmbeddedTimeline(Node* node, int& id)
{
    RefPtr<KIVAnimationManager> embedded = KIVAnimationManager::fromNode(node);
    if (!embedded)
        return;
    if (id == -1 || id == -2) {
        id = embedded->getAutoPlaySequenceId();
        // With nothing to play automatically, the embedded nodes are stopped and reset rather than
        // left in the middle of an earlier run.
        if (id == KIVSequence::none) {
            embedded->refreshStatusOnFirstFream(id, 0);
            return;
        }
    }
    embedded->runAnimations(id, 0);
}

void setText(Node& node, const std::string& text)
{
    if (auto* label = dynamic_cast<Label*>(&node))
        label->setLocalizationString(text);
}

void setMaterialEnabled(const Setting& s)
{
    if (auto* sprite = dynamic_cast<Sprite*>(&s.node))
        sprite->setMaterialEnable(s.value.asBool());
}

// The picture comes from the object, not from the value. A null object, or one that is no sprite
// frame, leaves the sprite's picture alone.
void setPicture(const Setting& s)
{
    auto* sprite = dynamic_cast<Sprite*>(&s.node);
    auto* frame = dynamic_cast<SpriteFrame*>(s.object);
    if (sprite && frame)
        sprite->setSpriteFrame(frame);
}

void triggerEvent(const Setting& s) { s.node.triggerQuendoTimelineEvent(s.value.asInt()); }

// --- The table --------------------------------------------------------------------------------------------------------

const std::unordered_map<std::string, AnimatedProperty> properties {
    { "rotation", number<&Node::getRotation, &Node::setRotation> },
    { "rotationX", number<&Node::getRotationSkewX, &Node::setRotationSkewX> },
    { "rotationY", number<&Node::getRotationSkewY, &Node::setRotationSkewY> },
    { "position",
        { [](const Setting& s) { s.node.setPosition(s.manager.absolutePosition(&s.node, pointOf(s.value))); },
            [](const Step& s) -> ActionInterval* {
                // The target is worked out when the action is built, so a parent resized during
                // the move doesn't change it.
                return MoveTo::create(s.duration, s.manager.absolutePosition(&s.node, pointOf(s.value)));
            } } },
    { "scale",
        { [](const Setting& s) { s.node.setScale(pointOf(s.value).x, pointOf(s.value).y); },
            [](const Step& s) -> ActionInterval* {
                return ScaleTo::create(s.duration, pointOf(s.value).x, pointOf(s.value).y);
            } } },
    { "skew",
        { [](const Setting& s) {
             s.node.setSkewX(pointOf(s.value).x);
             s.node.setSkewY(pointOf(s.value).y);
         },
            [](const Step& s) -> ActionInterval* {
                return SkewTo::create(s.duration, pointOf(s.value).x, pointOf(s.value).y);
            } } },
    { "opacity",
        { [](const Setting& s) { s.node.setOpacity(s.value.asByte()); },
            [](const Step& s) -> ActionInterval* { return FadeTo::create(s.duration, s.value.asByte()); } } },
    { "color",
        { [](const Setting& s) { s.node.setColor(colorOf(s.value)); },
            [](const Step& s) -> ActionInterval* {
                const Color3B color = colorOf(s.value);
                return TintTo::create(s.duration, color.r, color.g, color.b);
            } } },
    { "visible",
        { [](const Setting& s) { s.node.setVisible(s.value.asBool()); },
            [](const Step& s) -> ActionInterval* {
                // Show and Hide are separate types, so one of them is cast to the common base to
                // give the conditional a single type.
                return later(s, s.value.asBool() ? static_cast<FiniteTimeAction*>(Show::create()) : Hide::create());
            } } },
    { "displayFrame", { setPicture, setLater<setPicture> } },
    { "useMaterial", { setMaterialEnabled, setLater<setMaterialEnabled> } },
    { "quendoTimelineEvent", { triggerEvent, setLater<triggerEvent> } },
    // A first frame always shows the label's own text.
    { "string",
        { [](const Setting& s) { setText(s.node, s.manager.getBaseValue(&s.node, "string").asString()); },
            [](const Step& s) {
                // setLater would not do here, because this row's set function ignores the value it
                // is given and writes the base text.
                return later(s, CallFuncN::create([text = s.value.asString()](Node* node) { setText(*node, text); }));
            } } },
    { "animation",
        { resetEmbeddedTimeline,
            [](const Step& s) {
                // Reaching a keyframe runs the embedded timeline, whereas setting the property
                // merely resets it. The lambda is mutable because the id may be replaced.
                return later(s, CallFuncN::create([id = s.value.asInt()](Node* node) mutable { runEmbeddedTimeline(node, id); }));
            } } },
};

const AnimatedProperty* findProperty(const std::string& name)
{
    auto found = properties.find(name);
    return found != properties.end() ? &found->second : nullptr;
}

}

// The manager, the node and the keyframe to must not be null. The keyframe from may be: the
// duration then counts from time 0, so a target at 2 s gives 2 s, while one coming from 0.5 s
// gives 1.5 s.
ActionInterval* KIVNodePropertyHelper::getAction(
    KIVAnimationManager* manager, KIVKeyframe* from, KIVKeyframe* to, const std::string& name, Node* node)
{
    const AnimatedProperty* property = findProperty(name);
    if (!property) {
        log("KIVReader: Failed to create animation for property: %s", name.c_str());
        return nullptr;
    }
    return property->go(
        { *manager, *node, from ? *from : *to, *to, to->getTime() - (from ? from->getTime() : 0), to->getValue() });
}

void KIVNodePropertyHelper::setAnimatedProperty(
    KIVAnimationManager* manager, const std::string& name, Node* node, const Value& value, Ref* object)
{
    const AnimatedProperty* property = findProperty(name);
    // "string" is let through without a value because its row reads the manager's base value
    // instead.
    if (value.isNull() && !object && name != "string")
        return; // the file says nothing of it: it stays as it is
    if (property)
        property->set({ *manager, *node, value, object });
    else
        log("unsupported property name is %s", name.c_str());
}

}
