/*
 * Simulates particles and builds their quads. Each quantity has an array of its own, and only the
 * first `living` entries of each count, so one index means the same particle everywhere. step()
 * runs a frame in a fixed order: births, ageing, removal, movement. updateQuads() then turns the
 * survivors into vertices without changing them. Space comes from allocate(), which must be called
 * first, since step() never creates more particles than there is room for.
 */
#include "platform/engine/draw/particle_model.h"

#include <algorithm>
#include <bit>
#include <cstdlib>

namespace vestra {

namespace {

// Numbers from -1 to 1, the upper end excluded.
class Dice {
public:
    float roll()
    {
        seed = seed * 134775813u + 1;
        // The fixed bits make a float from 2 up to 4, and 15 bits of the seed fill the top of its
        // fraction. Bits of 0 give 2 - 3 = -1, 0x4000 gives 3 - 3 = 0, and 0x7fff gives about
        // 0.99994.
        return std::bit_cast<float>(0x40000000u | (seed & 0x7fffu) << 8) - 3;
    }

private:
    uint32_t seed = static_cast<uint32_t>(std::rand());
};

}

// --- Settings ---------------------------------------------------------------------------------------------------------

bool ParticleModel::readSettings(const ValueMap& plist)
{
    auto number = [&plist](const char* key) { return entryOf(plist, key).asFloat(); };
    auto color = [&number](const std::string& key) {
        return Color4F { number((key + "Red").c_str()), number((key + "Green").c_str()), number((key + "Blue").c_str()),
            number((key + "Alpha").c_str()) };
    };
    angle = number("angle");
    angleVar = number("angleVariance");
    duration = number("duration");
    startColor = color("startColor");
    startColorVar = color("startColorVariance");
    endColor = color("finishColor");
    endColorVar = color("finishColorVariance");
    startSize = number("startParticleSize");
    startSizeVar = number("startParticleSizeVariance");
    endSize = number("finishParticleSize");
    endSizeVar = number("finishParticleSizeVariance");
    posVar = { number("sourcePositionVariancex"), number("sourcePositionVariancey") };
    startSpin = number("rotationStart");
    startSpinVar = number("rotationStartVariance");
    endSpin = number("rotationEnd");
    endSpinVar = number("rotationEndVariance");
    life = number("particleLifespan");
    lifeVar = number("particleLifespanVariance");
    // A factor used in move(), so a missing entry has to become 1; 0 would stop the movement it
    // multiplies.
    yCoordFlipped = entryOf(plist, "yCoordFlipped").isNull() ? 1 : entryOf(plist, "yCoordFlipped").asInt();

    emitterMode = entryOf(plist, "emitterType").asInt();
    if (emitterMode == GRAVITY) {
        // The values are matched by position, so their order must follow the fields of the struct.
        // The same goes for `radius` below.
        gravity = { { number("gravityx"), number("gravityy") }, number("speed"), number("speedVariance"),
            number("radialAcceleration"), number("radialAccelVariance"), number("tangentialAcceleration"),
            number("tangentialAccelVariance"), entryOf(plist, "rotationIsDir").asBool() };
        return true;
    }
    if (emitterMode == RADIUS) {
        radius = { number("maxRadius"), number("maxRadiusVariance"), number("minRadius"), number("minRadiusVariance"),
            number("rotatePerSecond"), number("rotatePerSecondVariance") };
        return true;
    }
    // By now the common settings and the mode have already been overwritten, so after a failure
    // the model is not what it was before.
    return false;
}

// --- Life -------------------------------------------------------------------------------------------------------------

void ParticleModel::restart()
{
    active = true;
    elapsed = 0;
    // The old particles are not removed here: a life of 0 makes the next step() drop them.
    std::fill_n(particles[Life].begin(), living, 0.f);
}

void ParticleModel::stopEmission()
{
    active = false;
    elapsed = duration;
    // Drops the time saved up towards the next birth, so it cannot count after a restart.
    emitCounter = 0;
}

void ParticleModel::allocate(int most)
{
    // The arrays only grow, and existing particles keep their values. A lower limit on the number
    // is passed to step() instead.
    if (most <= getAllocated())
        return;
    for (auto& quantity : particles)
        quantity.resize(most);
    quads.resize(most);
}

void ParticleModel::step(float dt, int most, Vec2 origin, bool emissionPaused)
{
    most = std::min(most, getAllocated());
    if (active && emissionRate != 0) {
        const float interval = 1 / emissionRate;
        // Time is saved up only while there is room. A full system would otherwise release a burst
        // as soon as places became free.
        if (living < most)
            emitCounter = std::max(0.f, emitCounter + dt); // in this order NaN ends here
        // At 50 particles a second the interval is 0.02. A counter of 0.05 makes 2.5 due, so 2 are
        // born and 0.01 stays in the counter for the next step. Too few free places lower the
        // number.
        const float due = std::min(static_cast<float>(most - living), emitCounter / interval);
        const int born = due >= 1 ? static_cast<int>(due) : 0;
        if (!emissionPaused)
            emit(born, origin);
        // Also subtracted while emission is paused, so the births of a pause are skipped and not
        // made up for later.
        emitCounter -= interval * static_cast<float>(born);
        elapsed = std::max(0.f, elapsed + dt);
        if (duration != forever && elapsed > duration)
            stopEmission();
    }
    // New particles are included, so they age and move in the very step in which they are born.
    for (int i = 0; i < living; ++i)
        particles[Life][i] -= dt;
    // Must come before move(): dead particles may hold rates that were divided by a life of 0.
    removeDead();
    move(dt);
}

void ParticleModel::emit(int newParticles, Vec2 origin)
{
    if (newParticles == 0)
        return;
    Dice dice;
    // The newcomers take the indices from the old count up to the new one. There is no check
    // against the array sizes here; step() has already limited the number.
    const int first = living;
    living += newParticles;
    // Fills one quantity for all newcomers before the next is begun. Later formulas may therefore
    // read only quantities that are already filled, such as the lives.
    auto each = [this, first](Quantity quantity, auto valueAt) {
        float* values = particles[quantity].data();
        for (int i = first; i < living; ++i)
            values[i] = valueAt(i);
    };
    auto random = [&dice](float value, float variance) { return value + variance * dice.roll(); };
    const std::vector<float>& lives = particles[Life];

    // Comes first because the rates of change below are divided by it.
    each(Life, [&](int) { return std::max(0.f, random(life, lifeVar)); });
    each(X, [&](int) { return random(sourcePosition.x, posVar.x); });
    each(Y, [&](int) { return random(sourcePosition.y, posVar.y); });

    const struct {
        Quantity value, change;
        float start, startVar, end, endVar;
    } channels[] = {
        { Red, RedChange, startColor.r, startColorVar.r, endColor.r, endColorVar.r },
        { Green, GreenChange, startColor.g, startColorVar.g, endColor.g, endColorVar.g },
        { Blue, BlueChange, startColor.b, startColorVar.b, endColor.b, endColorVar.b },
        { Alpha, AlphaChange, startColor.a, startColorVar.a, endColor.a, endColorVar.a },
    };
    for (const auto& channel : channels)
        each(channel.value, [&](int) { return std::clamp(random(channel.start, channel.startVar), 0.f, 1.f); });
    // The change arrays hold the final colour for a moment; the next loop turns it into a rate.
    // From 1 to 0.2 within 2 seconds gives (0.2 - 1) / 2 = -0.4 a second.
    for (const auto& channel : channels)
        each(channel.change, [&](int) { return std::clamp(random(channel.end, channel.endVar), 0.f, 1.f); });
    for (const auto& channel : channels)
        each(channel.change, [&](int i) { return (particles[channel.change][i] - particles[channel.value][i]) / lives[i]; });

    each(Width, [&](int) { return std::max(0.f, random(startSize, startSizeVar)); });
    each(WidthChange, [&](int i) {
        // The marker value means that the size stays constant, so the rate is 0 and no random
        // number is used.
        return endSize == sameAsStart ? 0 : (std::max(0.f, random(endSize, endSizeVar)) - particles[Width][i]) / lives[i];
    });
    each(Rotation, [&](int) { return random(startSpin, startSpinVar); });
    each(RotationChange, [&](int i) { return (random(endSpin, endSpinVar) - particles[Rotation][i]) / lives[i]; });
    // Where the emitter stood at birth. updateQuads() needs it to undo the emitter's later
    // movement.
    each(StartX, [&](int) { return origin.x; });
    each(StartY, [&](int) { return origin.y; });

    if (emitterMode == GRAVITY) {
        each(Radial, [&](int) { return random(gravity.radialAccel, gravity.radialAccelVar); });
        each(Tangential, [&](int) { return random(gravity.tangentialAccel, gravity.tangentialAccelVar); });
        for (int i = first; i < living; ++i) {
            const float direction = degreesToRadians(random(angle, angleVar)), speed = random(gravity.speed, gravity.speedVar);
            particles[DirectionX][i] = std::cos(direction) * speed;
            particles[DirectionY][i] = std::sin(direction) * speed;
            // Negative because updateQuads() negates the rotation once more: a particle flying at
            // 90 degrees gets -90 here and is drawn turned by +90.
            if (gravity.rotationIsDir)
                particles[Rotation][i] = -radiansToDegrees(std::atan2(particles[DirectionY][i], particles[DirectionX][i]));
        }
    } else {
        // In this mode the place follows from angle and radius, so move() overwrites the random X
        // and Y set above within the same step.
        each(Radius, [&](int) { return random(radius.start, radius.startVar); });
        each(RadiusChange, [&](int i) {
            return radius.end == sameAsStart ? 0 : (random(radius.end, radius.endVar) - particles[Radius][i]) / lives[i];
        });
        each(Angle, [&](int) { return degreesToRadians(random(angle, angleVar)); });
        each(AngleChange, [&](int) { return degreesToRadians(random(radius.rotatePerSecond, radius.rotatePerSecondVar)); });
    }
}

// The last living one takes the place of a dead one.
void ParticleModel::removeDead()
{
    const std::vector<float>& lives = particles[Life];
    for (int i = 0; i < living; ++i) {
        if (lives[i] > 0)
            continue;
        // Skips dead ones at the end, so that none is copied into the gap. Lives of 2, 0, 3, 0
        // become 2, 3: the last is skipped and the third moves to the second place. The order of
        // the particles is not kept.
        while (living - 1 > i && lives[living - 1] <= 0)
            --living;
        --living;
        for (auto& quantity : particles)
            quantity[i] = quantity[living];
    }
}

void ParticleModel::move(float dt)
{
    auto& p = particles;
    const auto flip = static_cast<float>(yCoordFlipped);
    if (emitterMode == GRAVITY) {
        for (int i = 0; i < living; ++i) {
            Vec2 outwards { p[X][i], p[Y][i] };
            const float length = outwards.length();
            // At the centre there is no outward direction, and dividing by a length near 0 would
            // overflow. Both accelerations are then 0 and only gravity acts.
            outwards = length < 2e-37f ? Vec2() : outwards * (1 / length);
            const float radial = p[Radial][i], tangential = p[Tangential][i];
            // The tangential part acts along the outward direction turned by 90 degrees. At (10,
            // 0) a radial value of 5 and a tangential one of 3 accelerate by (5, 3), plus gravity.
            // The position then uses the speed already updated.
            p[DirectionX][i] += (outwards.x * radial - outwards.y * tangential + gravity.gravity.x) * dt;
            p[DirectionY][i] += (outwards.y * radial + outwards.x * tangential + gravity.gravity.y) * dt;
            p[X][i] += p[DirectionX][i] * dt * flip;
            p[Y][i] += p[DirectionY][i] * dt * flip;
        }
    } else {
        for (int i = 0; i < living; ++i) {
            p[Angle][i] += p[AngleChange][i] * dt;
            p[Radius][i] += p[RadiusChange][i] * dt;
            // The place is calculated afresh from angle and radius, not added up. Angle 0 with
            // radius 10 lies at (-10, 0).
            p[X][i] = -std::cos(p[Angle][i]) * p[Radius][i];
            p[Y][i] = -std::sin(p[Angle][i]) * p[Radius][i] * flip;
        }
    }
    const std::pair<Quantity, Quantity> changes[] = { { Red, RedChange }, { Green, GreenChange }, { Blue, BlueChange },
        { Alpha, AlphaChange }, { Width, WidthChange }, { Rotation, RotationChange } };
    for (auto [value, change] : changes) {
        for (int i = 0; i < living; ++i)
            p[value][i] += p[change][i] * dt;
    }
    // Widths are kept from going negative, which would mirror the quad. Colours may leave their
    // range here and are clamped in updateQuads().
    for (int i = 0; i < living; ++i)
        p[Width][i] = std::max(p[Width][i], 0.f);
}

// --- Picture ----------------------------------------------------------------------------------------------------------

void ParticleModel::updateQuads(const Look& look, const Tint& tint, Vec2 nodePosition, Vec2 origin, const Mat4& worldToNode)
{
    const auto& p = particles;
    const Vec2 originInNode = worldToNode.transformPoint(origin);
    auto channel = [](float value) { return static_cast<uint8_t>(std::clamp(value, 0.f, 255.f)); };
    const auto opacity = static_cast<float>(tint.opacity);

    for (int i = 0; i < living; ++i) {
        Vec2 centre { p[X][i], p[Y][i] };
        const Vec2 start { p[StartX][i], p[StartY][i] };
        // Free particles stay where they were in the world. If an unscaled, unturned emitter moves
        // from 100 to 130, a particle at 5 is shifted by -30 to -25, which is still 105 in the
        // world. Relative ones make up only for the node's own movement; others move along with
        // the node.
        if (positionType == FREE)
            centre -= originInNode - worldToNode.transformPoint(start);
        else if (positionType == RELATIVE)
            centre -= nodePosition - start;

        const float half = p[Width][i] / 2, turn = -degreesToRadians(p[Rotation][i]);
        // The edges are measured from the centre in halves of the width: with both factors at 1
        // the quad is exactly as wide as the particle. The factors need not be equal, and turning
        // is still about the centre.
        const float x1 = static_cast<float>(-look.left * half), x2 = static_cast<float>(look.right * half);
        const float y1 = static_cast<float>(-look.bottom * half), y2 = static_cast<float>(look.top * half);
        const float cosine = std::cos(turn), sine = std::sin(turn);

        // When opacity is to darken the colours as well, they are multiplied by the particle's
        // alpha. A red of 0.5 at full node colour and opacity becomes 127, or 63 with an alpha of
        // 0.5.
        const float alpha = p[Alpha][i], share = tint.opacityModifiesRGB ? alpha : 1;
        auto shown = [&](Quantity quantity, uint8_t node) {
            return channel(p[quantity][i] * share * static_cast<float>(node) * opacity / 255);
        };
        const Color4B color { shown(Red, tint.color.r), shown(Green, tint.color.g), shown(Blue, tint.color.b),
            channel(alpha * opacity) };

        // Quads from `living` on keep their old contents, so only the first `living` of them may
        // be drawn.
        Quad& quad = quads[i];
        auto place = [&](Vertex& vertex, float x, float y, const Tex2F& texCoord) {
            vertex.x = centre.x + x * cosine - y * sine;
            vertex.y = centre.y + x * sine + y * cosine;
            vertex.color = color;
            vertex.texCoord = texCoord;
        };
        // The texture corners are expected in the order top left, bottom left, top right, bottom
        // right.
        place(quad.tl, x1, y2, look.texCoords[0]);
        place(quad.bl, x1, y1, look.texCoords[1]);
        place(quad.tr, x2, y2, look.texCoords[2]);
        place(quad.br, x2, y1, look.texCoords[3]);
    }
}

const Value& entryOf(const ValueMap& description, const char* key)
{
    // Only looks the key up and never inserts it. The result is a reference, so a found entry is
    // valid only as long as it stays in the map.
    const auto found = description.find(key);
    return found == description.end() ? Value::Null : found->second;
}

}
