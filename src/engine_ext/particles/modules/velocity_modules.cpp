/*
 * Moves particles by curves and slows them down. The velocity module writes to animatedVelocity,
 * while force, speed limit and drag change the lasting velocity, though limit and drag judge the
 * sum of the two. The Update methods advance by one step. The UpdateProcedural methods find the
 * effect of the whole age at once, from integrals over the normalized age that are scaled by the
 * lifetime. Curve values may be meant in another space than the particles', so they are converted
 * before they are added.
 */
#include "src/engine_ext/particles/modules/velocity_modules.h"

#include "src/engine_ext/particles/state/particle_block.h"

#include <numbers>

namespace RRP {

namespace {

using AxesMode = ParticleSystemCurveEvalMode;

// The values of a module's three curves for one block.
struct AxisValues {
    AxisValues(const ParticleBlock& block, const AxesModule& module, AxesMode mode, RandomOffset offset)
    {
        // The ages are only worked out if a curve reads them, and otherwise times is left unset.
        if (dependsOnTime(module.x, mode) || dependsOnTime(module.y, mode) || dependsOnTime(module.z, mode))
            times = block.ages();
        // The arrays x, y and z have two uses. They first hold the random numbers, and the calls
        // below replace these with the curves' values, so the draw has to come first.
        if (needsRandom(mode))
            block.drawTriples(offset, x, y, z);
        block.evaluate(module.x, mode, times, x);
        block.evaluate(module.y, mode, times, y);
        block.evaluate(module.z, mode, times, z);
    }
    Vec3 operator[](size_t i) const { return { x[i], y[i], z[i] }; }

    ParticleBlock::Values times, x, y, z;
};

bool areOptimized(const AxesModule& module) { return module.x.isOptimized && module.y.isOptimized && module.z.isOptimized; }

// All three curves are evaluated in one way, so an axis is only random when all of them are.
AxesMode commonModeOf(const AxesModule& module)
{
    const auto isConstant = [](const MinMaxCurve& curve) { return curve.minMaxState == MinMaxCurveState::Constant; };
    if (isConstant(module.x) && isConstant(module.y) && isConstant(module.z))
        return AxesMode::Constant;
    // One curve without a fast form puts all three on the keyed evaluation.
    if (!areOptimized(module))
        return AxesMode::Keyed;
    return module.x.isRandom() && module.y.isRandom() && module.z.isRandom() ? AxesMode::RandomFastForms : AxesMode::FastForm;
}

Matrix3x3f toParticleSpace(const ParticleRange& range, const AxesModule& module)
{
    // Without a conversion a default one stands in, so the callers can multiply in either case.
    // addAxes leaves the multiplication out instead.
    return GetTransformationMatrices(range.settings, range.state, module.inWorldSpace).value_or(SpaceConversion()).toParticles;
}

// The factor is 1 for a velocity and the time step for a force. The targets are indexed like the
// particles, not from the start of the range.
RRP_VECTORS void addAxes(const ParticleRange& range, const AxesModule& module, RandomOffset offset, float factor, Vec3* targets)
{
    const auto conversion = GetTransformationMatrices(range.settings, range.state, module.inWorldSpace);
    forEachBlock(range.particles, range.first, range.last, [&](const ParticleBlock block) {
        const AxisValues values(block, module, commonModeOf(module), offset);
        // The conversion is a template argument, so the test for it is made once for a block and
        // not for each particle. The global scale is applied first, in the space of the curves.
        const auto add = [&values, block, factor, scale = range.settings.globalScale, out = targets + block.first](auto convert) {
            for (size_t i = 0; i < block.count; ++i)
                out[i] += convert(scaled(values[i], scale)) * factor;
        };
        if (conversion)
            add([matrix = conversion->toParticles](Vec3 value) { return matrix * value; });
        else
            add([](Vec3 value) { return value; });
    });
}

// A braced list is evaluated from left to right, so x, y and z take the first, second and third
// number of the stream in that order.
Vec3 drawTriple(Xorshift128& random) { return { random.nextFloat(), random.nextFloat(), random.nextFloat() }; }

Vec3 evaluateAxes(const AxesModule& module, float t, Vec3 random)
{
    return { Evaluate(module.x, t, random.x), Evaluate(module.y, t, random.y), Evaluate(module.z, t, random.z) };
}

// Calls the function for each particle with its index, age and random values, and with the three curves' integrals there.
template <typename Function>
void forEachIntegral(const ParticleRange& range, const AxesModule& module, RandomOffset offset, Function function)
{
    // Prepared once for the call, since each particle reads the same three curves.
    const CurveIntegrals x(module.x), y(module.y), z(module.z);
    for (size_t i = range.first; i < range.last; ++i) {
        const float t = normalizedAge(range.particles.lifetime[i], range.particles.startLifetime[i]);
        Xorshift128 generator = randomOf(range.particles.randomSeed[i], offset);
        // The function gets the same random numbers as the integrals, so a velocity that it
        // evaluates belongs to the same curve as the distance.
        const Vec3 r = drawTriple(generator);
        function(i, t, r, Vec3 { x.once(t, r.x), y.once(t, r.y), z.once(t, r.z) },
            Vec3 { x.twice(t, r.x), y.twice(t, r.y), z.twice(t, r.z) });
    }
}

// The member pointer selects the single or the double integral. The factor must not be negative,
// or the two ends of the box would change places.
AABB reachOf(const AxesModule& module, Range (MinMaxCurve::*find)() const, float factor, const Mat4& worldToNode)
{
    const Range x = (module.x.*find)(), y = (module.y.*find)(), z = (module.z.*find)();
    AABB box { Vec3 { x.min, y.min, z.min } * factor, Vec3 { x.max, y.max, z.max } * factor };
    // Only curves in world space need this, as the others already give the box in the node's
    // space.
    if (module.inWorldSpace)
        TransformAABBSlow(box, worldToNode, box);
    return box;
}

// The animated part of a velocity stays, so the change goes into the lasting part. The axes are taken apart first, since
// only then are the roots and divisions of several particles worked out at once.
template <typename Change>
void changeTotalVelocities(ParticleSystemParticles& particles, const ParticleBlock block, Change change)
{
    ParticleBlock::Values x, y, z;
    const auto keep = [&](size_t i, Vec3 value) { x[i] = value.x, y[i] = value.y, z[i] = value.z; };
    Vec3* velocity = &particles.velocity[block.first];
    const Vec3* animated = &particles.animatedVelocity[block.first];
    for (size_t i = 0; i < block.count; ++i)
        keep(i, velocity[i] + animated[i]);
    for (size_t i = 0; i < block.count; ++i)
        keep(i, change(i, Vec3 { x[i], y[i], z[i] }));
    // Taking the animated part off again leaves the changed total intact. With a velocity of 3 and
    // an animated 1, a change that halves the total of 4 stores 1, and the sum is 2.
    for (size_t i = 0; i < block.count; ++i)
        velocity[i] = Vec3 { x[i], y[i], z[i] } - animated[i];
}

// Only slows down: a speed of 10 with a limit of 4 and a damping of 0.5 becomes 7, and a speed of
// 3 stays 3.
float damped(float speed, float limit, float damping) { return speed > limit ? lerp(speed, limit, damping) : speed; }

}

// --- Velocity ---------------------------------------------------------------------------------------------------------

std::vector<Field> VelocityModule::fields()
{
    return {
        { &enabled, "enabled", "VelocityModuleEnabled" },
        { &x, "x", "VelocityModuleXCurve" },
        { &y, "y", "VelocityModuleYCurve" },
        { &z, "z", "VelocityModuleZCurve" },
        { &inWorldSpace, "inWorldSpace", "VelocityModuleInWorldSpace" },
    };
}

void VelocityModule::Update(const ParticleRange& range) const
{
    // The values are added and not assigned, so they pile up over the steps unless the animated
    // velocity is reset in between.
    addAxes(range, *this, RandomOffset::Velocity, 1, range.particles.animatedVelocity.data());
}

void VelocityModule::UpdateProcedural(const ParticleRange& range) const
{
    const Matrix3x3f convert = toParticleSpace(range, *this);
    ParticleSystemParticles& particles = range.particles;
    forEachIntegral(range, *this, RandomOffset::Velocity, [&](size_t i, float t, Vec3 random, Vec3 once, Vec3) {
        // The integral over the normalized age times the lifetime is a distance. A constant 2 with
        // a lifetime of 4 at half its age gives 1 * 4 = 4, which is 2 for each of 2 seconds.
        particles.position[i] += convert * (once * particles.startLifetime[i]);
        particles.animatedVelocity[i] += convert * scaled(evaluateAxes(*this, t, random), range.settings.globalScale);
    });
}

AABB VelocityModule::CalculateProceduralBounds(const Mat4& worldToNode, float longestLifetime) const
{
    // The range of the integrals is for a lifetime of 1, so the longest lifetime gives the
    // farthest reach.
    return reachOf(*this, &MinMaxCurve::FindMinMaxIntegrated, longestLifetime, worldToNode);
}

// --- Force ------------------------------------------------------------------------------------------------------------

std::vector<Field> ForceModule::fields()
{
    return {
        { &enabled, "enabled", "ForceModuleEnabled" },
        { &x, "x", "ForceModuleXCurve" },
        { &y, "y", "ForceModuleYCurve" },
        { &z, "z", "ForceModuleZCurve" },
        { &inWorldSpace, "inWorldSpace", "ForceModuleInWorldSpace" },
        { &randomizePerFrame, "randomizePerFrame", "ForceModuleRandomizePerFrame" },
    };
}

void ForceModule::Update(const ParticleRange& range, float dt)
{
    ParticleSystemParticles& particles = range.particles;
    // Here the random numbers come from the particle's seed, so its force follows one curve for
    // its whole life.
    if (!randomizePerFrame)
        return addAxes(range, *this, RandomOffset::Force, dt, particles.velocity.data());
    const Matrix3x3f convert = toParticleSpace(range, *this);
    for (size_t i = range.first; i < range.last; ++i) {
        // The numbers come from the module's own generator, so a particle gets new ones at each
        // step. They depend on how many particles were handled before it, and drawing them is why
        // this method is not const.
        const Vec3 force
            = evaluateAxes(*this, normalizedAge(particles.lifetime[i], particles.startLifetime[i]), drawTriple(random));
        particles.velocity[i] += convert * scaled(force, range.settings.globalScale) * dt;
    }
}

void ForceModule::UpdateProcedural(const ParticleRange& range) const
{
    const Matrix3x3f convert = toParticleSpace(range, *this);
    ParticleSystemParticles& particles = range.particles;
    forEachIntegral(range, *this, RandomOffset::Force, [&](size_t i, float, Vec3, Vec3 once, Vec3 twice) {
        const float lifetime = particles.startLifetime[i];
        // Integrating twice over the normalized age calls for the lifetime squared. A constant 2
        // with a lifetime of 4 at half its age gives 0.25 * 16 = 4, the same as half of 2 times 2
        // seconds squared.
        particles.position[i] += convert * (twice * (lifetime * lifetime));
        particles.velocity[i] += convert * (once * lifetime);
    });
}

AABB ForceModule::CalculateProceduralBounds(const Mat4& worldToNode, float longestLifetime) const
{
    // The lifetime is squared for the same reason as in UpdateProcedural.
    return reachOf(*this, &MinMaxCurve::FindMinMaxDoubleIntegrated, longestLifetime * longestLifetime, worldToNode);
}

// --- Velocity limit ---------------------------------------------------------------------------------------------------

std::vector<Field> ClampVelocityModule::fields()
{
    return {
        { &enabled, "enabled", "ClampVelocityModuleEnabled" },
        { &x, "x", "ClampVelocityModuleXCurve", 0 },
        { &y, "y", "ClampVelocityModuleYCurve", 0 },
        { &z, "z", "ClampVelocityModuleZCurve", 0 },
        { &magnitude, "magnitude", "ClampVelocityModuleMagnitude", 0 },
        { &separateAxis, "separateAxis", "ClampVelocityModuleSeparateAxis" },
        { &inWorldSpace, "inWorldSpace", "ClampVelocityModuleInWorldSpace" },
        { &multiplyDragByParticleSize, "multiplyDragByParticleSize", "ClampVelocityModuleMultiplyDragByParticleSize" },
        { &multiplyDragByParticleVelocity, "multiplyDragByParticleVelocity",
            "ClampVelocityModuleMultiplyDragByParticleVelocity" },
        { &dampen, "dampen", "ClampVelocityModuleDampen", 0, 1 },
        { &drag, "drag", "ClampVelocityModuleDrag", 0, 100000 },
    };
}

void ClampVelocityModule::Update(const ParticleRange& range, float dt) const
{
    if (dampen > 0) {
        // Makes the result independent of the step length. A dampen of 0.5 removes half of the
        // excess in a step of 1/30 and three quarters in one of 1/15, just as two short steps
        // would.
        const float damping = 1 - std::pow(atLeastZero(1 - dampen), dt * 30);
        separateAxis ? limitAxes(range, damping) : limitMagnitude(range, damping);
    }
    // Drag comes after the limit and so works on the speed that the limit has left.
    if (drag.scalar != 0)
        applyDrag(range, dt);
}

RRP_VECTORS void ClampVelocityModule::limitMagnitude(const ParticleRange& range, float damping) const
{
    const Vec3 scale = range.settings.globalScale, divisors = range.settings.scaleDivisors();
    forEachBlock(range.particles, range.first, range.last, [&](const ParticleBlock block) {
        const ParticleBlock::Values limits = block.sample(magnitude, byAge, RandomOffset::SpeedLimit);
        changeTotalVelocities(range.particles, block, [=, &limits](size_t i, Vec3 total) {
            // The global scale is taken out before the comparison and put back at the end, so the
            // limit applies to unscaled speeds.
            total = divided(total, divisors);
            const float speed = total.length();
            // Dividing by infinity gives a zero direction for a particle that hardly moves, where
            // dividing by its speed could give values that are not numbers.
            const Vec3 direction = divided(total, speed > shortestDirection ? speed : infinity);
            return scaled(direction * damped(speed, limits[i], damping), scale);
        });
    });
}

void ClampVelocityModule::limitAxes(const ParticleRange& range, float damping) const
{
    const AxesMode mode = evalModeOf(x) == AxesMode::Constant || areOptimized(*this) ? evalModeOf(x) : AxesMode::Keyed;
    const auto conversion = GetTransformationMatrices(range.settings, range.state, inWorldSpace).value_or(SpaceConversion());
    // The limit works on the size of each part and then restores its sign. With full damping and a
    // limit of 4, -10 becomes -4.
    const auto limit = [=](float part, float most) { return damped(std::abs(part), most, damping) * (part < 0 ? -1.f : 1.f); };
    forEachBlock(range.particles, range.first, range.last, [&](const ParticleBlock block) {
        const AxisValues limits(block, *this, mode, RandomOffset::SpeedLimit);
        changeTotalVelocities(range.particles, block, [&](size_t i, Vec3 total) {
            // The velocity is taken into the space of the curves, limited there axis by axis, and
            // converted back. The global scale goes into the limits here, not out of the velocity
            // as in limitMagnitude.
            const Vec3 own = conversion.toValues * total, most = scaled(limits[i], range.settings.globalScale);
            return conversion.toParticles * Vec3 { limit(own.x, most.x), limit(own.y, most.y), limit(own.z, most.z) };
        });
    });
}

void ClampVelocityModule::applyDrag(const ParticleRange& range, float dt) const
{
    const bool bySpeed = multiplyDragByParticleVelocity;
    forEachBlock(range.particles, range.first, range.last, [=, this, &range](const ParticleBlock block) {
        ParticleBlock::Values drags = block.sample(drag, byAge, RandomOffset::Drag);
        // The flag is part of the loop condition, so without it the loop ends at once and the
        // drags stay as sampled.
        for (size_t i = 0; multiplyDragByParticleSize && i < block.count; ++i) {
            // The size counts as a diameter, and the drag grows with the area of the circle: a
            // size of 2 multiplies it by about 3.14, a size of 4 by about 12.57.
            const double radius = block.particles.size[block.first + i] * 0.5f;
            drags[i] = static_cast<float>(drags[i] * (radius * std::numbers::pi * radius));
        }
        changeTotalVelocities(range.particles, block, [=, &drags](size_t i, Vec3 total) {
            // With a time step of 0.1 and a drag of 0.05, a speed of 10 loses 0.1 * (0.05 * 100) =
            // 0.5 if the speed counts, and 0.005 if not.
            const float speed = total.length(), loss = dt * (drags[i] * (bySpeed ? speed * speed : 1));
            // The floor at 0 lets drag stop a particle but never turn it back. A particle at rest
            // is divided by infinity, which keeps it at zero.
            return divided(total, speed != 0 ? speed : infinity) * atLeastZero(speed - loss);
        });
    });
}

std::vector<Field> ExternalForcesModule::fields()
{
    return {
        { &enabled, "enabled", "ExternalForcesModuleEnabled" },
        { &multiplier, "multiplier", "ExternalForcesModuleMultiplier" },
    };
}

}
