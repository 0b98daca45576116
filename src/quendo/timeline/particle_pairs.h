// What scene files say of particle systems in pairs, mostly a value and its variance: stored and animated the same way.
#pragma once

#include "platform/engine/draw/particle_model.h"
#include "src/quendo/loaders/property_type.h"

namespace quendo {

// A row holds plain function pointers, so its lambdas can capture nothing and the table can be
// constexpr. Both halves travel in one Vec2: for a value with its variance, x is the value and y
// the variance.
struct ParticlePair {
    const char* name;
    int type;
    vestra::Vec2 (*read)(const vestra::ParticleModel& model);
    void (*write)(vestra::ParticleModel& model, vestra::Vec2 value);
};

// getPair and setPair are pasted as text into the lambdas, so they may use only model, and in
// setPair also value. An argument with a comma in it has to stand in parentheses, because braces
// don't keep the preprocessor from splitting it.
#define QUENDO_PAIR(name, type, getPair, setPair)                                                                                \
    {                                                                                                                            \
        name, PropertyType::type, [](const vestra::ParticleModel& model) -> vestra::Vec2 { return getPair; },                    \
            [](vestra::ParticleModel& model, vestra::Vec2 value) { setPair; }                                                    \
    }
// QUENDO_FIELDS(life) makes the row "life", which reads and writes model.life and model.lifeVar.
#define QUENDO_FIELDS(name)                                                                                                      \
    QUENDO_PAIR(                                                                                                                 \
        #name, FloatVar, (vestra::Vec2 { model.name, model.name##Var }), (model.name = value.x, model.name##Var = value.y))
#define QUENDO_ACCESSORS(name, Name)                                                                                             \
    QUENDO_PAIR(#name, FloatVar, (vestra::Vec2 { model.get##Name(), model.get##Name##Var() }),                                   \
        (model.set##Name(value.x), model.set##Name##Var(value.y)))

// Each row also becomes an animated property of the same name, bound to its index here. That
// lookup cuts a name after its first underscore, so names in this table must do without one.
inline constexpr ParticlePair particlePairs[] = {
    QUENDO_PAIR("posVar", Point, model.posVar, model.posVar = value),
    QUENDO_PAIR("gravity", Point, model.getGravity(), model.setGravity(value)),
    QUENDO_FIELDS(life),
    QUENDO_FIELDS(startSize),
    QUENDO_FIELDS(endSize),
    QUENDO_FIELDS(startSpin),
    QUENDO_FIELDS(endSpin),
    QUENDO_FIELDS(angle),
    QUENDO_ACCESSORS(speed, Speed),
    QUENDO_ACCESSORS(tangentialAccel, TangentialAccel),
    QUENDO_ACCESSORS(radialAccel, RadialAccel),
    QUENDO_ACCESSORS(startRadius, StartRadius),
    QUENDO_ACCESSORS(endRadius, EndRadius),
    QUENDO_ACCESSORS(rotatePerSecond, RotatePerSecond),
};

#undef QUENDO_PAIR
#undef QUENDO_FIELDS
#undef QUENDO_ACCESSORS

}
