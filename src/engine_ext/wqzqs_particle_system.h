// The particle systems of scene files: like the engine's, but they always begin anew when shown, and are known while
// they are on stage.
#pragma once

#include "platform/engine/draw/particle_system.h"

#include <functional>

class WQZQSParticleSystem : public vestra::ParticleNode {
public:
    using ExitCallback = std::function<void(const std::string& plist, WQZQSParticleSystem* system)>;

    static const vestra::RefVector<WQZQSParticleSystem>& getAllWQZQSParticleSystems() { return __allInstances; } // on stage
    static void setTotalParticleCountFactor(float factor) { __totalParticleCountFactor = factor; } // of every system's limit

    void setCbOnExit(ExitCallback callback) { onExitCallback = std::move(callback); }
    void setVisible(bool on) override;
    void setVisibleOnly(bool on) { ParticleNode::setVisible(on); }

    void onEnter() override;
    void onExit() override;

protected:
    int mostParticles() const override;

private:
    static vestra::RefVector<WQZQSParticleSystem> __allInstances;
    static float __totalParticleCountFactor;

    ExitCallback onExitCallback;
};

class WQZQSParticleSystemQuad : public WQZQSParticleSystem {
public:
    static WQZQSParticleSystemQuad* create();
    static WQZQSParticleSystemQuad* create(const std::string& plist);
    static WQZQSParticleSystemQuad* create(const vestra::ValueMap& map);
    static WQZQSParticleSystemQuad* createWithTotalParticles(int count);

    std::string getDescription() const override;
};
