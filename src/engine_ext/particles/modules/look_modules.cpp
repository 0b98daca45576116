/*
 * Works out how particles look for one draw: their tint, their size and their place in the texture
 * sheet. The colour and size Update methods go through the particles block by block and multiply
 * factors into the caller's array, while the UpdateSingle methods evaluate the same curve or
 * gradient for one particle. Random choices come from the particle's own seed plus an offset for
 * each purpose, so they stay the same from draw to draw and nothing has to be stored. The arrays
 * are indexed like the particles themselves, so they must reach up to the end of the range even
 * when it does not start at 0.
 */
#include "src/engine_ext/particles/modules/look_modules.h"

#include "platform/engine/texture/sprite_frame_cache.h"
#include "src/engine_ext/particles/state/particle_block.h"

namespace RRP {

namespace {

// `timesOf` gives, for a block, where on the gradient each of its particles is.
template <typename Times>
void tintColors(const ParticleRange& range, const MinMaxGradient& gradient, RandomOffset offset, Times timesOf, Color4B* colors)
{
    // The evaluator is a template argument, so the kind of gradient is chosen once for the call
    // and not again for each particle.
    const auto tintBy = [&](auto colorAt) {
        forEachBlock(range.particles, range.first, range.last, [&](const ParticleBlock block) {
            const ParticleBlock::Values times = timesOf(block);
            const uint32_t* seeds = &block.particles.randomSeed[block.first];
            std::array<PackedColor, ParticleBlock::capacity> tints;
            // Each particle takes the first byte of its own random stream, as the UpdateSingle
            // methods do, which keeps both forms on the same random choice.
            for (size_t i = 0; i < block.count; ++i)
                tints[i] = colorAt(times[i], randomOf(seeds[i], offset).nextByte());

            // All four channels are treated alike, so one loop over bytes does it.
            auto* channels = reinterpret_cast<uint8_t*>(colors + block.first);
            // Treating both sides as plain bytes needs PackedColor to have the size and channel
            // order of Color4B.
            const auto* factors = reinterpret_cast<const uint8_t*>(tints.data());
            for (size_t i = 0; i < block.count * sizeof(Color4B); ++i)
                channels[i] = tinted(channels[i], factors[i]);
        });
    };

    using State = MinMaxGradientState;
    // These two states are evaluated directly and return before the table below is built.
    if (gradient.minMaxState == State::Color || gradient.minMaxState == State::TwoColors)
        return tintBy([&](float t, uint8_t random) { return packed(gradient.Evaluate(t, random)); });
    OptimizedMinMaxGradient table;
    gradient.InitializeOptimized(table);
    // A single gradient sits in the table's max half, and the random byte has no influence on it.
    if (gradient.minMaxState == State::Gradient)
        return tintBy([&](float t, uint8_t) { return table.max.Evaluate(t); });
    tintBy([&](float t, uint8_t random) { return EvaluateRandomGradient(table, t, random); });
}

// A negative curve value counts as 0, so a size of 2 with a factor of -0.5 becomes 0 and not -1.
template <typename Times>
void scaleSizes(const ParticleRange& range, const MinMaxCurve& curve, RandomOffset offset, Times timesOf, float* sizes)
{
    forEachBlock(range.particles, range.first, range.last, [&](const ParticleBlock block) {
        const ParticleBlock::Values factors = block.sample(curve, timesOf, offset);
        for (size_t i = 0; i < block.count; ++i)
            sizes[block.first + i] *= atLeastZero(factors[i]);
    });
}

// The counterpart of scaleSizes for one particle, with the same floor at 0. The generator comes by
// value, so the number used is the next one of the stream that the caller passes.
float sizeFactor(const MinMaxCurve& curve, float t, Xorshift128 random)
{
    return atLeastZero(evaluateAs(evalModeOf(curve), curve, t, random.nextFloat()));
}

auto bySpeed(const ParticleSystemReadOnlyState& settings, Vec2 range)
{
    // The parameter is stored inside the returned function, because that function outlives this
    // call. It is worked out once and then serves all blocks.
    return [parameter = SpeedParameter(settings, range)](const ParticleBlock& block) { return block.speeds(parameter); };
}

}

// --- Colour -----------------------------------------------------------------------------------------------------------

std::vector<Field> ColorModule::fields()
{
    return {
        { &enabled, "enabled", "ColorModuleEnabled" },
        { &gradient, "gradient", "ColorModuleGradient" },
    };
}

RRP_VECTORS void ColorModule::Update(const ParticleRange& range, Color4B* colors) const
{
    tintColors(range, gradient, RandomOffset::Color, byAge, colors);
}

void ColorModule::UpdateSingle(const ParticleSystemParticle& particle, Color4B& color) const
{
    // Age and random offset are those of Update, so a sub-emitter inherits the tint that belongs
    // to the parent particle at this age.
    const float t = normalizedAge(particle.lifetime, particle.startLifetime);
    color = tinted(color, gradient.Evaluate(t, randomOf(particle.randomSeed, RandomOffset::Color).nextByte()));
}

std::vector<Field> ColorBySpeedModule::fields()
{
    return {
        { &enabled, "enabled", "ColorBySpeedModuleEnabled" },
        { &gradient, "gradient", "ColorBySpeedModuleGradient" },
        { &range, "range", "ColorBySpeedModuleRange" },
    };
}

void ColorBySpeedModule::Update(const ParticleRange& particleRange, Color4B* colors) const
{
    // Here range is the member with the two speeds, and the particles come in as particleRange.
    tintColors(particleRange, gradient, RandomOffset::ColorBySpeed, bySpeed(particleRange.settings, range), colors);
}

void ColorBySpeedModule::UpdateSingle(
    const ParticleSystemReadOnlyState& settings, const ParticleSystemParticle& particle, Color4B& color) const
{
    // The speed that counts is that of the whole motion, the lasting velocity plus the animated
    // part.
    const float t = SpeedParameter(settings, range)(particle.velocity + particle.animatedVelocity);
    color = tinted(color, gradient.Evaluate(t, randomOf(particle.randomSeed, RandomOffset::ColorBySpeed).nextByte()));
}

// --- Size -------------------------------------------------------------------------------------------------------------

std::vector<Field> SizeModule::fields()
{
    return {
        { &enabled, "enabled", "SizeModuleEnabled" },
        { &curve, "curve", "SizeModuleCurve" },
    };
}

RRP_VECTORS void SizeModule::Update(const ParticleRange& range, float* sizes) const
{
    scaleSizes(range, curve, RandomOffset::Size, byAge, sizes);
}

void SizeModule::UpdateSingle(const ParticleSystemParticle& particle, float& size) const
{
    const float t = normalizedAge(particle.lifetime, particle.startLifetime);
    size *= sizeFactor(curve, t, randomOf(particle.randomSeed, RandomOffset::Size));
}

std::vector<Field> SizeBySpeedModule::fields()
{
    return {
        { &enabled, "enabled", "SizeBySpeedModuleEnabled" },
        { &curve, "curve", "SizeBySpeedModuleCurve" },
        { &range, "range", "SizeBySpeedModuleRange" },
    };
}

void SizeBySpeedModule::Update(const ParticleRange& particleRange, float* sizes) const
{
    scaleSizes(particleRange, curve, RandomOffset::SizeBySpeed, bySpeed(particleRange.settings, range), sizes);
}

void SizeBySpeedModule::UpdateSingle(
    const ParticleSystemReadOnlyState& settings, const ParticleSystemParticle& particle, float& size) const
{
    // As for the colour, the animated velocity has to be added, or a particle moved only by curves
    // would count as standing still.
    const float t = SpeedParameter(settings, range)(particle.velocity + particle.animatedVelocity);
    size *= sizeFactor(curve, t, randomOf(particle.randomSeed, RandomOffset::SizeBySpeed));
}

// --- Texture sheet ----------------------------------------------------------------------------------------------------

std::vector<Field> UVModule::fields()
{
    // The prefix and the two indexes are tied to framesDirty, the flag that RefreshFrames waits
    // for. Another field that affects the frame names needs the same tie.
    return {
        { &enabled, "enabled", "UVModuleEnabled" },
        { &mode, nullptr, "UVModuleMode", TileGrid, NamedFrames },
        { &frameOverTime, "frameOverTime", "UVModuleCurve", 0, 1 },
        { &tilesX, "tilesX", "UVModuleTilesX", 1 },
        { &tilesY, "tilesY", "UVModuleTilesY", 1 },
        { &animationType, "animationType", "UVModuleAnimationType", WholeSheet, SingleRow },
        { &rowIndex, "rowIndex", "UVModuleRowIndex", 0 },
        { &cycles, "cycles", "UVModuleCycles", 1 },
        { &randomRow, "randomRow", "UVModuleRandomRow" },
        { .place = &frameNamePrefix, .property = "UVModuleFrameNamePrefix", .changed = &framesDirty },
        { .place = &frameStartIndex, .property = "UVModuleFrameStartIndex", .changed = &framesDirty },
        { .place = &frameEndIndex, .property = "UVModuleFrameEndIndex", .changed = &framesDirty },
        { .place = Field::Ignored(), .property = "UVModuleFrameCount" },
    };
}

void UVModule::CheckConsistency()
{
    Settings::CheckConsistency();
    // The base class goes first, so the row is measured against the tile count it leaves behind.
    // Rows count from 0: with 4 rows, a rowIndex of 7 becomes 3.
    rowIndex = std::min(rowIndex, tilesY - 1);
    cycles = std::trunc(cycles);
}

// Overwrites each entry with a position in the sheet, from 0 up to 1, where the other modules
// multiply. With 3 cycles and a curve value of 0.5 there are 1.5 turns, and the entry is 0.5.
void UVModule::Update(const ParticleRange& range, float* sheetIndexes) const
{
    int32_t columns, rows;
    GetNumTiles(columns, rows);
    // This comes to one row's share of the sheet: 4 columns and 2 rows give 1 / 8 * 4 = 0.5.
    const float rowHeight = 1 / static_cast<float>(columns * rows) * static_cast<float>(columns);
    const ParticleSystemParticles& particles = range.particles;
    for (size_t i = range.first; i < range.last; ++i) {
        const uint32_t seed = particles.randomSeed[i];
        const float t = normalizedAge(particles.lifetime[i], particles.startLifetime[i]);
        // The frame and the row below use different offsets, so a particle's random row does not
        // depend on its random frame.
        const float turns = cycles * Evaluate(frameOverTime, t, randomOf(seed, RandomOffset::SheetFrame).nextFloat());
        sheetIndexes[i] = turns - std::floor(turns);
        if (animationType != SingleRow)
            continue;
        const float down
            = randomRow ? randomOf(seed, RandomOffset::SheetRow).nextFloat() : rowHeight * static_cast<float>(rowIndex);
        // Rounds down to the start of a whole row. With 4 rows, a random 0.6 gives floor(2.4) = 2,
        // so the row starts at 0.5, and an entry of 0.5 is squeezed to 0.625, the middle of that
        // row.
        const float rowStart = rowHeight * std::floor(down * static_cast<float>(rows));
        sheetIndexes[i] = lerp(rowStart, rowHeight + rowStart, sheetIndexes[i]);
    }
}

void UVModule::RefreshFrames(std::vector<RRP_PARTICLEQUAD_VERTEX_INFO>& frames)
{
    // An early return leaves both the frames and the flag as they are, so the lookup still happens
    // once the settings allow it.
    if (mode != NamedFrames || !framesDirty || frameNamePrefix.empty() || frameStartIndex < 0 || frameStartIndex >= frameEndIndex)
        return;
    constexpr int64_t mostFrames = 4096;
    frames.clear();
    // The index has 64 bits so that it can step past the largest 32-bit end index without
    // overflow. Both ends are included: 1 to 3 asks for three names.
    for (int64_t index = frameStartIndex; index <= frameEndIndex && index - frameStartIndex < mostFrames; ++index) {
        const std::string name = frameNamePrefix + std::to_string(index) + ".png";
        // A name that the cache does not know is skipped, so the later frames move up and the list
        // may be shorter than the index range.
        if (const vestra::SpriteFrame* frame = vestra::SpriteFrameCache::getInstance()->getSpriteFrameByName(name))
            frames.push_back(RRP_PARTICLEQUAD_VERTEX_INFO::Create(
                frame->getTexture(), frame->getRect(), frame->isRotated(), frame->getOffset(), frame->getOriginalSize()));
    }
    // The flag is cleared even if names were missing, so frames that enter the cache later are not
    // picked up until a setting changes.
    framesDirty = false;
}

// Scene files store the counts unchecked, and they are divided by and multiplied with each other.
void UVModule::GetNumTiles(int32_t& x, int32_t& y) const
{
    // The lower limit of 1 prevents a division by zero in Update, and 4096 * 4096 = 16777216 still
    // fits into 32 bits.
    constexpr int32_t mostTiles = 4096;
    x = std::clamp(tilesX, 1, mostTiles);
    y = std::clamp(tilesY, 1, mostTiles);
}

}
