/*
 * Turns one node's recorded tracks into an action that runs between two freely chosen points.
 * init() loads the file, insists on one sequence and one animated node, and keeps the keyframes by
 * property name. It also takes startPos and endPos from the position track; callers may overwrite
 * them before getAction(), which reads them anew at each call. getAction() chains the eased steps
 * of a property and runs the properties side by side, with positionStep() fitting the position to
 * the two points.
 */
#include "src/quendo/timeline/quendo_anim.h"

#include "platform/base/log.h"
#include "platform/engine/action/composite_actions.h"
#include "platform/engine/action/interval_actions.h"
#include "platform/engine/object/log.h"
#include "src/quendo/loaders/node_loader_library.h"
#include "src/quendo/reader/kiv_reader.h"
#include "src/quendo/timeline/eases.h"
#include "src/quendo/timeline/equal_points_path.h"
#include "src/quendo/timeline/properties/animated_property.h"

using namespace vestra;

namespace quendo {

namespace {

// In seconds. Times are floats, so two that lie closer than this count as one moment.
constexpr float sameTime = 0.000001f;

Vec2 _valueToVec2(const Value& value) // places in whole points
{
    // trunc() drops the fraction towards zero: (3.7, -3.7) becomes (3, -3).
    const Vec2 point = pointOf(value);
    return { std::trunc(point.x), std::trunc(point.y) };
}

RefPtr<KIVKeyframe> _createKivKeyframe(const Value& value, float time)
{
    constexpr int linear = 1;
    auto keyframe = makeRef<KIVKeyframe>();
    keyframe->setValue(value);
    keyframe->setTime(time);
    keyframe->setEasingType(linear);
    return keyframe;
}

// In radians, from -pi to pi, counted from the x axis.
float directionOf(const Vec2& way)
{
    return static_cast<float>(std::atan2(static_cast<long double>(way.y), static_cast<long double>(way.x)));
}

Vec2 turned(const Vec2& point, float angle)
{
    const float sine = std::sin(angle), cosine = std::cos(angle);
    return { point.x * cosine - point.y * sine, point.x * sine + point.y * cosine };
}

// The point's place on the way from `toStart` to `toEnd`, given that on the way from `start` to `end`.
Vec2 _getControlPoint(const Vec2& start, const Vec2& end, const Vec2& point, const Vec2& toStart, const Vec2& toEnd)
{
    // A way of no length has no direction and would divide by zero below.
    if (start == end)
        return toStart;
    const Vec2 oldWay = end - start, newWay = toEnd - toStart;
    // The point is scaled, turned back to the x axis, then turned to the new direction. When the
    // way from (0, 0) to (10, 0) becomes one from (0, 0) to (0, 20), the point (5, 0) is scaled by
    // 2 to (10, 0) and turned by 90 degrees to (0, 10), still halfway.
    const Vec2 scaled = (point - start) * (newWay.length() / oldWay.length());
    return toStart + turned(turned(scaled, -directionOf(oldWay)), directionOf(newWay));
}

// Logs a failed check. The line number is fixed for each check, and identifies it in the log.
bool expect(bool condition, const char* function, int line)
{
    if (!condition)
        os::log(os::LogError, "assert", format("%s function:%s line:%d", "Libraries/quendo/QuendoAnim", function, line));
    // Handed back so that callers can chain checks with && and give up at the first failure.
    return condition;
}

}

// --- Loading ----------------------------------------------------------------------------------------------------------

QuendoAnim* QuendoAnim::createFromAnimFile(const std::string& path) { return createWith<QuendoAnim>(&QuendoAnim::init, path); }

bool QuendoAnim::init(const std::string& path)
{
    const RefPtr<KIVAnimationManager> manager = _loadAnimFile(path);
    if (!manager)
        return false;
    // Has to be set before _initPropKeyframes(), which compares the last keyframe's time with it.
    // front() has an element here because _loadAnimFile() lets through exactly one sequence and
    // one node.
    duration = manager->getSequences().front()->getDuration();
    const RefPtr<Node> node = manager->getAnimatedNodes().front();
    _initPropKeyframes(*manager, node, manager->getTracks(node).begin()->second);

    auto position = propKeyframes.find("position");
    if (position == propKeyframes.end())
        return true; // the node stays where it is, and others may move it meanwhile
    // Tracks without keyframes were left out, so front() and back() exist.
    startPos = _valueToVec2(position->second.front()->getValue());
    endPos = _valueToVec2(position->second.back()->getValue());
    return true;
}

RefPtr<KIVAnimationManager> QuendoAnim::_loadAnimFile(const std::string& path)
{
    auto reader = makeRef<KIVReader>(NodeLoaderLibrary::newDefaultNodeLoaderLibrary());
    const Node* root = reader->readNodeGraphFromFile(KIVReader::deletePathExtension(path) + ".kivanim");
    KIVAnimationManager* manager = reader->getAnimationManager();
    const RefVector<Node> nodes = manager->getAnimatedNodes();
    // The order matters: && stops at the first failure, so nodes.front() is reached only when
    // there is a node.
    const bool usable = expect(root, "_loadAnimFile", 145) && expect(manager->getSequences().size() == 1, "_loadAnimFile", 149)
        && expect(nodes.size() == 1, "_loadAnimFile", 151)
        && expect(manager->getTracks(nodes.front()).size() == 1, "_loadAnimFile", 153);
    // The RefPtr is made before the reader goes out of scope, and keeps the manager alive for the
    // caller.
    return usable ? manager : nullptr;
}

void QuendoAnim::_initPropKeyframes(KIVAnimationManager& manager, Node* node, const KIVAnimationManager::Tracks& tracks)
{
    for (const auto& [name, track] : tracks) {
        if (name == "displayFrame" || track->getKeyframes().empty())
            continue;
        Keyframes& keyframes = propKeyframes[name] = track->getKeyframes();
        if (keyframes.front()->getTime() < sameTime) {
            const Value& own = manager.getBaseValue(node, name);
            keyframes.insert(keyframes.begin(), _createKivKeyframe(own.isNull() ? keyframes.front()->getValue() : own, 0));
        }
        // A track that stops early holds its last value: with a duration of 1 s and a last
        // keyframe at 0.8 s, another with the same value is added at 1 s.
        if (std::abs(keyframes.back()->getTime() - duration) > sameTime)
            keyframes.push_back(_createKivKeyframe(keyframes.back()->getValue(), duration));
    }
}

// --- Replaying --------------------------------------------------------------------------------------------------------

FiniteTimeAction* QuendoAnim::getAction(bool turnAlongPath) const
{
    const auto noFile = makeRef<KIVAnimationManager>();
    std::vector<FiniteTimeAction*> together;
    for (const auto& [name, keyframes] : propKeyframes) {
        std::vector<FiniteTimeAction*> steps;
        // A step spans two neighbouring keyframes and takes its easing from the one it leaves.
        for (size_t i = 0; i + 1 < keyframes.size(); ++i) {
            KIVKeyframe* from = keyframes[i];
            ActionInterval* step = name == "position" ? positionStep(keyframes, i, turnAlongPath)
                                                      : noFile->getAction(from, keyframes[i + 1], name, nullptr);
            if (step)
                steps.push_back(getEaseAction(step, from->getEasingType(), from->getEasingOpt()));
        }
        if (!steps.empty())
            together.push_back(Sequence::create(steps));
    }
    // With nothing to animate, a plain delay still takes up the animation's time.
    return together.empty() ? static_cast<FiniteTimeAction*>(DelayTime::create(duration)) : Spawn::create(together);
}

// To the start first; from there along the file's path, moved between the two points.
ActionInterval* QuendoAnim::positionStep(const Keyframes& keyframes, size_t index, bool turnAlongPath) const
{
    const float time = keyframes[index + 1]->getTime() - keyframes[index]->getTime();
    if (index == 0)
        return MoveTo::create(time, startPos);

    // Truncated as in init(), so that with startPos and endPos left unchanged the path falls on
    // the file's own.
    const Vec2 first = _valueToVec2(keyframes.front()->getValue()), last = _valueToVec2(keyframes.back()->getValue());
    auto moved = [&](const Vec2& point) { return _getControlPoint(first, last, point, startPos, endPos); };
    // A copy, since the points are moved below while the keyframe must keep the file's for the
    // next getAction().
    std::vector<Vec2> path = keyframes[index]->getEqualPoints();
    if (path.empty())
        return MoveTo::create(time, moved(_valueToVec2(keyframes[index + 1]->getValue())));
    for (Vec2& point : path)
        point = moved(point);
    return BezierEqualPointsAction::create(time, path, turnAlongPath);
}

}
