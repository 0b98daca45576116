// An animation file (".kivanim"): one node's tracks, to be replayed on any node between two points of the caller's choice.
#pragma once

#include "platform/engine/action/action.h"
#include "src/quendo/timeline/animation_manager.h"

#include <map>
#include <string>

namespace quendo {

class QuendoAnim : public Ref {
public:
    static QuendoAnim* createFromAnimFile(const std::string& path); // any extension; null when there is no such animation
    bool init(const std::string& path);

    // To be run on the node. It may turn to face along the curved parts of its path.
    vestra::FiniteTimeAction* getAction(bool turnAlongPath) const;

    Vec2 startPos, endPos; // in the space of the node's parent; the path between is turned and scaled to fit
    float duration = 0;

private:
    using Keyframes = vestra::RefVector<KIVKeyframe>;

    static RefPtr<KIVAnimationManager> _loadAnimFile(const std::string& path);
    void _initPropKeyframes(KIVAnimationManager& manager, Node* node, const KIVAnimationManager::Tracks& tracks);
    ActionInterval* positionStep(const Keyframes& keyframes, size_t index, bool turnAlongPath) const;

    std::map<std::string, Keyframes> propKeyframes; // from the start to the end of the animation
};

}
