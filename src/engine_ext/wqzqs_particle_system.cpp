/*
 * Ties the emission of particles to visibility and keeps a list of the running systems. Entering
 * the stage adds a system to the list, leaving it calls the exit callback and removes it. One
 * factor, shared by all systems, scales their particle limits.
 */
#include "src/engine_ext/wqzqs_particle_system.h"

#include <algorithm>

using namespace vestra;

// Holds references, so a listed system stays alive until it exits.
RefVector<WQZQSParticleSystem> WQZQSParticleSystem::__allInstances;
float WQZQSParticleSystem::__totalParticleCountFactor = 1;

void WQZQSParticleSystem::setVisible(bool on)
{
    // Only a change counts: showing a visible system again does not restart it.
    if (on != isVisible()) {
        if (on)
            resetSystem();
        else
            stopSystem();
    }
    ParticleNode::setVisible(on);
}

void WQZQSParticleSystem::onEnter()
{
    // Read before the base class enters, so that a system already running is not listed twice.
    const bool entersNow = !isRunning();
    ParticleNode::onEnter();
    if (entersNow)
        __allInstances.push_back(this);
}

void WQZQSParticleSystem::onExit()
{
    // The callback or the removal from the list may drop the last other reference, so this one
    // keeps the object alive to the end of the method.
    const RefPtr<WQZQSParticleSystem> stillHere = this;
    if (isRunning() && onExitCallback && !getPlistFile().empty())
        onExitCallback(getPlistFile(), this);
    ParticleNode::onExit();
    std::erase_if(__allInstances, [this](const auto& each) { return each.get() == this; });
}

int WQZQSParticleSystem::mostParticles() const
{
    // The fraction is cut off: 15 particles with a factor of 0.5 give 7.
    return static_cast<int>(static_cast<float>(getTotalParticles()) * __totalParticleCountFactor);
}

WQZQSParticleSystemQuad* WQZQSParticleSystemQuad::create()
{
    return createWith<WQZQSParticleSystemQuad>(&WQZQSParticleSystemQuad::init);
}

WQZQSParticleSystemQuad* WQZQSParticleSystemQuad::create(const std::string& plist)
{
    return createWith<WQZQSParticleSystemQuad>(&WQZQSParticleSystemQuad::initWithFile, plist);
}

WQZQSParticleSystemQuad* WQZQSParticleSystemQuad::create(const ValueMap& map)
{
    return createWith<WQZQSParticleSystemQuad>(&WQZQSParticleSystemQuad::initWithDictionary, map, std::string());
}

WQZQSParticleSystemQuad* WQZQSParticleSystemQuad::createWithTotalParticles(int count)
{
    return createWith<WQZQSParticleSystemQuad>(&WQZQSParticleSystemQuad::initWithTotalParticles, count);
}

std::string WQZQSParticleSystemQuad::getDescription() const
{
    return "<WQZQSParticleSystemQuad | Tag = " + std::to_string(getTag())
        + ", Total Particles = " + std::to_string(getTotalParticles()) + ">";
}
