/*
 * Plays timelines on a tree of nodes whose tracks, base values and objects have been recorded
 * beforehand. A run first puts the living recorded nodes at their first values and starts their
 * tracks on the nodes themselves, then starts the channels and a closing timer on the root node.
 * When that timer fires, the observers are told and a chained timeline may follow. Observers can
 * start or stop timelines while they are being told, so starting, stopping and refreshing raise
 * runNumber, and code that resumes after a report compares it before going on. Sprite frames are
 * looked up again when the merge of the manager's area finishes.
 */
#include "src/quendo/timeline/animation_manager.h"

#include "platform/engine/action/composite_actions.h"
#include "platform/engine/action/instant_actions.h"
#include "platform/engine/action/interval_actions.h"
#include "platform/engine/input/event_dispatcher.h"
#include "platform/engine/object/log.h"
#include "platform/engine/scene/director.h"
#include "src/quendo/script/scene_notes.h"
#include "src/quendo/timeline/channels.h"
#include "src/quendo/timeline/eases.h"
#include "src/quendo/timeline/positions.h"
#include "src/quendo/timeline/properties/animated_properties.h"
#include "src/quendo/timeline/properties/animated_property.h"

#include <algorithm>
#include <stdexcept>

using namespace vestra;

namespace quendo {

namespace {

constexpr int timelineTag = 0x71756e64; // of everything that a run starts on the root node

// A value that lacks a part is left out.
template <typename Function> void guarded(const std::string& property, Function function)
{
    // Only out_of_range is caught here; other exceptions go on to the caller.
    try {
        function();
    } catch (const std::out_of_range&) {
        log("KIVReader: incomplete value of the property: %s", property.c_str());
    }
}

// Whether a property is set to its first value at that keyframe's time. Others have it already, or move towards it.
bool showsFirstValue(const std::string& property, size_t segment)
{
    // The segment is the index of the keyframe that a pair starts from. In later segments of the
    // second group that keyframe's value was already applied as the end of the segment before.
    if (property == "videoConfig")
        return true;
    return segment == 0
        && (property == "animation" || property == "frame" || property == "string" || property == "bakeAnimation");
}

}

// A manager is found as the user object of its node. A null node, or a user object of another
// type, gives null.
KIVAnimationManager* KIVAnimationManager::fromNode(Node* node)
{
    return node ? dynamic_cast<KIVAnimationManager*>(node->getUserObject()) : nullptr;
}

KIVAnimationManager::~KIVAnimationManager()
{
    // Clearing the area removes the event listener, whose lambda holds a bare pointer to this
    // manager.
    setAreaId({});
    if (Node* root = rootNode.get())
        root->stopAllActions();
    // The listener is a bare pointer too, so one that goes away before the manager has to take
    // itself out with removeListener.
    if (listener)
        listener->animManagerReleased();
}

// --- Playing ----------------------------------------------------------------------------------------------------------

void KIVAnimationManager::runAnimationsForSequenceNamedTweenDuration(const std::string& name, float tween, Callback callback)
{
    // An unknown name is reported as a fault and leaves the current run playing; the callback is
    // not called.
    const int id = getSequenceId(name);
    if (id != KIVSequence::none)
        runAnimationsForSequenceIdTweenDuration(id, tween, std::move(callback));
    else
        sceneFaults().emit(getKIVFileName() + " has no timeline " + name);
}

void KIVAnimationManager::runAnimations(const std::string& name, float tween)
{
    runAnimationsForSequenceNamedTweenDuration(name, tween, {});
}

void KIVAnimationManager::runAnimations(int id, float tween) { runAnimationsForSequenceIdTweenDuration(id, tween, {}); }

void KIVAnimationManager::runAnimationsWithTag(int id, int tag)
{
    // The tags must change before the run starts, because the run it replaces is reported with
    // lastTag. If tag 3 is current and 7 is passed, the old run is reported as stopped with 3 and
    // the new one later completes with 7.
    lastTag = std::exchange(currentTag, tag);
    runAnimations(id, 0);
}

void KIVAnimationManager::runAnimationsWithListen(int id, Delegate* newListener)
{
    runAnimationsForSequenceIdTweenDuration(id, 0, {}, newListener);
}

// Replaces the current run: the old one is reported as stopped, the nodes are reset, and then the
// root node's actions start. An id without a timeline returns before anything is touched.
void KIVAnimationManager::runAnimationsForSequenceIdTweenDuration(int id, float tween, Callback callback, Delegate* newListener)
{
    const RefPtr<KIVSequence> timeline = getSequence(id);
    if (!timeline)
        return;
    // An observer may let go of the manager during the reports, so it is held until the method
    // ends.
    const RefPtr<KIVAnimationManager> stillHere = this;
    const unsigned thisRun = ++runNumber;

    // The new timeline and callback are stored before the old ones are reported. If an observer
    // then starts yet another run, that run finds this one here and reports it as stopped.
    const RefPtr<KIVSequence> previous = std::exchange(runningSequence, timeline);
    stopRun(previous, std::exchange(completionCallback, callback));
    if (thisRun == runNumber)
        resetAllChildrenAnimtion(id, tween, true);
    if (thisRun != runNumber) { // an observer went on with something else
        // The new listener has not been stored at this point, so the run that took over could not
        // tell it. The callback needs no such call, since it was already in completionCallback.
        if (newListener)
            newListener->stopAnimationSequenceNamed(timeline->getName().c_str(), id, currentTag);
        return;
    }

    // Stored only now, because reporting the old run takes whatever is in listener; set earlier,
    // the new one would hear of the old run's stop.
    listener = newListener;
    // Root actions start after the reset because resetNode stops every action of a recorded node,
    // and the root may be one of them.
    if (KIVSequenceProperty* channel = timeline->getCallbackChannel())
        runOnRoot(actionForCallbackChannel(*channel));
    for (const ChannelPlayer& player : channelPlayers) {
        if (KIVSequenceProperty* channel = ((*timeline).*player.channel)())
            runOnRoot(actionForChannel(*channel, player.makeMoment));
    }
    // The tracks wait for the tween before they begin, so the run lasts that much longer: a 2 s
    // timeline with a tween of 0.5 completes after 2.5 s.
    runOnRoot(Sequence::create(
        DelayTime::create(timeline->getDuration() + tween), CallFunc::create([weak = Weak(this), thisRun, callback] {
            // A timer left over from an earlier run finds another runNumber and does nothing.
            RefPtr<KIVAnimationManager> manager = weak.get();
            if (manager && manager->runNumber == thisRun)
                manager->sequenceCompleted(callback);
        })));
}

// Null actions are accepted and dropped, so builders may return null for an empty channel. The
// started ones are remembered so that stopRun can stop just these and spare others on the root.
void KIVAnimationManager::runOnRoot(FiniteTimeAction* action)
{
    Node* root = rootNode.get();
    if (!action || !root)
        return;
    action->setTag(timelineTag);
    root->runAction(action);
    runningActions.push_back(action);
}

// Reports the end of a timeline and goes on to its chained one, handing the same callback along.
// That callback hears Chained at each link and Completed at the last one.
void KIVAnimationManager::sequenceCompleted(const Callback& callback)
{
    // Emptied before the report, so that an observer who starts another timeline doesn't cause the
    // finished one to be reported as stopped as well.
    const RefPtr<KIVSequence> timeline = std::exchange(runningSequence, nullptr);
    completionCallback = {};
    lastCompletedSequenceName = timeline->getName();

    const int next = timeline->getChainedSequenceId();
    const unsigned thisRun = runNumber;
    report(next == KIVSequence::none ? AnimationCompleteType::Completed : AnimationCompleteType::Chained, *timeline, currentTag,
        callback);
    if (next == KIVSequence::none)
        return;
    // The chained timeline starts only if no observer has started, stopped or refreshed something
    // in the meantime.
    if (thisRun == runNumber && getSequence(next))
        runAnimationsForSequenceIdTweenDuration(next, 0, callback);
    else if (callback) // It was promised another timeline, which an observer has replaced or the file does not have.
        callback(rootNode.get(), AnimationCompleteType::Stopped);
}

// Ends the root node's part of a run; tracks on the other nodes are stopped by the callers' next
// steps. Without a timeline nobody is told, but leftover actions are still stopped.
void KIVAnimationManager::stopRun(const RefPtr<KIVSequence>& timeline, const Callback& callback)
{
    // Taken first, so that what an observer starts now is not stopped with the old ones.
    const RefVector<Action> actions = std::exchange(runningActions, {});
    if (timeline)
        report(AnimationCompleteType::Stopped, *timeline, lastTag, callback);
    // The root is looked up after the report, since an observer may have removed it.
    if (Node* root = rootNode.get()) {
        for (const auto& action : actions)
            root->stopAction(action);
    }
}

// The callback first, then the root node or the delegate, then the listener.
void KIVAnimationManager::report(AnimationCompleteType type, const KIVSequence& timeline, int tag, const Callback& callback)
{
    // Held because an observer may release the root while it is being told. The callers hold the
    // timeline, whose name is passed on as a bare pointer.
    const RefPtr<Node> root = rootNode.get();
    auto tell = [&](Delegate* observer) {
        const char* name = timeline.getName().c_str();
        const int id = timeline.getSequenceId();
        if (type == AnimationCompleteType::Stopped) {
            observer->stopAnimationSequenceNamed(name, id, tag);
            return;
        }
        // For a chained timeline an observer gets two calls: this one, then the ordinary
        // completion below.
        if (type == AnimationCompleteType::Chained)
            observer->completedAnimationAndPlayNextSequenceNamed(name, id, tag);
        observer->completedAnimationSequenceNamed(name, id, tag);
    };

    // The listener is moved to a stack because reports can nest: an observer that starts a run
    // causes another report inside this one. Taking it out of listener also frees that place for
    // the new run's listener and keeps it from being told twice.
    toldNext.push_back(std::exchange(listener, nullptr));
    if (callback)
        callback(root, type);
    auto* rootObserver = dynamic_cast<Delegate*>(root.get());
    // If the delegate is a Ref, this keeps it alive while it is being told.
    const RefPtr<Ref> delegateStillHere = delegateObject;
    // A root node that is itself an observer takes the delegate's place; the delegate is then not
    // told.
    if (Delegate* observer = rootObserver ? rootObserver : delegate.get())
        tell(observer);
    // Read after the other observers have spoken, since one of them may have removed this listener
    // and left null here.
    Delegate* last = toldNext.back();
    toldNext.pop_back();
    if (last)
        tell(last);
}

// Null removes the current listener and the waiting ones alike.
void KIVAnimationManager::removeListener(Delegate* gone)
{
    if (!gone || listener == gone)
        listener = nullptr;
    // Waiting entries are set to null rather than erased, because each report in progress pops the
    // entry it pushed.
    for (auto& observer : toldNext) {
        if (!gone || observer == gone)
            observer = nullptr;
    }
}

void KIVAnimationManager::stopAllNodeAction()
{
    const RefPtr<KIVAnimationManager> stillHere = this;
    // Makes the closing timer out of date and breaks off a reset that is still going through the
    // nodes.
    ++runNumber;
    // The run being stopped is the current one, so its tag has to be the one that stopRun reports.
    lastTag = currentTag;
    const RefPtr<KIVSequence> stopped = std::exchange(runningSequence, nullptr);
    stopRun(stopped, std::exchange(completionCallback, {}));
    for (const auto& record : AnimatedNodes(nodes)) {
        if (Node* node = record->node.get())
            node->stopAllActions();
    }
}

// Stops the current run and shows the first values of a timeline without playing it. The id is not
// checked against the timelines: nodes without tracks for it go to their base values.
void KIVAnimationManager::refreshStatusOnFirstFream(int id, float tween)
{
    const RefPtr<KIVAnimationManager> stillHere = this;
    const unsigned thisRun = ++runNumber;
    const RefPtr<KIVSequence> stopped = std::exchange(runningSequence, nullptr);
    stopRun(stopped, std::exchange(completionCallback, {}));
    if (thisRun == runNumber)
        resetAllChildrenAnimtion(id, tween, false);
}

void KIVAnimationManager::updateSpeed(float speed)
{
    animationSpeed = speed;
    updateSpeed(speed, rootNode.get());
}

// The number passed in is not read; the stored animationSpeed is what gets applied.
void KIVAnimationManager::updateSpeed(float, Node* node)
{
    if (!node)
        return;
    auto apply = [this](Node* target) {
        // runAction wraps each track in a Speed with this tag, so tracks already running change
        // pace at once. Later ones are created with the stored speed.
        for (const auto& action : target->getActions(speedTag)) {
            if (auto* track = dynamic_cast<Speed*>(action.get()))
                track->setSpeed(animationSpeed);
        }
        return false;
    };
    apply(node);
    node->enumerateChildren("//.*", apply);
}

// --- First frames and tracks ------------------------------------------------------------------------------------------

void KIVAnimationManager::resetAllChildrenAnimtion(int id, float tween, bool runTracks)
{
    // Records of nodes that are gone leave both containers. The address of a dead node may be
    // given to a new one.
    std::erase_if(nodes, [](const auto& record) { return !record->node.get(); });
    std::erase_if(nodesByAddress, [](const auto& entry) { return !entry.second->node.get(); });
    const unsigned thisRun = runNumber;
    // Goes through a copy, because setting a property can call code that records more nodes.
    for (const auto& record : AnimatedNodes(nodes)) {
        // Another run or a stop has taken over while a property was being set; going on would
        // overwrite its values.
        if (thisRun != runNumber)
            return;
        resetNode(*record, id, tween, runTracks);
    }
}

void KIVAnimationManager::resetNode(AnimatedNode& record, int id, float tween, bool runTracks)
{
    const RefPtr<Node> node = record.node.get();
    if (!node)
        return;
    // Has to come first: with a tween, the settings below are themselves actions on this node and
    // would be stopped too.
    node->stopAllActions();

    auto found = record.tracks.find(id);
    // Copied, so that the loops stay valid if setting a property changes the record.
    const Tracks tracks = found != record.tracks.end() ? found->second : Tracks();
    for (const auto& [name, track] : tracks) {
        if (track->getKeyframes().empty()) {
            setAnimatedProperty(name, node, getBaseValue(node, name), getObject(node, name), tween);
            continue;
        }
        const KIVKeyframe& first = *track->getKeyframes().front();
        // The first value is applied without waiting for its keyframe. If that lies at 1 s and
        // there is no tween, the node has the value from 0 s on.
        setAnimatedProperty(name, node, first.getValue(), first.getObject(), tween);
        if (runTracks)
            runAction(node, *track, tween);
    }
    // What another timeline has moved and this one does not goes back to where the file has it.
    for (const auto& [name, value] : std::map<std::string, Value>(record.baseValues)) {
        if (!tracks.contains(name))
            setAnimatedProperty(name, node, value, getObject(node, name), tween);
    }
}

// With a tween the property is not blended: it keeps its state for that long and then jumps. The
// delayed call passes a tween of 0 and so takes the immediate branch.
void KIVAnimationManager::setAnimatedProperty(const std::string& name, Node* node, const Value& value, Ref* object, float tween)
{
    if (tween <= 0) {
        guarded(name, [&] { KIVNodePropertyHelper::setAnimatedProperty(this, name, node, value, object); });
        return;
    }
    node->runAction(Sequence::create(
        DelayTime::create(tween), CallFuncN::create([weak = Weak(this), name, value, object = RefPtr<Ref>(object)](Node* target) {
            if (RefPtr<KIVAnimationManager> manager = weak.get())
                manager->setAnimatedProperty(name, target, value, object, 0);
        })));
}

// Null when the property is unknown or its value is incomplete, so callers check before using the
// action.
ActionInterval* KIVAnimationManager::getAction(KIVKeyframe* from, KIVKeyframe* to, const std::string& name, Node* node)
{
    ActionInterval* action = nullptr;
    guarded(name, [&] { action = KIVNodePropertyHelper::getAction(this, from, to, name, node); });
    return action;
}

// Strings a track's steps into one sequence on the node. The track must have a keyframe; resetNode
// skips empty ones before calling this.
void KIVAnimationManager::runAction(Node* node, const KIVSequenceProperty& track, float tween)
{
    const auto& keyframes = track.getKeyframes();
    const std::string& name = track.getName();
    if (keyframes.size() == 1 && name == "bakeAnimation")
        return;

    std::vector<FiniteTimeAction*> steps;
    auto add = [&](FiniteTimeAction* step) {
        if (step)
            steps.push_back(step);
    };
    // The first keyframe's time comes on top of the tween: 0.5 s after a tween of 0.3 is a wait of
    // 0.8 s.
    if (const float delay = keyframes.front()->getTime() + tween; delay > 0)
        add(DelayTime::create(delay));
    // A lone keyframe leads to itself in no time, so its value is applied when its time comes. For
    // "animation" this is what starts the embedded timeline, which the reset had merely put at its
    // first frame.
    if (keyframes.size() == 1)
        add(getAction(keyframes.front(), keyframes.front(), name, node));
    for (size_t i = 0; i + 1 < keyframes.size(); ++i) {
        KIVKeyframe* from = keyframes[i];
        // Take a "string" track with "a" at 1 s and "b" at 3 s. The label has its base text until
        // 1 s, this step then shows "a", and the step below waits 2 s and shows "b".
        if (showsFirstValue(name, i))
            add(getAction(from, from, name, node));
        // The easing belongs to the keyframe being left, not to the one being reached.
        if (ActionInterval* action = getAction(from, keyframes[i + 1], name, node))
            add(getEaseAction(action, from->getEasingType(), from->getEasingOpt()));
    }
    if (steps.empty())
        return;
    Speed* run = Speed::create(Sequence::create(steps), animationSpeed);
    run->setTag(speedTag);
    node->runAction(run);
}

// Builds a timeline's movement for one node and hands it back without starting it. First values
// are not set, so the node moves from wherever it is. The offset shifts the positions and nothing
// else.
FiniteTimeAction* KIVAnimationManager::getNodeAniByName(const std::string& timelineName, Node* node, const Vec2& offset)
{
    AnimatedNode* record = findRecord(node);
    // The default iterator is a mere placeholder: the check below returns on a missing record
    // before comparing it.
    auto tracks = record ? record->tracks.find(getSequenceId(timelineName)) : TracksById::iterator();
    if (!record || tracks == record->tracks.end())
        return nullptr;

    std::vector<FiniteTimeAction*> together;
    for (const auto& [name, track] : tracks->second) {
        const auto& keyframes = track->getKeyframes();
        // A single keyframe has no way to another one, so it adds nothing here.
        if (keyframes.size() < 2)
            continue;
        std::vector<FiniteTimeAction*> steps;
        if (keyframes.front()->getTime() > 0)
            steps.push_back(DelayTime::create(keyframes.front()->getTime()));
        for (size_t i = 0; i + 1 < keyframes.size(); ++i) {
            KIVKeyframe *from = keyframes[i], *to = keyframes[i + 1];
            ActionInterval* action = nullptr;
            // Built here rather than through getAction, which knows no offset. A target of (100,
            // 50) with an offset of (10, 0) becomes (110, 50).
            if (name == "position")
                action
                    = MoveTo::create(to->getTime() - from->getTime(), absolutePosition(node, pointOf(to->getValue())) + offset);
            else
                action = getAction(from, to, name, node);
            if (action)
                steps.push_back(getEaseAction(action, from->getEasingType(), from->getEasingOpt()));
        }
        if (!steps.empty())
            together.push_back(Sequence::create(steps));
    }
    return together.empty() ? nullptr : Spawn::create(together);
}

// Keyframes store just x and y; the corner and units come from entries 2, 3 and 4 of the node's
// base position. Missing entries count as 0, so a base of [10, 20, 1] gives corner 1 and both
// units 0. The result depends on the parent's size at the time of the call.
Vec2 KIVAnimationManager::absolutePosition(Node* node, const Vec2& stored)
{
    enum { Corner = 2, XUnit, YUnit };
    const Value base = getBaseValue(node, "position");
    auto code = [&](size_t index) { return index < base.asValueVector().size() ? base.asValueVector()[index].asInt() : 0; };
    return getAbsolutePosition(1, stored, code(Corner), code(XUnit), code(YUnit), getContainerSize(node->getParent()));
}

// --- Timelines --------------------------------------------------------------------------------------------------------

int KIVAnimationManager::getSequenceId(const std::string& name) const
{
    for (const auto& timeline : sequences) {
        if (timeline->getName() == name)
            return timeline->getSequenceId();
    }
    return KIVSequence::none;
}

KIVSequence* KIVAnimationManager::getSequence(int id) const
{
    for (const auto& timeline : sequences) {
        if (timeline->getSequenceId() == id)
            return timeline;
    }
    return nullptr;
}

float KIVAnimationManager::getSequenceDuration(const std::string& name) const
{
    const int id = getSequenceId(name);
    // The id comes from the same list, so getSequence finds a timeline for it.
    return id == KIVSequence::none ? 0 : getSequence(id)->getDuration();
}

// Null when nothing runs. The text belongs to the timeline, so copy it if it has to outlast the
// run.
const char* KIVAnimationManager::getRunningSequenceName() const
{
    return runningSequence ? runningSequence->getName().c_str() : nullptr;
}

// --- The file and its nodes -------------------------------------------------------------------------------------------

void KIVAnimationManager::setDelegate(Delegate* newDelegate)
{
    // The same object is kept under two types: one to call it, the other so that report can hold
    // on to it. The second is null for a delegate that is no Ref.
    delegate = newDelegate;
    delegateObject = dynamic_cast<Ref*>(newDelegate);
}

// An address alone is not enough: a new node may lie where a dead one was, so the record must
// still point to this node.
KIVAnimationManager::AnimatedNode* KIVAnimationManager::findRecord(Node* node) const
{
    auto found = nodesByAddress.find(node);
    return found != nodesByAddress.end() && found->second->node.get() == node ? found->second.get() : nullptr;
}

KIVAnimationManager::AnimatedNode& KIVAnimationManager::recordOf(Node* node)
{
    if (AnimatedNode* known = findRecord(node))
        return *known;
    auto record = std::make_shared<AnimatedNode>();
    record->node = node;
    nodes.push_back(record);
    // Overwrites the entry that a dead node may have left under this address; its old record stays
    // in nodes until the next reset sweeps it out.
    nodesByAddress[node] = record;
    return *record;
}

// Replaces the node's tracks as a whole; its base values and objects stay.
void KIVAnimationManager::addNode(Node* node, TracksById tracks) { recordOf(node).tracks = std::move(tracks); }

// Nodes recorded for a base value or an object alone, without tracks, are left out.
RefVector<Node> KIVAnimationManager::getAnimatedNodes() const
{
    RefVector<Node> living;
    for (const auto& record : nodes) {
        if (record->node.get() && !record->tracks.empty())
            living.push_back(record->node.get());
    }
    return living;
}

const KIVAnimationManager::TracksById& KIVAnimationManager::getTracks(Node* node) const
{
    // Static, so that the returned reference stays valid for nodes without a record.
    static const TracksById none;
    const AnimatedNode* record = findRecord(node);
    return record ? record->tracks : none;
}

void KIVAnimationManager::setBaseValue(const Value& value, Node* node, const std::string& name)
{
    recordOf(node).baseValues[name] = value;
}

// Refers into the record where a value is found, so it must not be kept beyond changes to that
// record.
const Value& KIVAnimationManager::getBaseValue(Node* node, const std::string& name)
{
    AnimatedNode* record = findRecord(node);
    auto found = record ? record->baseValues.find(name) : std::map<std::string, Value>::iterator();
    return record && found != record->baseValues.end() ? found->second : Value::Null;
}

void KIVAnimationManager::setObject(Ref* object, Node* node, const std::string& name) { recordOf(node).objects[name] = object; }

Ref* KIVAnimationManager::getObject(Node* node, const std::string& name)
{
    AnimatedNode* record = findRecord(node);
    auto found = record ? record->objects.find(name) : std::map<std::string, RefPtr<Ref>>::iterator();
    return record && found != record->objects.end() ? found->second.get() : nullptr;
}

void KIVAnimationManager::moveAnimationsFromNode(Node* from, Node* to)
{
    AnimatedNode* source = findRecord(from);
    if (!source)
        return;
    // Emptying the source also clears its node pointer, so the manager no longer knows the old
    // node and the next reset drops its record.
    const AnimatedNode moved = std::exchange(*source, {});
    AnimatedNode& target = recordOf(to);
    // Parts that the source lacks don't wipe what the target already has.
    if (!moved.tracks.empty())
        target.tracks = moved.tracks;
    if (!moved.baseValues.empty())
        target.baseValues = moved.baseValues;
    if (!moved.objects.empty())
        target.objects = moved.objects;
}

// --- Pictures ---------------------------------------------------------------------------------------------------------

SpriteFrame* KIVAnimationManager::getSpriteFrameByName(const std::string& name, const std::string& sheet, bool useDefault)
{
    constexpr int merged = 1;
    // Asked for on first need. While there is no merged result the list stays empty, so a later
    // lookup asks again.
    if (pictures.plists.empty() && !pictures.areaId.empty()) {
        const MergeResult result = mergeService().getMergeResult(pictures.areaId);
        if (result.status == merged)
            pictures.plists = result.plists;
    }
    return pictures.find(name, sheet, useDefault, FrameResolver::Order::NamedFileFirst);
}

// Keeps the names beside the object, so that the frame can be looked up again after a merge.
void KIVAnimationManager::addSpriteFrameForNode(
    Node* node, const std::string& property, const std::string& name, const std::string& sheet)
{
    recordOf(node).pictures[property] = { name, sheet };
}

// Renews the stored frames, not what the sprites show now; a node gets its new frame when the
// property is next set.
void KIVAnimationManager::resetSpriteFrameOfAllChildrenAnimtion()
{
    for (const auto& keyframe : displayFrameKeyframes) {
        const ValueVector& names = keyframe->getValue().asValueVector();
        // The list holds the sheet first and the frame second, the reverse of the parameters.
        // Lists of another length are left alone.
        if (names.size() == 2)
            keyframe->setObject(getSpriteFrameByName(names[1].asString(), names[0].asString(), true));
    }
    for (const auto& record : nodes) {
        for (const auto& [property, picture] : record->pictures) {
            auto object = record->objects.find(property);
            if (object == record->objects.end() || !dynamic_cast<SpriteFrame*>(object->second.get()))
                continue;
            // If the lookup finds nothing, the earlier frame stays.
            if (SpriteFrame* frame = getSpriteFrameByName(picture.frame, picture.sheet, true))
                object->second = frame;
        }
    }
}

// The event listener exists just as long as the area id is not empty, which is why an unchanged id
// can return early.
void KIVAnimationManager::setAreaId(const std::string& id)
{
    if (id == pictures.areaId)
        return;
    pictures.areaId = id;
    EventDispatcher* events = Director::getInstance()->getEventDispatcher();
    if (mergeFinishListener)
        events->removeEventListener(mergeFinishListener);
    mergeFinishListener = nullptr;
    if (id.empty())
        return;
    mergeFinishListener = events->addCustomEventListener("K_EventForMergeFinish", [this](CustomEvent* event) {
        // The event carries the id of the merged area as a std::string; those of other areas are
        // ignored.
        if (*static_cast<const std::string*>(event->getUserData()) == pictures.areaId)
            resetSpriteFrameOfAllChildrenAnimtion();
    });
}

}
