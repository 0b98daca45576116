/*
 * Builds the quads of one particle system and either hands them back or sends them to GL in
 * batches. Both ways start with prepare, which syncs the manager's jobs, fills the constants,
 * sorts the particles and works out their looks, all of which GenerateParticleGeometry then reads.
 * Particles and looks share one index, so whatever reorders the particles has to come before the
 * looks are computed.
 */
#include "src/engine_ext/particles/render/particle_system_renderer.h"

#include "platform/engine/render/gl.h"
#include "platform/engine/scene/camera.h"
#include "src/engine_ext/particles/math/transform.h"
#include "src/engine_ext/particles/particle_system_manager.h"
#include "src/engine_ext/particles/r_particle_system.h"

#include <GLES2/gl2.h>

namespace RRP {

namespace {

// The alpha in the top byte stays as it is, and the other three bytes are scaled by it and cut to
// whole numbers: 200 at alpha 128 gives 100.4, stored as 100.
void premultiply(std::span<Color4B> colors)
{
    for (Color4B& color : colors) {
        const PackedColor whole = packed(color);
        const float opacity = static_cast<float>(static_cast<int32_t>(whole >> 24)) / 255;
        const auto channel = [=](int shift) {
            const auto value = static_cast<float>(static_cast<int32_t>(whole >> shift & 0xff));
            return static_cast<PackedColor>(static_cast<int32_t>(value * opacity)) << shift;
        };
        color = unpacked(channel(0) | channel(8) | channel(16) | (whole & 0xff000000));
    }
}

}

std::span<const vestra::Quad> ParticleSystemRenderer::Render(RParticleSystem& system)
{
    if (!prepare(system))
        return {};
    allocMemory(system.GetParticleCount());
    const std::span<vestra::Quad> used(quads.data(), system.GetParticleCount());
    GenerateParticleGeometry(used, constants, system.rendererData, system.GetParticles(), looks, 0);
    return used;
}

void ParticleSystemRenderer::RenderDirectly(RParticleSystem& system)
{
    // A batch of 5333 quads uses 21332 vertices, so its highest index, 21331, fits in 16 bits.
    // Beyond 16384 quads the indices would wrap around.
    constexpr size_t mostInBatch = 5333;
    if (!prepare(system))
        return;
    for (size_t first = 0; first < system.GetParticleCount(); first += mostInBatch) {
        const size_t count = std::min(system.GetParticleCount() - first, mostInBatch);
        allocMemory(count);
        GenerateParticleGeometry({ quads.data(), count }, constants, system.rendererData, system.GetParticles(), looks, first);
        drawBatch(count, system.rendererData.orthographic);
    }
}

void ParticleSystemRenderer::allocMemory(size_t count) { quads.resize(std::max(quads.size(), count)); }

bool ParticleSystemRenderer::prepare(RParticleSystem& system)
{
    gParticleSystemManager().SyncJobs();
    const ParticleSystemReadOnlyState& settings = system.readOnlyState;
    if (system.GetParticleCount() == 0 || system.rendererData.m_RenderMode == ParticleSystemRendererData::Hidden)
        return false;

    // Assigning the whole struct also puts sheetFrames and the tile counts back to empty and 0, so
    // chooseFrames has to run after it.
    constants = {
        .placement = settings.moveWithTransform ? Transform::GetLocalToWorldMatrixNoScale(system) : Mat4(),
        .cornerScale = divided(settings.globalScale, settings.GetRenderScale()),
        .cameraPosition = vestra::Camera::getDefault()->getPosition(),
        .defaultFrame = system.getQuadVertexInfo(),
        .usesFrameExtents = system.usesFrameExtents(),
    };
    chooseFrames(system);
    if (system.rendererData.m_SortMode != ParticleSystemRendererData::Unsorted)
        Sort(system.GetParticles(), system.rendererData.m_SortMode);
    system.UpdateModulesNonIncremental(looks);
    // The looks are fresh copies of the stored colours, so premultiplying them does not darken the
    // particles further with each draw.
    if (system.hasPremultipliedAlpha())
        premultiply({ looks.color.data(), looks.color.size() });
    return true;
}

void ParticleSystemRenderer::chooseFrames(RParticleSystem& system)
{
    UVModule& sheet = system.uvModule;
    // With the module off, the constants keep no frames and no tiles, so the geometry does not
    // read the sheet indices, which are empty then.
    if (!sheet.enabled)
        return;
    sheet.RefreshFrames(sheetFrames);
    if (sheet.mode == UVModule::NamedFrames)
        constants.sheetFrames = sheetFrames;
    else if (sheet.mode == UVModule::TileGrid && !constants.usesFrameExtents)
        sheet.GetNumTiles(constants.tilesX, constants.tilesY);
}

// The buffer itself is reordered, so the next frame's is nearly sorted already.
void ParticleSystemRenderer::Sort(ParticleSystemParticles& particles, int32_t sortMode)
{
    // Keys closer than 1/40000 of a unit can count as equal. An age of 1.5 becomes 60000, or
    // -60000 when the youngest go on top, and the highest key is drawn last.
    constexpr float keysInUnit = 40000;
    const Vec3 towardsViewer { constants.placement.m[2], constants.placement.m[6], constants.placement.m[10] };
    const float ageSign = sortMode == ParticleSystemRendererData::OldestOnTop ? 1 : -1;
    order.resize(particles.array_size());
    for (uint32_t i = 0; i < order.size(); ++i) {
        const float key = sortMode == ParticleSystemRendererData::ByDepth
            ? particles.position[i].dot(towardsViewer)
            : (particles.startLifetime[i] - particles.lifetime[i]) * ageSign;
        order[i] = { i, truncated(key * keysInUnit) };
    }
    // Equal keys keep their order, or the particles of a burst would flicker over each other.
    std::ranges::sort(order, {}, [](ParticleSort each) { return std::pair(each.key, each.index); });

    // Each cycle of the permutation is followed once, and its slots are marked as done on the way.
    for (uint32_t start = 0; start < order.size(); ++start) {
        // With sorted indices 2, 0, 1 the walk from slot 0 swaps slots 0 and 2, then 2 and 1, and
        // stops at slot 1, whose index is the start.
        uint32_t slot = start;
        while (order[slot].index != start) {
            particles.element_swap(slot, order[slot].index);
            slot = std::exchange(order[slot].index, slot);
        }
        order[slot].index = slot;
    }
}

void ParticleSystemRenderer::drawBatch(size_t count, bool orthographic)
{
    // The pattern is the same for every batch, so indices are only added when a batch is larger
    // than those before. Quad 1 gives 4, 5, 6 and 7, 6, 5.
    for (size_t quad = indices.size() / 6; quad < count; ++quad) {
        for (const size_t corner : { 0, 1, 2, 3, 2, 1 })
            indices.push_back(static_cast<uint16_t>(4 * quad + corner));
    }
    const vestra::Vertex& first = quads.front().tl;
    const auto indexCount = static_cast<int>(6 * count);
    vestra::gl::enableAttributes(7);
    // With no buffer bound, GL takes the pointers below as memory addresses instead of offsets. It
    // has read them by the time glDrawElements returns, so the next batch may overwrite the quads.
    glBindBuffer(GL_ARRAY_BUFFER, 0);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, 0);
    glVertexAttribPointer(0, orthographic ? 2 : 3, GL_FLOAT, GL_FALSE, sizeof first, &first.x);
    glVertexAttribPointer(1, 4, GL_UNSIGNED_BYTE, GL_TRUE, sizeof first, &first.color);
    glVertexAttribPointer(2, 2, GL_FLOAT, GL_FALSE, sizeof first, &first.texCoord);
    glDrawElements(GL_TRIANGLES, indexCount, GL_UNSIGNED_SHORT, indices.data());

    vestra::Renderer* renderer = vestra::Director::getInstance()->getRenderer();
    renderer->addDrawnBatches(1);
    renderer->addDrawnVertices(indexCount);
}

}
