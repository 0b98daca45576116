/*
 * Connects a particle system to the scene: its picture and blending, its playback, its place in a
 * tree of systems, and its draw commands. Playback is mostly a matter of flags in the state and of
 * being on the manager's list, since only listed systems are advanced by the manager. Tree calls
 * handle a system before its children, and group calls first climb to the topmost system. Drawing
 * goes either through quads with a texture or, with a material file, through a callback that
 * renders directly.
 */
#include "src/engine_ext/particles/r_particle_system.h"

#include "platform/engine/texture/sprite_frame.h"
#include "src/engine_ext/particles/particle_system_manager.h"
#include "src/engine_ext/particles/streams/transfer_kind.h"

namespace RRP {

// The manager holds plain pointers, so a listed system has to leave before it goes.
RParticleSystem::~RParticleSystem() { RemoveFromManager(); }

// --- Setting up -------------------------------------------------------------------------------------------------------

void RParticleSystem::setEmissionModuleBurstData(const EmissionData& data)
{
    TransferFromData(emissionModule.bursts, data);
    // Estimates how many particles live at once: the longest lifetime times the highest rate, plus
    // all bursts. A lifetime of 2 at a rate of 30 with one burst of 20 gives 80. The lifetime and
    // the rate are read now, so they should be set before the bursts.
    size_t expected
        = truncated(atLeastZero(CurveGetMaxValue(initialModule.startLifetime) * CurveGetMaxValue(emissionModule.rate)));
    for (const Burst& burst : emissionModule.bursts.inUse())
        expected += burst.count;
    renderer.allocMemory(LimitParticleCount(expected));
}

bool RParticleSystem::Transfer(TransferKind& transfer)
{
    if (!ParticleSystemSettings::Transfer(transfer))
        return false;
    // Reading JSON blocks the procedural mode until AwakeFromLoad or Play lifts the block. Other
    // transfers leave the flag alone.
    state.proceduralBlocked |= transfer.getMode() == TransferKind::Mode::ReadJson;
    return true;
}

void RParticleSystem::setTexture(vestra::Texture2D* newTexture)
{
    const vestra::Size size = newTexture ? newTexture->getContentSize() : vestra::Size();
    setTextureWithRect(newTexture, { {}, size }, false, {}, size);
}

void RParticleSystem::setDisplayFrame(vestra::SpriteFrame* frame)
{
    if (!frame)
        return setTexture(nullptr);
    setTextureWithRect(frame->getTexture(), frame->getRect(), frame->isRotated(), frame->getOffset(), frame->getOriginalSize());
}

void RParticleSystem::setTextureWithRect(
    vestra::Texture2D* newTexture, const vestra::Rect& rect, bool rotated, Vec2 offset, vestra::Size untrimmedSize)
{
    // Without a texture draw() adds no quads, so the old quad data may stay.
    if (!newTexture) {
        texture = nullptr;
        return;
    }
    // Textures are compared by name, so another frame of the same texture skips this part and only
    // renews the quad data below.
    if (!texture || texture->getName() != newTexture->getName()) {
        texture = newTexture;
        // A program state that has been set before is kept.
        if (!getProgramState())
            setProgramState(vestra::ProgramState::shared(vestra::Program::textured, texture));
        updateBlendFunc();
        uvModule.framesDirty = true;
    }
    // With a material file the quad keeps the full square from setMaterialFile.
    if (useMaterialFile)
        return;
    const auto differ = [](float a, float b) { return std::abs(a - b) >= 1e-6f; };
    // A whole texture of 64 by 64 gives false. One of 64 by 32 gives true, as does a frame trimmed
    // from 64 by 64 to 60 by 64.
    quadUsesFrameExtents = rotated || rect.origin != Vec2() || offset != Vec2()
        || differ(untrimmedSize.width, untrimmedSize.height) || differ(rect.size.width, untrimmedSize.width)
        || differ(rect.size.height, untrimmedSize.height);
    quadVertexInfo = RRP_PARTICLEQUAD_VERTEX_INFO::Create(texture, rect, rotated, offset, untrimmedSize);
}

void RParticleSystem::setBlendFunc(const vestra::BlendFunc& blend)
{
    if (std::exchange(blendFunc, blend) != blend)
        updateBlendFunc();
}

void RParticleSystem::updateBlendFunc()
{
    // Nothing can be decided without a texture; setTextureWithRect calls this again when one
    // arrives.
    if (!texture)
        return;
    const bool wanted = blendFunc == vestra::BlendFunc::ALPHA_PREMULTIPLIED;
    premultipliedAlpha = wanted && texture->isPremultiplied();
    // Premultiplied blending only suits colours that are premultiplied in the texture, so for
    // other textures the ordinary alpha blending takes its place.
    if (wanted && !premultipliedAlpha)
        blendFunc = vestra::BlendFunc::ALPHA_NON_PREMULTIPLIED;
}

void RParticleSystem::setMaterialFile(const std::string& file)
{
    material = vestra::Material::createWithFilename(file);
    if (!material || !useMaterialFile)
        return;
    quadUsesFrameExtents = false;
    quadVertexInfo = RRP_PARTICLEQUAD_VERTEX_INFO::square(0, 0, 1, 1);
}

// --- Playing ----------------------------------------------------------------------------------------------------------

void RParticleSystem::onEnter()
{
    AwakeFromLoad();
    Node::onEnter();
}

void RParticleSystem::onExit()
{
    // Only the updates end here. The particles and the playing flag stay, and AwakeFromLoad puts
    // the system back on the list when the node enters again.
    RemoveFromManager();
    Node::onExit();
}

void RParticleSystem::triggerQuendoTimelineEvent(int code)
{
    switch (code) {
    case ClearAndPlayEvent: return ClearAndPlayGroup();
    case ClearEvent: return ClearGroup();
    case PauseEvent: return PauseGroup();
    case ResumeEvent: return ResumeGroup();
    }
}

void RParticleSystem::AwakeFromLoad()
{
    initialModule.ResetSeed(readOnlyState);
    shapeModule.ResetSeed(readOnlyState);
    followNode();
    state.proceduralBlocked = false;
    if (readOnlyState.playOnAwake)
        Play();
    // Play has already listed a system that starts by itself. This is for one that was playing
    // before or still has particles; joining twice does no harm.
    if (GetParticleCount() > 0 || state.playing)
        AddToManager();
}

void RParticleSystem::Play()
{
    if (state.usedAsSubEmitter)
        return;
    state.playing = true;
    // Besides restarting emission this undoes Stop and Cull. Living particles are not removed;
    // that takes Clear.
    state.stopEmitting = state.proceduralBlocked = state.culled = false;
    if (!readOnlyState.prewarm)
        state.delayLeft = readOnlyState.startDelay;
    state.cycleTime = state.pendingTime = 0;
    state.loopCount = 0;
    state.emissionState = {};
    AddToManager();
}

void RParticleSystem::Clear(bool update)
{
    particles.array_resize(0);
    stagingParticles.array_resize(0);
    // In procedural mode the records have to go too, or the next update would create the same
    // particles again.
    state.emitReplays.clear();
    // A stopped system without particles has nothing left to do, so it ends here. One that still
    // emits stays on the list and goes on.
    if (state.stopEmitting) {
        state.playing = false;
        RemoveFromManager();
    }
    if (update)
        UpdateBounds();
}

void RParticleSystem::Cull()
{
    state.culled = true;
    Clear(false);
    // Clear only takes a stopped system off the list, so one that was still emitting has to be
    // removed here.
    RemoveFromManager();
}

void RParticleSystem::KeepUpdating()
{
    state.playing = state.stopEmitting = true;
    AddToManager();
}

void RParticleSystem::AddToManager() { gParticleSystemManager().add(*this); }

void RParticleSystem::RemoveFromManager()
{
    if (isListed())
        gParticleSystemManager().remove(*this);
}

// --- Trees ------------------------------------------------------------------------------------------------------------

void RParticleSystem::forEachInTree(void (*function)(RParticleSystem&))
{
    // The walk only continues through direct children that are systems. A system below a plain
    // node belongs to a tree of its own, which matches how FindGroupRoot climbs.
    function(*this);
    for (const auto& child : getChildren()) {
        if (auto* system = dynamic_cast<RParticleSystem*>(child.get()))
            system->forEachInTree(function);
    }
}

// This does not use forEachInTree, because a hidden system has to cut off its whole branch.
void RParticleSystem::AwakeFromLoadTree()
{
    if (!isVisible())
        return;
    AwakeFromLoad();
    for (const auto& child : getChildren()) {
        if (auto* system = dynamic_cast<RParticleSystem*>(child.get()))
            system->AwakeFromLoadTree();
    }
}

void RParticleSystem::PlayTree()
{
    forEachInTree([](RParticleSystem& system) { system.Play(); });
}

void RParticleSystem::StopTree()
{
    forEachInTree([](RParticleSystem& system) { system.Stop(); });
}

void RParticleSystem::ClearTree()
{
    forEachInTree([](RParticleSystem& system) { system.Clear(true); });
}

void RParticleSystem::StopAndClearTree()
{
    // The order matters: Clear ends only systems that are already stopped, so the other way round
    // they would stay listed and playing.
    StopTree();
    ClearTree();
}

void RParticleSystem::ClearAndPlayTree()
{
    // Each system is emptied, gets new seeds and the current place of its node, and then plays
    // whether or not it is set to play on awake.
    forEachInTree([](RParticleSystem& system) {
        system.Clear(true);
        system.AwakeFromLoad();
        system.Play();
    });
}

void RParticleSystem::PauseTree()
{
    // The playing flag and the cycle time are untouched, so IsPlaying() can still be true, and
    // ResumeTree continues from the same point.
    forEachInTree([](RParticleSystem& system) { system.RemoveFromManager(); });
}

void RParticleSystem::ResumeTree()
{
    forEachInTree([](RParticleSystem& system) { system.AddToManager(); });
}

RParticleSystem* RParticleSystem::FindGroupRoot()
{
    auto* parent = dynamic_cast<RParticleSystem*>(getParent());
    return parent ? parent->FindGroupRoot() : this;
}

// --- Drawing ----------------------------------------------------------------------------------------------------------

void RParticleSystem::draw(vestra::Renderer* engineRenderer, const Mat4&, uint32_t flags)
{
    if (useMaterialFile) {
        customCommand.init(getGlobalZOrder());
        // The callback holds a plain pointer to this system, so the system must still exist when
        // the command runs.
        customCommand.func = [this] { onDraw(); };
        engineRenderer->addCommand(&customCommand);
        return;
    }
    const auto quads = texture ? renderer.Render(*this) : std::span<const vestra::Quad>();
    if (quads.empty())
        return;
    // The transform given to draw() is ignored and an identity matrix passed on, so the quads must
    // already be where they are to appear.
    quadCommand.init(getGlobalZOrder(), texture, getProgramState(), blendFunc, quads.data(), quads.size(), Mat4(), flags);
    engineRenderer->addCommand(&quadCommand);
}

void RParticleSystem::onDraw()
{
    const vestra::Technique* technique = material ? material->getTechnique() : nullptr;
    // Each link may be missing: the material, its technique, a first pass or its program state. In
    // that case nothing is drawn.
    if (!technique || technique->getPasses().empty() || !technique->getPasses().front()->getProgramState())
        return;
    // Only the first pass is used. It has to stay bound while the renderer draws.
    vestra::Pass& pass = *technique->getPasses().front();
    pass.bind();
    renderer.RenderDirectly(*this);
    pass.unbind();
}

}
