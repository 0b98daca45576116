// Sorts a system's particles, works out their looks and builds their quads. It keeps its memory from draw to draw.
#pragma once

#include "src/engine_ext/particles/render/quad_builder.h"

namespace RRP {

class RParticleSystem;

class ParticleSystemRenderer {
public:
    // Gives a quad for each particle, valid until the next call.
    std::span<const vestra::Quad> Render(RParticleSystem& system);

    // Draws them at once, with the program and the state that the caller has bound.
    void RenderDirectly(RParticleSystem& system);

    void allocMemory(size_t count);
    size_t getQuadCapacity() const { return quads.size(); }

private:
    struct ParticleSort {
        uint32_t index;
        int32_t key;
    };

    bool prepare(RParticleSystem& system); // false when there is nothing to draw
    void Sort(ParticleSystemParticles& particles, int32_t sortMode);
    void chooseFrames(RParticleSystem& system);
    void drawBatch(size_t count, bool orthographic);

    ParticleSystemGeomConstInputData constants;
    ParticleSystemParticlesTempData looks;
    std::vector<RRP_PARTICLEQUAD_VERTEX_INFO> sheetFrames;
    std::vector<ParticleSort> order;
    std::vector<vestra::Quad> quads;
    std::vector<uint16_t> indices;
};

}
