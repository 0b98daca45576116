/*
 * Turns the tracks of a sequence into actions and runs them on their nodes. Starting a sequence
 * stops the one before, brings the properties to their first keyframes, and runs one chain of
 * actions for each track, side by side. A separate delay on the root reports the end to the
 * delegate. Nodes are held weakly, and those that are gone are passed over.
 */
#include "platform/engine/builder/timeline_player.h"

#include "platform/engine/action/composite_actions.h"
#include "platform/engine/action/instant_actions.h"
#include "platform/engine/action/interval_actions.h"
#include "platform/engine/builder/property_actions.h"
#include "platform/engine/scene/director.h"

#include <algorithm>

namespace vestra::builder {

namespace {

// A keyframe is [time, value, easing, rate]; its easing applies to the way to the next one.
struct Keyframe {
    // Missing fields get defaults: [0.5, 255] is read as time 0.5, value 255, linear easing and
    // rate 0.
    Keyframe(const Json& entry)
        : time(std::max(numberOf(entry[0]), 0.0F))
        , value(entry[1])
        , easing(entry[2].is_number() ? entry[2].int_value() : 1)
        , rate(numberOf(entry[3]))
    {
    }

    float time;
    Json value;
    int easing;
    float rate;
};

Size containerOf(const Node& node)
{
    return node.getParent() ? node.getParent()->getContentSize() : Director::getInstance()->getWindowSize();
}

// From the first keyframe on; null when there is nowhere to go.
Sequence* trackAction(const Node& node, const std::string& property, const Json::array& keyframes, float delay, Vec2 offset)
{
    if (keyframes.size() < 2)
        return nullptr;
    // With keyframes at 0.2 and 0.7 and a delay of 0.3, the chain waits 0.5 seconds, moves for
    // 0.5, and ends at 1.0.
    std::vector<FiniteTimeAction*> steps { DelayTime::create(Keyframe(keyframes[0]).time + delay) };
    for (size_t i = 1; i < keyframes.size(); ++i) {
        const Keyframe from = keyframes[i - 1], to = keyframes[i];
        // A keyframe earlier than the one before it is reached in no time. The span refers to
        // values in `from` and `to`, which last until the end of this round.
        const Span span { std::max(to.time - from.time, 0.0F), from.value, to.value, containerOf(node) };
        // Positions are made here because the offset, in points, has to be added after percentages
        // are worked out.
        ActionInterval* action = property == "position"
            ? MoveTo::create(span.duration, positionOf(to.value, span.container) + offset)
            : makePropertyAction(property, span);
        steps.push_back(eased(action, from.easing, from.rate));
    }
    return Sequence::create(steps);
}

}

void TimelinePlayer::addNode(Node* node, Json tracksBySequence) { nodes.push_back({ node, std::move(tracksBySequence) }); }

const Json& TimelinePlayer::sequenceWhere(const char* key, const Json& value) const
{
    const Json::array& all = sequences.array_items();
    // When none matches, the index is the array's size, for which json11 returns a null value.
    return sequences[std::ranges::find_if(all, [&](const Json& sequence) { return sequence[key] == value; }) - all.begin()];
}

int TimelinePlayer::idWhere(const char* key, const Json& value) const
{
    const Json& id = sequenceWhere(key, value)["id"];
    return id.is_number() ? id.int_value() : noSequence;
}

void TimelinePlayer::runAnimationsForSequenceIdTweenDuration(int id, float tween)
{
    const Json& sequence = sequenceWhere("id", id);
    // Returning before stopRunning() lets the present sequence play on when the id is unknown.
    if (sequence.is_null() || !root)
        return;
    stopRunning();
    const auto run = [this](Node& node, Action* action) {
        if (action)
            running.push_back(node.runAction(action));
    };
    for (const auto& [node, tracks] : nodes) {
        for (const auto& [property, keyframes] : tracks[std::to_string(id)].object_items()) {
            if (!node || keyframes.array_items().empty())
                continue;
            const Keyframe first = keyframes[0];
            const Size container = containerOf(*node.get());
            // A sound must wait for its own time even without a tween: at 0.4 with a tween of 0.1
            // it plays after 0.5 seconds. Other properties take their first value at once or
            // within the tween, whatever the keyframe's time.
            if (tween > 0 || property == "sound")
                run(*node.get(),
                    makePropertyAction(
                        property, { property == "sound" ? tween + first.time : tween, first.value, first.value, container }));
            else
                applyProperty(*node.get(), property, first.value, container);
            run(*node.get(), trackAction(*node.get(), property, keyframes.array_items(), tween, {}));
        }
    }
    runningName = sequence["name"].string_value();
    const float length = std::max(numberOf(sequence["length"]), 0.0F) + tween;
    // The delay is kept in `running` too, so starting another sequence cancels this report.
    run(*root.get(), Sequence::create(DelayTime::create(length), CallFunc::create(guard(this, [this] { complete(); }))));
}

void TimelinePlayer::stopRunning()
{
    for (const auto& action : std::exchange(running, {})) {
        if (Node* node = action ? action->getTarget() : nullptr)
            node->stopAction(action);
    }
}

void TimelinePlayer::complete()
{
    // The name is cleared before the call, since the delegate may start another sequence, which
    // sets it anew. No member is used after the call, as the delegate may remove the node.
    const std::string name = std::exchange(runningName, "");
    if (delegate)
        delegate->completedAnimationSequenceNamed(name);
}

Action* TimelinePlayer::getNodeAniByName(const std::string& name, Node* node, const Vec2& offset) const
{
    const auto animated = std::ranges::find(nodes, node, [](const AnimatedNode& entry) { return entry.node.get(); });
    // A null node could match an entry whose node is gone, hence the check.
    if (!node || animated == nodes.end())
        return nullptr;
    std::vector<FiniteTimeAction*> tracks;
    // First keyframes are not applied here, so the action starts from the node's present state.
    for (const auto& [property, keyframes] : animated->tracks[std::to_string(getSequenceId(name))].object_items()) {
        if (Sequence* track = trackAction(*node, property, keyframes.array_items(), 0, offset))
            tracks.push_back(track);
    }
    return Spawn::create(tracks);
}

}
