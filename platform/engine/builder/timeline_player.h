// Plays the timelines ("sequences") of one scene-builder file, one at a time.
#pragma once

#include "platform/base/json.h"
#include "platform/engine/object/callbacks.h"
#include "platform/engine/scene/node.h"

namespace vestra::builder {

class AnimationDelegate {
public:
    virtual ~AnimationDelegate() = default;
    virtual void completedAnimationSequenceNamed(const std::string& name) = 0; // The node may remove itself here.
};

class TimelinePlayer : public Ref {
public:
    static constexpr int noSequence = -1;

    explicit TimelinePlayer(json11::Json sequences) : sequences(std::move(sequences)) { }
    void setRootNode(Node* node) { root = node; }
    void addNode(Node* node, json11::Json tracksBySequence);

    int getSequenceId(const std::string& name) const { return idWhere("name", name); }
    int getAutoPlaySequenceId() const { return idWhere("autoPlay", true); }
    const std::string& getRunningSequenceName() const { return runningName; }
    void setDelegate(AnimationDelegate* newDelegate) { delegate = newDelegate; } // Not owned.

    void runAnimationsForSequenceNamed(const std::string& name)
    {
        runAnimationsForSequenceIdTweenDuration(getSequenceId(name), 0);
    }
    void runAnimationsForSequenceIdTweenDuration(int id, float tween); // The first keyframes are reached in `tween` seconds.

    // The node's own part of a sequence, with all its positions moved by the offset; null when it has none.
    Action* getNodeAniByName(const std::string& name, Node* node, const Vec2& offset) const;

private:
    struct AnimatedNode {
        Weak<Node> node;
        json11::Json tracks;
    };

    const json11::Json& sequenceWhere(const char* key, const json11::Json& value) const;
    int idWhere(const char* key, const json11::Json& value) const;
    void stopRunning();
    void complete();

    const json11::Json sequences;
    Weak<Node> root;
    std::vector<AnimatedNode> nodes;
    RefVector<Action> running;
    std::string runningName;
    AnimationDelegate* delegate = nullptr;
};

}
