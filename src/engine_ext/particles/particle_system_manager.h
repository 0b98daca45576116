// Advances every playing particle system once a frame, on the engine thread.
#pragma once

#include <cstddef>
#include <vector>

namespace RRP {

class RParticleSystem;

class ParticleSystemManager {
public:
    ~ParticleSystemManager();

    // The list owns nothing and has no order. Systems may join and leave it while they are being updated.
    void add(RParticleSystem& system);
    void remove(RParticleSystem& system);
    size_t size() const { return systems.size(); }

    void BeginUpdateAll(float dt);
    void EndUpdateAll();
    void SyncJobs(); // finishes the frame of every system, unless that has been done

private:
    template <typename Function> void forEachSystem(Function function);

    std::vector<RParticleSystem*> systems;
    bool syncPending = false;
};

ParticleSystemManager& gParticleSystemManager();

}
