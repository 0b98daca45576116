/*
 * Keeps the parallel arrays of a particle system in step, so that one index means the same
 * particle in all arrays in use. Resizing, copying and swapping go through forEachArray or
 * forEachMember, which skip optional arrays until their flag is set. The accumulators are visited
 * last. An attribute that is left out of forEachMember would be neither resized nor copied.
 */
#include "src/engine_ext/particles/state/particles.h"

#include <utility>

namespace RRP {

// Calls the function with each array in use, apart from the accumulators, and with its field in a single particle.
template <typename Function> void ParticleSystemParticles::forEachMember(Function function) const
{
    using All = ParticleSystemParticles;
    using One = ParticleSystemParticle;
    // The order of these calls is also the memory layout that array_assign_external expects.
    function(&All::position, &One::position);
    function(&All::velocity, &One::velocity);
    function(&All::animatedVelocity, &One::animatedVelocity);
    function(&All::rotation, &One::rotation);
    if (usesRotationalSpeed)
        function(&All::rotationalSpeed, &One::rotationalSpeed);
    function(&All::size, &One::size);
    function(&All::color, &One::color);
    function(&All::randomSeed, &One::randomSeed);
    function(&All::lifetime, &One::lifetime);
    function(&All::startLifetime, &One::startLifetime);
    if (usesAxisOfRotation)
        function(&All::axisOfRotation, &One::axisOfRotation);
}

template <typename Function> void ParticleSystemParticles::forEachArray(Function function)
{
    forEachMember([&](auto array, auto) { function(this->*array); });
    for (const auto& accumulator : emitAccumulator)
        function(*accumulator);
}

// The flag is exchanged first, so a second call changes nothing and keeps the speeds gathered so
// far. The array was skipped by earlier resizes and has to be brought to the current size here.
void ParticleSystemParticles::SetUsesRotationalSpeed()
{
    if (!std::exchange(usesRotationalSpeed, true))
        rotationalSpeed.assign(array_size(), 0);
}

void ParticleSystemParticles::SetUsesAxisOfRotation()
{
    if (!std::exchange(usesAxisOfRotation, true))
        axisOfRotation.assign(array_size(), { 0, 1, 0 });
}

// Existing accumulators keep their values and new ones start at 0. The final resize only ever
// cuts: going from 2 to 1 drops the second.
void ParticleSystemParticles::SetUsesEmitAccumulator(size_t count)
{
    while (emitAccumulator.size() < count)
        emitAccumulator.emplace_back(std::make_unique<dynamic_array<float>>())->assign(array_size(), 0);
    emitAccumulator.resize(count);
}

void ParticleSystemParticles::array_resize(size_t count)
{
    forEachArray([=](auto& array) { array.resize(count); });
}

void ParticleSystemParticles::array_assign(const ParticleSystemParticles& other)
{
    // The merge copies no more than fits, so the room has to be made first.
    array_resize(other.array_size());
    array_merge_preallocated(other, 0);
}

// With 10 particles here, offset 8 and 5 in the other buffer, count is min(5, 10 - 8) = 2. The
// offset must not exceed array_size(), as the subtraction is unsigned.
void ParticleSystemParticles::array_merge_preallocated(const ParticleSystemParticles& other, size_t offset)
{
    const size_t count = std::min(other.array_size(), array_size() - offset);
    const auto copy = [=]<typename T>(dynamic_array<T>& to, const dynamic_array<T>* from) {
        // An array that the other buffer does not use is too short or null, and its elements
        // become zero here.
        if (from && from->size() >= count)
            std::copy_n(from->data(), count, to.data() + offset);
        else
            std::fill_n(to.data() + offset, count, T {});
    };
    forEachMember([&](auto array, auto) { copy(this->*array, &(other.*array)); });
    for (size_t k = 0; k < emitAccumulator.size(); ++k)
        copy(*emitAccumulator[k], k < other.emitAccumulator.size() ? other.emitAccumulator[k].get() : nullptr);
}

// For 100 particles, velocity begins 100 Vec3 after the start of the block, and so on through the
// arrays. Optional arrays must be switched on beforehand to get their place in it. The block has
// to outlive its use here; adding a particle moves the arrays into memory of their own.
void ParticleSystemParticles::array_assign_external(void* block, size_t count)
{
    forEachArray([&]<typename T>(dynamic_array<T>& array) {
        array.assignExternal({ static_cast<T*>(block), count });
        block = array.data() + count;
    });
}

// Blends the moving attributes only: size, color, seed, start lifetime and axis are not written to
// out. Lifetimes 2 and 1 with share 0.25 give 1.75. If b is shorter than a, the particles beyond
// its end are not written either.
void ParticleSystemParticles::array_lerp(
    ParticleSystemParticles& out, const ParticleSystemParticles& a, const ParticleSystemParticles& b, float share)
{
    out.array_resize(a.array_size());
    for (size_t i = 0; i < std::min(a.array_size(), b.array_size()); ++i) {
        out.position[i] = LerpV(a.position[i], b.position[i], share);
        out.velocity[i] = LerpV(a.velocity[i], b.velocity[i], share);
        out.animatedVelocity[i] = LerpV(a.animatedVelocity[i], b.animatedVelocity[i], share);
        out.rotation[i] = lerp(a.rotation[i], b.rotation[i], share);
        out.lifetime[i] = lerp(a.lifetime[i], b.lifetime[i], share);
        if (out.usesRotationalSpeed && a.usesRotationalSpeed && b.usesRotationalSpeed)
            out.rotationalSpeed[i] = lerp(a.rotationalSpeed[i], b.rotationalSpeed[i], share);
    }
}

ParticleSystemParticle ParticleSystemParticles::get(size_t index) const
{
    ParticleSystemParticle particle;
    forEachMember([&](auto array, auto field) { particle.*field = (this->*array)[index]; });
    // A single particle has room for two accumulators, so those of further sub-emitters are not
    // carried by get and become 0 in set.
    for (size_t k = 0; k < std::min(emitAccumulator.size(), particle.emitAccumulator.size()); ++k)
        particle.emitAccumulator[k] = (*emitAccumulator[k])[index];
    return particle;
}

void ParticleSystemParticles::set(size_t index, const ParticleSystemParticle& particle)
{
    forEachMember([&](auto array, auto field) { (this->*array)[index] = particle.*field; });
    for (size_t k = 0; k < emitAccumulator.size(); ++k)
        (*emitAccumulator[k])[index] = k < particle.emitAccumulator.size() ? particle.emitAccumulator[k] : 0;
}

// Works on the arrays directly instead of through get and set, so that all accumulators move
// along, also those beyond the second.
void ParticleSystemParticles::element_assign(size_t to, size_t from)
{
    forEachArray([=](auto& array) { array[to] = array[from]; });
}

void ParticleSystemParticles::element_swap(size_t i, size_t j)
{
    forEachArray([=](auto& array) { std::swap(array[i], array[j]); });
}

// The particle is taken by value because the contributions of the current step and the unemitted
// fractions are cleared before it is stored.
void ParticleSystemParticles::AddParticle(ParticleSystemParticle particle)
{
    particle.animatedVelocity = {};
    particle.emitAccumulator = {};
    array_resize(array_size() + 1);
    set(array_size() - 1, particle);
}

// Never resizes: surplus input is ignored, and particles beyond the end of the input stay as they
// are.
void ParticleSystemParticles::CopyFromArrayAOS(std::span<const ParticleSystemParticle> particles)
{
    for (size_t i = 0; i < std::min(particles.size(), array_size()); ++i)
        set(i, particles[i]);
}

void ParticleSystemParticles::CopyToArrayAOS(std::span<ParticleSystemParticle> particles) const
{
    for (size_t i = 0; i < std::min(particles.size(), array_size()); ++i)
        particles[i] = get(i);
}

}
