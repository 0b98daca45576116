// Colour, size and picture. These modules work on copies for each draw, so the particles keep their start values.
#pragma once

#include "src/engine_ext/particles/modules/particle_system_module.h"
#include "src/engine_ext/particles/render/quad_vertex_info.h"

namespace RRP {

// The UpdateSingle forms give the look of one particle, for a sub-emitter that inherits it.
struct ColorModule : ParticleSystemModule {
    std::vector<Field> fields() override;
    void Update(const ParticleRange& range, Color4B* colors) const;
    void UpdateSingle(const ParticleSystemParticle& particle, Color4B& color) const;

    MinMaxGradient gradient; // over the lifetime
};

struct ColorBySpeedModule : ParticleSystemModule {
    std::vector<Field> fields() override;
    void CheckConsistency() override { range.x = std::min(range.x, range.y - 0.001f); }
    void Update(const ParticleRange& particleRange, Color4B* colors) const;
    void UpdateSingle(const ParticleSystemReadOnlyState& settings, const ParticleSystemParticle& particle, Color4B& color) const;

    MinMaxGradient gradient;
    Vec2 range { 0, 1 }; // the speeds at the gradient's two ends
};

struct SizeModule : ParticleSystemModule {
    std::vector<Field> fields() override;
    void Update(const ParticleRange& range, float* sizes) const;
    void UpdateSingle(const ParticleSystemParticle& particle, float& size) const;

    MinMaxCurve curve; // a factor, over the lifetime
};

struct SizeBySpeedModule : ParticleSystemModule {
    std::vector<Field> fields() override;
    void CheckConsistency() override { range.x = std::min(range.x, range.y - 0.001f); }
    void Update(const ParticleRange& particleRange, float* sizes) const;
    void UpdateSingle(const ParticleSystemReadOnlyState& settings, const ParticleSystemParticle& particle, float& size) const;

    MinMaxCurve curve;
    Vec2 range { 0, 1 };
};

// The texture sheet: which tile of the texture, or which of several numbered frames, a particle shows.
struct UVModule : ParticleSystemModule {
    enum Mode { TileGrid, NamedFrames };
    enum AnimationType { WholeSheet, SingleRow };

    std::vector<Field> fields() override;
    void CheckConsistency() override;
    void Update(const ParticleRange& range, float* sheetIndexes) const;
    void RefreshFrames(std::vector<RRP_PARTICLEQUAD_VERTEX_INFO>& frames);
    void GetNumTiles(int32_t& x, int32_t& y) const;

    int32_t mode = TileGrid;
    MinMaxCurve frameOverTime;
    int32_t tilesX = 1, tilesY = 1;
    int32_t animationType = WholeSheet;
    int32_t rowIndex = 0;
    float cycles = 1;
    bool randomRow = true;
    std::string frameNamePrefix; // The frames are called prefix, index, ".png".
    int32_t frameStartIndex = 0, frameEndIndex = 0;
    bool framesDirty = true;
};

}
