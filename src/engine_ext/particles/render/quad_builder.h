// Turns particles into quads in world coordinates.
#pragma once

#include "src/engine_ext/particles/math/matrix3x3.h"
#include "src/engine_ext/particles/render/quad_vertex_info.h"
#include "src/engine_ext/particles/render/renderer_data.h"
#include "src/engine_ext/particles/state/particles.h"

namespace RRP {

// What is the same for all particles of one draw.
struct ParticleSystemGeomConstInputData {
    Mat4 placement; // from the particles' space to the world
    Vec3 cornerScale;
    Vec3 cameraPosition;

    RRP_PARTICLEQUAD_VERTEX_INFO defaultFrame;
    bool usesFrameExtents = false; // Otherwise the quads are squares.
    std::span<const RRP_PARTICLEQUAD_VERTEX_INFO> sheetFrames; // empty unless particles pick from named frames
    int32_t tilesX = 0, tilesY = 0; // 0 unless particles pick from a grid
};

// Fills the quads with the particles from `first` on.
void GenerateParticleGeometry(std::span<vestra::Quad> quads, const ParticleSystemGeomConstInputData& constants,
    const ParticleSystemRendererData& data, const ParticleSystemParticles& particles,
    const ParticleSystemParticlesTempData& looks, size_t first);

}
