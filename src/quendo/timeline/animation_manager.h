// Plays the timelines of one scene file. It is the user object of the file's root node.
//
// A run stops what was playing, puts every animated node on the timeline's first frame, and starts one action for each
// animated property, one for each channel, and one that reports the end.
#pragma once

#include "platform/engine/action/action.h"
#include "platform/engine/input/event.h"
#include "platform/engine/object/callbacks.h"
#include "platform/engine/scene/node.h"
#include "src/quendo/timeline/document_records.h"
#include "src/quendo/timeline/frame_resolver.h"
#include "src/quendo/timeline/sequence.h"

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

namespace quendo {

using vestra::ActionInterval;
using vestra::Node;
using vestra::Size;
using vestra::SpriteFrame;
using vestra::Weak;

enum class AnimationCompleteType {
    Chained, // the end was reached, the next timeline starts
    Completed,
    Stopped, // before its end
};

class KIVAnimationManagerDelegate : public vestra::Watchable {
public:
    virtual ~KIVAnimationManagerDelegate() = default;
    virtual void completedAnimationSequenceNamed(const char* name, int id, int tag) = 0;
    virtual void completedAnimationAndPlayNextSequenceNamed(const char* /*name*/, int /*id*/, int /*tag*/) { }
    virtual void stopAnimationSequenceNamed(const char* /*name*/, int /*id*/, int /*tag*/) { }
    virtual void animManagerReleased() { }
};

class KIVAnimationManager : public Ref, public DocumentRecords {
public:
    using Delegate = KIVAnimationManagerDelegate;
    using Callback = std::function<void(Node* root, AnimationCompleteType)>;
    using Tracks = std::map<std::string, RefPtr<KIVSequenceProperty>>; // by property name
    using TracksById = std::map<int, Tracks>; // by timeline id

    static constexpr int speedTag = 101; // of every track's action

    ~KIVAnimationManager() override;
    static KIVAnimationManager* fromNode(Node* node); // null when the node carries none

    // --- Playing --------------------------------------------------------------------------------------------------
    void runAnimationsForSequenceNamed(const std::string& name) { runAnimations(name, 0); }
    void runAnimationsForSequenceNamedTweenDuration(const std::string& name, float tween, Callback callback);
    // The timeline starts after the tween, during which nothing moves. The listener is for this run only, and is not retained.
    void runAnimationsForSequenceIdTweenDuration(int id, float tween, Callback callback, Delegate* listener = nullptr);
    void runAnimations(const std::string& name, float tween = 0);
    void runAnimations(int id, float tween);
    void runAnimationsWithTag(int id, int tag);
    void runAnimationsWithListen(int id, Delegate* listener);
    void removeListener(Delegate* gone = nullptr); // Removes the given listener, or with null the present one.
    void stopAllNodeAction(); // the nodes stay as they are
    void refreshStatusOnFirstFream(int id, float tween); // Puts the nodes on the timeline's first frame without running it.
    void updateSpeed(float speed); // Changes the speed of the running tracks. Callbacks, sounds and the end keep their times.
    void updateSpeed(float speed, Node* node);
    virtual float getAnimationSpeed() const { return animationSpeed; }
    virtual void setAnimationSpeed(float speed) { animationSpeed = speed; } // Applies to later runs only.

    // --- Timelines ------------------------------------------------------------------------------------------------
    int getSequenceId(const std::string& name) const; // -1 when there is none
    KIVSequence* getSequence(int id) const;
    float getSequenceDuration(const std::string& name) const;
    vestra::RefVector<KIVSequence>& getSequences() { return sequences; }
    void setSequences(const vestra::RefVector<KIVSequence>& list) { sequences = list; }
    const char* getRunningSequenceName() const; // null when none runs
    std::string getLastCompletedSequenceName() const { return lastCompletedSequenceName; }
    int getAutoPlaySequenceId() const { return autoPlaySequenceId; } // -1: none
    void setAutoPlaySequenceId(int id) { autoPlaySequenceId = id; }

    // --- The file and its nodes -----------------------------------------------------------------------------------
    void setRootNode(Node* node) { rootNode = node; }
    Node* getRootNode() const { return rootNode.get(); }
    void setRootContainerSize(const Size& size) { rootContainerSize = size; }
    const Size& getRootContainerSize() const { return rootContainerSize; }
    Size getContainerSize(Node* node) const { return node ? node->getContentSize() : rootContainerSize; }
    void setOwner(Ref* newOwner) { owner = newOwner; }
    void setDelegate(Delegate* newDelegate);
    Delegate* getDelegate() const { return delegate; }
    void setKIVFileName(const std::string& name) { kivFileName = name; }
    std::string getKIVFileName() const { return kivFileName; }

    void addNode(Node* node, TracksById tracks);
    vestra::RefVector<Node> getAnimatedNodes() const; // in the order of the file
    const TracksById& getTracks(Node* node) const;
    // Stores the value that the file gives the property.
    void setBaseValue(const Value& value, Node* node, const std::string& name);
    const Value& getBaseValue(Node* node, const std::string& name);
    // Stores an object that belongs to the value, such as a sprite frame.
    void setObject(Ref* object, Node* node, const std::string& name);
    Ref* getObject(Node* node, const std::string& name);
    void moveAnimationsFromNode(Node* from, Node* to);

    // The action from one keyframe to the next. Null when there is none, or the stored values are damaged.
    ActionInterval* getAction(KIVKeyframe* from, KIVKeyframe* to, const std::string& name, Node* node);

    // One node's part of a timeline as an action for any node, moved by the offset; null when it has none.
    vestra::FiniteTimeAction* getNodeAniByName(const std::string& timelineName, Node* node, const Vec2& offset);

    // Where a position keyframe puts the node, by the corner and units of its own position.
    Vec2 absolutePosition(Node* node, const Vec2& stored);

    // --- Pictures, looked up again when their merge area is finished --------------------------------------------------
    SpriteFrame* getSpriteFrameByName(const std::string& name, const std::string& sheet, bool useDefault);
    void addSpriteFrameForNode(Node* node, const std::string& property, const std::string& name, const std::string& sheet);
    void addDisplayFrameKeykframe(KIVKeyframe* keyframe) { displayFrameKeyframes.push_back(keyframe); }
    void resetSpriteFrameOfAllChildrenAnimtion();
    const std::unordered_set<std::string>& getReaderPlist() const { return pictures.plists; }
    void setReaderPlist(const std::unordered_set<std::string>& plists) { pictures.plists = plists; }
    void setKIVRootPath(const std::string& path) { pictures.rootPath = path; }
    void setAreaId(const std::string& id);

private:
    struct PictureName {
        std::string frame, sheet;
    };
    struct AnimatedNode {
        Weak<Node> node;
        TracksById tracks;
        std::map<std::string, Value> baseValues;
        std::map<std::string, RefPtr<Ref>> objects;
        std::map<std::string, PictureName> pictures;
    };
    using AnimatedNodes = std::vector<std::shared_ptr<AnimatedNode>>;

    AnimatedNode& recordOf(Node* node);
    // Null when there is no record, or it belongs to a destroyed node of the same address.
    AnimatedNode* findRecord(Node* node) const;

    void stopRun(const RefPtr<KIVSequence>& timeline, const Callback& callback);
    void sequenceCompleted(const Callback& callback);
    void report(AnimationCompleteType type, const KIVSequence& timeline, int tag, const Callback& callback);
    void resetAllChildrenAnimtion(int id, float tween, bool runTracks);
    void resetNode(AnimatedNode& record, int id, float tween, bool runTracks);
    void setAnimatedProperty(const std::string& name, Node* node, const Value& value, Ref* object, float tween);
    void runAction(Node* node, const KIVSequenceProperty& track, float tween);
    void runOnRoot(vestra::FiniteTimeAction* action);

    // The actions of the channels (channels.cpp); null when there is nothing to do.
    vestra::FiniteTimeAction* actionForCallbackChannel(const KIVSequenceProperty& channel);

    Weak<Node> rootNode;
    Weak<Ref> owner;
    Size rootContainerSize;
    std::string kivFileName;

    vestra::RefVector<KIVSequence> sequences;
    int autoPlaySequenceId = 0;
    AnimatedNodes nodes; // in the order of the file
    std::unordered_map<const Node*, std::shared_ptr<AnimatedNode>> nodesByAddress;

    // The present run. Every run, stop and return to a first frame has a number, so that an observer may start another
    // one from inside its notification about the old one.
    unsigned runNumber = 0;
    RefPtr<KIVSequence> runningSequence;
    Callback completionCallback;
    vestra::RefVector<vestra::Action> runningActions; // on the root node
    vestra::Watched<Delegate> listener;
    std::vector<vestra::Watched<Delegate>> toldNext; // The listeners of ended runs that still have to be notified.
    std::string lastCompletedSequenceName;
    int lastTag = 0, currentTag = 0;
    float animationSpeed = 1;

    vestra::Watched<Delegate> delegate;
    RefPtr<Ref> delegateObject; // Retains the delegate when it is reference counted.

    FrameResolver pictures;
    vestra::RefVector<KIVKeyframe> displayFrameKeyframes;
    RefPtr<vestra::CustomEventListener> mergeFinishListener;
};

}
