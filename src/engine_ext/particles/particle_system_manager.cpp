/*
 * Drives the listed systems through a frame in passes over the whole list: Update0, Update1,
 * Update2, and last the check whether a system may leave. Joining the list also schedules the
 * frame callback if it is not scheduled yet. Each system stores its own slot, so it can leave
 * without a search, but the stored slots must follow every move in the list.
 */
#include "src/engine_ext/particles/particle_system_manager.h"

#include "platform/base/singleton.h"
#include "platform/engine/scene/director.h"
#include "src/engine_ext/particles/r_particle_system.h"

namespace RRP {

namespace {

constexpr const char* managerKey = "ParticleSystemManager_update";

}

ParticleSystemManager& gParticleSystemManager() { return *os::singleton<ParticleSystemManager>(); }

ParticleSystemManager::~ParticleSystemManager()
{
    // A system that outlives the manager must not count as listed, or its destructor would call
    // remove() on a manager that is gone.
    for (RParticleSystem* system : systems)
        system->managerIndex = RParticleSystem::notListed;
    vestra::Director::getInstance()->getScheduler()->unschedule(managerKey, this);
}

void ParticleSystemManager::add(RParticleSystem& system)
{
    if (system.isListed())
        return;
    system.managerIndex = systems.size();
    systems.push_back(&system);

    vestra::Scheduler* scheduler = vestra::Director::getInstance()->getScheduler();
    static const std::string key = managerKey;
    if (scheduler->isScheduled(key, this))
        return;
    const auto update = [this](float) {
        BeginUpdateAll(vestra::Director::getInstance()->getDeltaTime()); // The scheduler's time scale does not apply.
        EndUpdateAll();
    };
    scheduler->schedule(update, this, 0, false, key);
}

void ParticleSystemManager::remove(RParticleSystem& system)
{
    if (!system.isListed())
        return;
    // The last system fills the gap. The index of the leaving one is reset at the very end,
    // because it may itself be the last.
    systems.back()->managerIndex = system.managerIndex;
    systems[system.managerIndex] = systems.back();
    systems.pop_back();
    system.managerIndex = RParticleSystem::notListed;
}

template <typename Function> void ParticleSystemManager::forEachSystem(Function function)
{
    for (size_t i = 0; i < systems.size();) {
        // This reference keeps the system alive through the call, since its index is read
        // afterwards.
        const vestra::RefPtr<RParticleSystem> system = systems[i];
        function(*system);
        // If the first of three systems leaves, the one from slot 2 lands in slot 0, and i stays 0
        // to visit it.
        if (system->managerIndex == i) // Otherwise another system has taken this slot.
            ++i;
    }
}

void ParticleSystemManager::BeginUpdateAll(float dt)
{
    forEachSystem([=](RParticleSystem& system) { system.Update0(dt); });
    syncPending = true;
    forEachSystem([=](RParticleSystem& system) { system.Update1(dt); });
}

void ParticleSystemManager::EndUpdateAll()
{
    // Particles emitted by a parent are taken in first, so that the check below counts them.
    SyncJobs();
    forEachSystem([](RParticleSystem& system) { system.leaveWhenFinished(); });
}

void ParticleSystemManager::SyncJobs()
{
    // The flag is cleared before the pass, so a second call in the same frame does nothing.
    if (std::exchange(syncPending, false))
        forEachSystem([](RParticleSystem& system) { system.Update2(); });
}

}
