// Where new particles start and in which direction they leave. Cones and boxes point along z.
#pragma once

#include "src/engine_ext/particles/modules/particle_system_module.h"

namespace RRP {

class ShapeModule : public ParticleSystemModule {
public:
    enum Type {
        Sphere,
        SphereShell,
        Hemisphere,
        HemisphereShell,
        Cone,
        Box,
        None,
        ConeRim,
        ConeVolume,
        ConeVolumeRim,
        Circle,
        AlsoNone,
    };

    ShapeModule() { enabled = true; }
    std::vector<Field> fields() override;

    void ResetSeed(const ParticleSystemReadOnlyState& settings) { random = Xorshift128(settings.takeSeed()); }
    void Start(const ParticleRange& range, const Mat4& spawnMatrix);

    // Widens the box to what particles reach that fly these distances.
    void CalculateProceduralBounds(AABB& bounds, Vec3 emitterScale, Range distances) const;

    int32_t type = Cone;
    float radius = 1;
    float radiusThickness = 1; // the share of the radius that emits, from the surface inwards
    float angle = 25; // between a cone's axis and its side, in degrees
    float length = 5; // of a cone's volume
    float arc = 360; // of a circle, in degrees
    bool burstSpread = false; // A circle gives each particle of an emission its own slot of the arc.
    float spreadSpaceThickness = 1; // the share of that slot in which the particle's place is random
    float boxX = 1, boxY = 1, boxZ = 1;
    bool randomDirection = false;

private:
    struct Ray {
        Vec3 position, direction;
    };

    Ray drawFromSphere();
    Ray drawFromCone();
    Ray drawFromBox();
    Ray drawFromCircle(size_t index, size_t count, float spreadOffset);
    Vec3 drawDirection();
    Vec2 drawPlaneDirection();
    void EmitterStoreData(const ParticleRange& range, size_t index, const Matrix3x3f& spawnRotation, Ray ray);

    float coneAngle() const { return (angle / 360 + angle / 360) * 3.1415927f; }
    bool isFlatCone() const { return type == Cone || type == ConeRim; }
    AABB shapeBox(const AABB& otherwise) const;
    AABB directionBox() const;

    Xorshift128 random;
};

}
