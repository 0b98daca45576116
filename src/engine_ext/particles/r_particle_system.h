// A particle effect in a scene, made of modules that are driven by curves and gradients.
//
// The settings are those of the base class. The manager calls the three Update passes (simulation.cpp); a child system can
// emit for each particle of its parent (sub_emitters.cpp); procedural.cpp has the bounds and the mode without steps.
#pragma once

#include "platform/engine/render/material.h"
#include "platform/engine/render/renderer.h"
#include "platform/engine/scene/node.h"
#include "src/engine_ext/particles/particle_system_settings.h"
#include "src/engine_ext/particles/render/particle_system_renderer.h"

namespace vestra {
class SpriteFrame;
}

namespace RRP {

// A system that carries this component with the state 1 does not support procedural mode.
struct ProceduralSwitch : vestra::Component {
    static inline const std::string componentName = "component_ps_renderer_un";

    ProceduralSwitch() { setName(componentName); }
    virtual int getState() const { return 1; }
};

class RParticleSystem : public vestra::Node,
                        public vestra::TextureProtocol,
                        public vestra::IEditorNodeLoadListener,
                        public ParticleSystemSettings {
public:
    enum TimelineEvent { ClearAndPlayEvent = 1, ClearEvent, PauseEvent, ResumeEvent };
    enum class Mode { Incremental, Procedural };

    static RParticleSystem* create() { return vestra::createWith<RParticleSystem>(&RParticleSystem::init); }
    ~RParticleSystem() override;

    // --- Setting up ---------------------------------------------------------------------------------------------------
    void setEmissionModuleBurstData(const EmissionData& data); // also makes room for the quads that are to be expected
    bool Transfer(TransferKind& transfer);

    void setTexture(vestra::Texture2D* newTexture) override;
    void setDisplayFrame(vestra::SpriteFrame* frame);
    void setTextureWithRect(
        vestra::Texture2D* newTexture, const vestra::Rect& rect, bool rotated, Vec2 offset, vestra::Size untrimmedSize);
    void setBlendFunc(const vestra::BlendFunc& blend) override;
    void setUseMaterialFile(bool on) { useMaterialFile = on; }
    void setMaterialFile(const std::string& file); // after setUseMaterialFile

    // --- Playing ------------------------------------------------------------------------------------------------------
    void onEnter() override;
    void onExit() override;
    void onEditorNodeLoaded(Node*) override { AwakeFromLoad(); }
    void triggerQuendoTimelineEvent(int code) override;
    int getQuendoTimelineEvent() override { return 1; }

    void AwakeFromLoad(); // takes new seeds, and plays when the settings say so
    void Play(); // restarts the cycle; a sub-emitter ignores it
    void Stop() { state.stopEmitting = true; } // The living particles finish.
    void Clear(bool update);
    void Cull();
    void KeepUpdating(); // runs, without emitting, until the last particle has died
    void AddToManager();
    void RemoveFromManager();

    // These act on the system and on the systems directly below it, and so on.
    void AwakeFromLoadTree(); // It leaves out hidden systems and what is below them.
    void PlayTree();
    void StopTree();
    void ClearTree();
    void StopAndClearTree();
    void ClearAndPlayTree();
    void PauseTree(); // The particles freeze and are still drawn.
    void ResumeTree();

    // The same from the topmost system of the tree.
    RParticleSystem* FindGroupRoot();
    void AwakeFromLoadGroup() { FindGroupRoot()->AwakeFromLoadTree(); }
    void PlayGroup() { FindGroupRoot()->PlayTree(); }
    void StopGroup() { FindGroupRoot()->StopTree(); }
    void ClearGroup() { FindGroupRoot()->ClearTree(); }
    void StopAndClearGroup() { FindGroupRoot()->StopAndClearTree(); }
    void ClearAndPlayGroup() { FindGroupRoot()->ClearAndPlayTree(); }
    void PauseGroup() { FindGroupRoot()->PauseTree(); }
    void ResumeGroup() { FindGroupRoot()->ResumeTree(); }

    // --- One frame ----------------------------------------------------------------------------------------------------
    void Update0(float dt); // follows the node and finds the sub-emitters
    void Update1(float dt, Mode mode = Mode::Incremental); // emits, moves and ages
    void Update2(); // takes in what the parent has emitted
    void UpdateModulesNonIncremental(ParticleSystemParticlesTempData& looks);
    void draw(vestra::Renderer* engineRenderer, const Mat4& transform, uint32_t flags) override;

    // --- Questions ----------------------------------------------------------------------------------------------------
    bool IsPlaying() const { return state.playing; }
    bool isListed() const { return managerIndex != notListed; }
    float GetLengthInSec() const { return readOnlyState.lengthInSec; }
    bool GetLoop() const { return readOnlyState.looping; }
    bool GetIsDistanceEmitter() const { return emissionModule.m_Type == EmissionModule::OverDistance; }
    bool CheckSupportsProcedural() const;
    size_t GetParticleCount() const { return particles.array_size(); }
    size_t LimitParticleCount(size_t count) const;
    ParticleSystemParticles& GetParticles() { return particles; }
    const ParticleSystemState& getState() const { return state; }

    vestra::Texture2D* getTexture() const override { return texture; }
    const vestra::BlendFunc& getBlendFunc() const override { return blendFunc; }
    const RRP_PARTICLEQUAD_VERTEX_INFO& getQuadVertexInfo() const { return quadVertexInfo; }
    bool usesFrameExtents() const { return quadUsesFrameExtents; }
    bool hasPremultipliedAlpha() const { return premultipliedAlpha; }
    ParticleSystemRenderer& getRenderer() { return renderer; }

private:
    friend class ParticleSystemManager;
    static constexpr size_t notListed = -1;

    // The particles that are emitted together in one step.
    struct Emission {
        EmitCount count;
        ParticleSystemEmissionState carried;
        Mat4 spawnMatrix;
        Vec3 emitterVelocity;
        float cycleTime = 0, step = 0;
        float stepsLeft = 0; // in this frame, at whose end the emitter stands already
        SubEmitterInheritValues inherited;
    };

    void forEachInTree(void (*function)(RParticleSystem&));
    void updateBlendFunc();
    void onDraw();

    // simulation.cpp
    void followNode();
    void Update1Incremental(float step, Mode mode);
    Emission EmitFromModules(float from, float to, float dt);
    Mat4 ownSpawnMatrix() const { return readOnlyState.moveWithTransform ? Mat4() : state.nodeToWorld; }
    void StartParticles(ParticleSystemParticles& buffer, const Emission& emission);
    void takeFirstSteps(ParticleSystemParticles& buffer, size_t first, const Emission& emission);
    void UpdateModulesIncremental(float dt);
    void UpdateModulesPreSimulationIncremental(const ParticleRange& range, float dt);
    void SimulateParticles(float dt);
    void AddStagingBuffer();
    void leaveWhenFinished();
    ParticleRange rangeOf(ParticleSystemParticles& buffer, size_t first)
    {
        return { readOnlyState, state, buffer, first, buffer.array_size() };
    }

    // sub_emitters.cpp
    void SetupSubEmitters();
    void emitForLivingParticles(const ParticleRange& range, float dt);
    void KillParticle(ParticleSystemParticles& buffer, size_t index, size_t& count);
    void RecordEmit(RParticleSystem& child, ParticleSystemEmissionState& carried, const ParticleSystemParticles& buffer,
        size_t index, float time, float dt, float length);
    SubEmitterInheritValues inheritedFrom(
        ParticleSystemParticle particle, SubEmitterModule::InheritFlags flags, float time) const;
    void Emit(Emission emission, Vec3 worldPosition);

    // procedural.cpp
    void StartParticlesProcedural(const Emission& emission);
    void UpdateProcedural();
    void UpdateBounds();
    AABB proceduralBounds() const;

    ParticleSystemState state;
    ParticleSystemParticles particles;
    ParticleSystemParticles stagingParticles; // emitted by the parent, and not yet taken in
    std::vector<vestra::Weak<RParticleSystem>> birthSubEmitters, deathSubEmitters; // found anew in every frame
    size_t managerIndex = notListed;

    ParticleSystemRenderer renderer;
    vestra::QuadCommand quadCommand;
    vestra::CustomCommand customCommand;
    vestra::RefPtr<vestra::Texture2D> texture;
    vestra::RefPtr<vestra::Material> material;
    vestra::BlendFunc blendFunc;
    RRP_PARTICLEQUAD_VERTEX_INFO quadVertexInfo;
    bool quadUsesFrameExtents = false; // whether the picture is anything but a whole, square texture
    bool premultipliedAlpha = false;
    bool useMaterialFile = false;
};

}
