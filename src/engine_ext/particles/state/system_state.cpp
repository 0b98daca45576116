/*
 * Holds the main settings and clock of a system, and relates its node's scale and space to those
 * of the particles. SetGlobalScale has to run before scaleDivisors, which reads the scale it
 * stores. Tick moves the cycle time on, and GetTransformationMatrices picks the matrices for
 * directions.
 */
#include "src/engine_ext/particles/state/system_state.h"

#include "platform/engine/scene/director.h"
#include "platform/engine/scene/node.h"
#include "src/engine_ext/particles/math/random.h"

namespace RRP {

std::vector<Field> ParticleSystemReadOnlyState::fields()
{
    // The entries point into this object, so the list must not outlive it or serve for a copy.
    return {
        { &lengthInSec, "lengthInSec", "LengthInSec", 0.1f, 100000 },
        { &startDelay, "startDelay", "StartDelay", 0 },
        { &speed, "speed", "Speed", 0 },
        { &randomSeed, "randomSeed", "RandomSeed" },
        { &looping, "looping", "Looping" },
        { &prewarm, "prewarm", "Prewarm" },
        { &scalingMode, nullptr, "ScalingMode" },
        { &playOnAwake, "playOnAwake", "PlayOnAwake" },
        { &moveWithTransform, "moveWithTransform", "UseLocalSpace" },
    };
}

// With a parent scale of 2, an own scale of 3 and a render scale of 0.5, Hierarchy gives 3,
// OwnScale 1.5 and NoScale 0.5. Unknown mode values behave like Hierarchy.
void ParticleSystemReadOnlyState::SetGlobalScale(const vestra::Node& node)
{
    Vec3 scale { node.getScaleX(), node.getScaleY(), node.getScaleZ() };
    if (scalingMode == NoScale) {
        scale = { 1, 1, 1 };
    } else if (scalingMode != OwnScale && node.getParent()) {
        Vec3 inherited;
        node.getParent()->nodeToWorld().decompose(&inherited, nullptr, nullptr);
        scale = scaled(inherited, scale);
    }
    globalScale = scale * GetRenderScale();
}

float ParticleSystemReadOnlyState::GetRenderScale() const
{
    return rendererScale * vestra::Director::getInstance()->getContentScaleFactor();
}

uint32_t ParticleSystemReadOnlyState::takeSeed() const { return randomSeed != 0 ? randomSeed : GetGlobalRandomSeed(); }

Vec3 ParticleSystemReadOnlyState::scaleDivisors() const
{
    const auto divisor = [](float scale) { return std::abs(scale) > 0.00001f ? scale : 1; };
    return { divisor(globalScale.x), divisor(globalScale.y), divisor(globalScale.z) };
}

void ParticleSystemState::Tick(const ParticleSystemReadOnlyState& settings, float dt)
{
    cycleTime += dt;
    if (!settings.looping) {
        cycleTime = std::min(cycleTime, settings.lengthInSec);
    } else if (cycleTime > settings.lengthInSec) {
        // With a length of 5, going from 4.9 by 0.3 leaves 0.2, so the excess is kept. A call
        // wraps at most once, so dt should not exceed a cycle.
        ++loopCount;
        cycleTime -= settings.lengthInSec;
    }
}

std::optional<SpaceConversion> GetTransformationMatrices(
    const ParticleSystemReadOnlyState& settings, const ParticleSystemState& state, bool valuesInWorld)
{
    const bool systemInWorld = !settings.moveWithTransform;
    if (systemInWorld == valuesInWorld)
        return std::nullopt;
    // The 3x3 part has no translation, which directions must not receive.
    const Matrix3x3f toWorld(state.nodeToWorld), toNode(state.worldToNode);
    return systemInWorld ? SpaceConversion { toWorld, toNode } : SpaceConversion { toNode, toWorld };
}

}
