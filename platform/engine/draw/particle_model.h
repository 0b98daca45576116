// Particles without a node: how they are born, move, fade and die, and the quads that show them.
#pragma once

#include "platform/engine/object/matrix.h"
#include "platform/engine/object/value.h"
#include "platform/engine/render/vertex.h"

#include <array>
#include <vector>

namespace vestra {

class ParticleModel {
public:
    enum EmitterMode { GRAVITY = 0, RADIUS = 1 };
    enum PositionType { FREE = 0, RELATIVE = 1, GROUPED = 2 }; // stays in the world, in the parent, with the node
    static constexpr float forever = -1; // a duration
    static constexpr float sameAsStart = -1; // an end size or radius

    // --- Settings, plain values; each with the variance added or taken away at random ---------------------------------
    int emitterMode = GRAVITY, positionType = FREE;
    float duration = 0, emissionRate = 0; // seconds; particles a second
    Vec2 sourcePosition, posVar;
    float life = 0, lifeVar = 0;
    float angle = 0, angleVar = 0; // degrees, as the spins
    float startSize = 0, startSizeVar = 0, endSize = 0, endSizeVar = 0;
    float startSpin = 0, startSpinVar = 0, endSpin = 0, endSpinVar = 0;
    Color4F startColor, startColorVar, endColor, endColorVar;
    int yCoordFlipped = 1; // or -1

    // --- Settings of the two emitter modes, whichever is on -------------------------------------------------------------
#define VESTRA_PARTICLE_SETTING(type, name, field)                                                                               \
    type get##name() const { return field; }                                                                                     \
    void set##name(type value) { field = value; }

    VESTRA_PARTICLE_SETTING(Vec2, Gravity, gravity.gravity)
    VESTRA_PARTICLE_SETTING(float, Speed, gravity.speed)
    VESTRA_PARTICLE_SETTING(float, SpeedVar, gravity.speedVar)
    VESTRA_PARTICLE_SETTING(float, RadialAccel, gravity.radialAccel)
    VESTRA_PARTICLE_SETTING(float, RadialAccelVar, gravity.radialAccelVar)
    VESTRA_PARTICLE_SETTING(float, TangentialAccel, gravity.tangentialAccel)
    VESTRA_PARTICLE_SETTING(float, TangentialAccelVar, gravity.tangentialAccelVar)
    VESTRA_PARTICLE_SETTING(bool, RotationIsDir, gravity.rotationIsDir)
    VESTRA_PARTICLE_SETTING(float, StartRadius, radius.start)
    VESTRA_PARTICLE_SETTING(float, StartRadiusVar, radius.startVar)
    VESTRA_PARTICLE_SETTING(float, EndRadius, radius.end)
    VESTRA_PARTICLE_SETTING(float, EndRadiusVar, radius.endVar)
    VESTRA_PARTICLE_SETTING(float, RotatePerSecond, radius.rotatePerSecond)
    VESTRA_PARTICLE_SETTING(float, RotatePerSecondVar, radius.rotatePerSecondVar)
#undef VESTRA_PARTICLE_SETTING

    bool readSettings(const ValueMap& plist); // false for an unknown emitter type

    // --- Life -------------------------------------------------------------------------------------------------------------
    void restart(); // All living particles die in the next step.
    void stopEmission();
    void setEmitFirstFrameEnabled(bool on) // the next step emits a burst
    {
        if (on)
            emitCounter = emissionRate; // particles a second, taken as seconds
    }
    bool isEmitting() const { return active; }
    int getParticleCount() const { return living; }
    void allocate(int particles); // only grows
    int getAllocated() const { return static_cast<int>(quads.size()); }

    // One frame. New particles start from `origin`; no more than `most` live at once.
    void step(float dt, int most, Vec2 origin, bool emissionPaused);

    // --- Picture ----------------------------------------------------------------------------------------------------------
    struct Look {
        std::array<Tex2F, 4> texCoords; // as in a Quad: top left, bottom left, top right, bottom right
        double left = 0, right = 0, bottom = 0, top = 0; // corners from the middle, in halves of a particle's size
    };
    struct Tint {
        Color3B color;
        int opacity;
        bool opacityModifiesRGB;
    };
    // `nodePosition` for relative particles; `origin` and `worldToNode` for free ones.
    void updateQuads(const Look& look, const Tint& tint, Vec2 nodePosition, Vec2 origin, const Mat4& worldToNode);
    const std::vector<Quad>& getQuads() const { return quads; }

protected:
    float elapsed = 0, emitCounter = 0;
    bool active = true;
    int living = 0;

private:
    // One array a quantity: each rule runs over all particles before the next one does.
    enum Quantity {
        X,
        Y,
        StartX,
        StartY,
        Red,
        Green,
        Blue,
        Alpha,
        RedChange,
        GreenChange,
        BlueChange,
        AlphaChange,
        Width,
        WidthChange,
        Rotation,
        RotationChange,
        Life,
        // By the emitter mode
        DirectionX,
        DirectionY,
        Radial,
        Tangential,
        Angle = DirectionX,
        AngleChange,
        Radius,
        RadiusChange,
        quantities
    };

    void emit(int newParticles, Vec2 origin);
    void removeDead();
    void move(float dt);

    std::array<std::vector<float>, quantities> particles;
    std::vector<Quad> quads;

    struct {
        Vec2 gravity;
        float speed = 0, speedVar = 0, radialAccel = 0, radialAccelVar = 0, tangentialAccel = 0, tangentialAccelVar = 0;
        bool rotationIsDir = false;
    } gravity;
    struct {
        float start = 0, startVar = 0, end = 0, endVar = 0, rotatePerSecond = 0, rotatePerSecondVar = 0;
    } radius;
};

const Value& entryOf(const ValueMap& description, const char* key); // null when it has none

}
