/*
 * Gives new particles their place on or in a shape and the direction in which they leave it. Start
 * draws a Ray for each one in the shape's own space, and EmitterStoreData converts it and merges
 * it into the particle, which must already hold its base position and its speed. The draw methods
 * share one generator, so adding, removing or reordering a draw changes all the particles that
 * follow for a given seed. CalculateProceduralBounds draws nothing and works from the extremes of
 * places and directions.
 */
#include "src/engine_ext/particles/modules/shape_module.h"

namespace RRP {

std::vector<Field> ShapeModule::fields()
{
    return {
        { &enabled, "enabled", "ShapeModuleEnabled" },
        { &type, "type", "ShapeModuleType", Sphere, AlsoNone },
        { &radius, "radius", "ShapeModuleRadius", 0.01f },
        { &radiusThickness, "radiusThickness", "ShapeModuleRadiusThickness" },
        { &angle, "angle", "ShapeModuleAngle", 0, 90 },
        { &length, "length", "ShapeModuleLength", 0 },
        { &arc, nullptr, "ShapeModuleArc" },
        { &burstSpread, nullptr, "ShapeModuleBurstSpread" },
        { &spreadSpaceThickness, nullptr, "ShapeModuleSpreadSpaceThickness" },
        { &boxX, "boxX", "ShapeModuleBoxX", 0 },
        { &boxY, "boxY", "ShapeModuleBoxY", 0 },
        { &boxZ, "boxZ", "ShapeModuleBoxZ", 0 },
        { &randomDirection, "randomDirection", "ShapeModuleRandomDirection" },
    };
}

void ShapeModule::Start(const ParticleRange& range, const Mat4& spawnMatrix)
{
    // Only the 3x3 part is taken, without the translation, because the result is added to a
    // position that is already set.
    const Matrix3x3f spawnRotation(spawnMatrix);
    // Drawn once for an emission, so all its slots shift together. With a thickness of 0.25 the
    // shift stays below 0.75, which keeps each particle inside its slot.
    const float spreadOffset = type == Circle && burstSpread ? (1 - spreadSpaceThickness) * random.nextFloat() : 0;
    for (size_t i = range.first; i < range.last; ++i) {
        Ray ray;
        switch (type) {
        case Sphere:
        case SphereShell:
        case Hemisphere:
        case HemisphereShell: ray = drawFromSphere(); break;
        case Cone:
        case ConeRim:
        case ConeVolume:
        case ConeVolumeRim: ray = drawFromCone(); break;
        case Box: ray = drawFromBox(); break;
        case Circle: ray = drawFromCircle(i - range.first, range.last - range.first, spreadOffset); break;
        default: return;
        }
        // Flat cones are left out because drawFromCone randomizes their direction itself, within
        // the cone's angle.
        if (randomDirection && !isFlatCone())
            ray.direction = drawDirection();
        EmitterStoreData(range, i, spawnRotation, ray);
    }
}

ShapeModule::Ray ShapeModule::drawFromSphere()
{
    float distance = radius;
    // The cube root spreads the particles evenly over the volume. With a thickness of 1, a draw of
    // 0.875 leaves 0.125 and gives half the radius, inside which lies an eighth of the sphere. The
    // shell types skip this draw and stay at the full radius.
    if (type == Sphere || type == Hemisphere)
        distance *= std::pow(lerp(1, std::pow(1 - radiusThickness, 3.f), random.nextFloat()), 0.33333334f);
    Vec3 position = drawDirection() * distance;
    if (type == Hemisphere || type == HemisphereShell)
        position.z = std::abs(position.z);
    // The place also serves as the direction, as these particles fly away from the centre.
    // EmitterStoreData brings it to unit length.
    return { position, position };
}

ShapeModule::Ray ShapeModule::drawFromCone()
{
    const bool onRim = type == ConeRim || type == ConeVolumeRim;
    // The floor of 0.001 keeps a particle off the exact centre, so its lean never vanishes
    // completely.
    const float outwards = onRim ? 1 : lerp(1, std::max(1 - radiusThickness, 0.001f), random.nextFloat());
    const Vec2 around = drawPlaneDirection(), base = around * (radius * outwards);
    // The lean grows with the distance from the axis. At 30 degrees a particle on the rim leans by
    // the full 30, and one halfway out by about 16.
    Vec2 slant = around * outwards;
    if (randomDirection && isFlatCone()) {
        slant = drawPlaneDirection();
        // The square root spreads the random leans evenly over the disc instead of crowding them
        // at its centre.
        slant *= std::sqrt(1 - random.nextFloat());
    }
    slant *= std::sin(coneAngle());
    Ray ray { { base.x, base.y, 0 }, { slant.x, slant.y, std::cos(coneAngle()) } };
    // In a volume the particle is moved along its own direction, so length is measured along the
    // slanted path and not along the axis.
    if (!isFlatCone())
        ray.position += directionOf(ray.direction) * (length * random.nextFloat());
    return ray;
}

ShapeModule::Ray ShapeModule::drawFromBox()
{
    const auto along = [this](float edge) { return lerp(edge * 0.5f, -edge * 0.5f, random.nextFloat()); };
    return { { along(boxX), along(boxY), along(boxZ) }, { 0, 0, 1 } };
}

ShapeModule::Ray ShapeModule::drawFromCircle(size_t index, size_t count, float spreadOffset)
{
    const float wholeArc = vestra::degreesToRadians(arc), share = random.nextFloat();
    const float slot = spreadOffset + spreadSpaceThickness * share + static_cast<float>(index);
    // With an arc of 360, 4 particles and a thickness of 0.5, index 1 with an offset of 0.25 and a
    // share of 0.5 has slot 1.5 and lands at 135 degrees.
    const float turn = burstSpread ? wholeArc / static_cast<float>(count) * slot : wholeArc * share;
    const float distance = radius * std::sqrt(lerp(std::sqrt(atLeastZero(1 - radiusThickness)), 1, random.nextFloat()));
    const Vec3 direction { std::cos(turn), std::sin(turn), 0 };
    return { direction * distance, direction };
}

Vec3 ShapeModule::drawDirection()
{
    // An even draw of z gives directions spread evenly over the sphere. The floor at 0 keeps
    // rounding from putting a negative number under the root.
    const float z = lerp(1, -1, random.nextFloat()), across = std::sqrt(atLeastZero(1 - z * z));
    const float turn = (1 - random.nextFloat()) * fullTurn;
    return { across * std::cos(turn), across * std::sin(turn), z };
}

Vec2 ShapeModule::drawPlaneDirection()
{
    const float turn = (1 - random.nextFloat()) * fullTurn;
    return Vec2 { std::cos(turn), std::sin(turn) }.normalized();
}

void ShapeModule::EmitterStoreData(const ParticleRange& range, size_t index, const Matrix3x3f& spawnRotation, Ray ray)
{
    ParticleSystemParticles& particles = range.particles;
    const Vec3 direction = directionOf(ray.direction), offset = spawnRotation * scaled(ray.position, range.state.emitterScale);
    particles.position[index] += offset;
    // Only the length of the old velocity survives, so the start speed must be set before, and its
    // direction is lost.
    particles.velocity[index] = spawnRotation * (direction * particles.velocity[index].length());
    if (!particles.usesAxisOfRotation)
        return;
    // Takes the first axis that is long enough. A particle leaving along z has a zero cross
    // product, so its offset is tried next, and the y axis at the end always passes.
    for (const Vec3 axis : { (-direction).cross({ 0, 0, 1 }), (-offset).cross({ 0, 0, 1 }), Vec3 { 0, 1, 0 } }) {
        if (axis.dot(axis) > 0.01) {
            particles.axisOfRotation[index] = directionOf(axis);
            return;
        }
    }
}

void ShapeModule::CalculateProceduralBounds(AABB& bounds, Vec3 emitterScale, Range distances) const
{
    const AABB shape = shapeBox(bounds), directions = directionBox();
    // When all directions are possible, flying backwards reaches as far as flying forwards, so the
    // sign is dropped.
    if (randomDirection && !isFlatCone())
        distances = { std::abs(distances.min), std::abs(distances.max) };
    const Vec3 min = scaled(shape.min, emitterScale), max = scaled(shape.max, emitterScale);
    const Vec3 low = directions.min * distances.min, high = directions.max * distances.min;
    bounds.min = lowest(lowest(min, min + directions.min * distances.max), isAllBelow(low, high) ? low : high);
    bounds.max = highest(highest(max, max + directions.max * distances.max), isAllBelow(high, low) ? low : high);
}

AABB ShapeModule::shapeBox(const AABB& otherwise) const
{
    // Matches drawFromCone: a radius of 1 and a length of 5 at 30 degrees give 1 + 5 * 0.5 = 3.5.
    const float mouth = radius + length * std::sin(coneAngle());
    switch (type) {
    case Sphere:
    case SphereShell: return { { -radius, -radius, -radius }, { radius, radius, radius } };
    case Hemisphere:
    case HemisphereShell: return { { -radius, -radius, 0 }, { radius, radius, radius } };
    case Cone:
    case ConeRim: return { { -radius, -radius, 0 }, { radius, radius, 0 } };
    case ConeVolume:
    case ConeVolumeRim: return { { -mouth, -mouth, 0 }, { mouth, mouth, length * std::cos(coneAngle()) } };
    case Box: return { Vec3 { boxX, boxY, boxZ } * -0.5f, Vec3 { boxX, boxY, boxZ } * 0.5f };
    default: return otherwise;
    }
}

AABB ShapeModule::directionBox() const
{
    const float slant = std::sin(coneAngle());
    const AABB everywhere { { -1, -1, -1 }, { 1, 1, 1 } };
    if (randomDirection && !isFlatCone())
        return everywhere;
    switch (type) {
    case Sphere:
    case SphereShell:
    case None: return everywhere;
    case Hemisphere:
    case HemisphereShell: return { { -1, -1, 0 }, { 1, 1, 1 } };
    case Cone:
    case ConeRim:
    case ConeVolume:
    // The z part is the cosine of at most the cone's angle, so 1 is an upper bound for it.
    case ConeVolumeRim: return { { -slant, -slant, 0 }, { slant, slant, 1 } };
    case Box: return { {}, { 0, 0, 1 } };
    default: return {};
    }
}

}
