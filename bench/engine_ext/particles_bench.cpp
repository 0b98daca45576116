// 10,000 living particles with force, velocity limit, rotation, and size and colour over their lifetime.

#include "platform/engine/scene/director.h"
#include "src/engine_ext/particles/particle_system_manager.h"
#include "src/engine_ext/particles/r_particle_system.h"
#include "tests/engine_ext/particles/values.h"

#include <benchmark/benchmark.h>
#include <cstdlib>

namespace {

// Raised by the operator new below. Reading it before and after a frame tells how often that frame
// has allocated.
size_t allocations = 0;

}

// Replaces the global operator for the whole program; the standard array form ends here too. The
// memory comes from malloc, so both forms of delete must hand it to free.
[[gnu::noinline]] void* operator new(size_t size)
{
    ++allocations;
    return std::malloc(size);
}
[[gnu::noinline]] void operator delete(void* memory) noexcept { std::free(memory); }
[[gnu::noinline]] void operator delete(void* memory, size_t) noexcept { std::free(memory); }

namespace {

using namespace RRP;

// Sets up one system, warms it up and then measures frames that simulate first and call draw
// afterwards. The caller decides with draw what is measured on top of the update.
template <typename Draw> void runFountain(benchmark::State& state, Draw draw)
{
    // At 5200 particles a second and a mean lifetime of 2 s, about 10,400 would live at once, so
    // the limit of 10,000 is what holds their number steady.
    const std::pair<const char*, PropertyData> properties[] = {
        { "EmissionModuleRate", constant(5200) },
        { "InitialModuleMaxNumParticles", 10000 },
        { "InitialModuleLifetime", between(1.5f, 2.5f) },
        { "InitialModuleSpeed", between(2, 8) },
        { "RendererScale", 50.f },
        { "ForceModuleEnabled", true },
        { "ForceModuleXCurve", between(-1, 1) },
        { "ForceModuleYCurve", between(-5, -3) },
        { "ForceModuleZCurve", between(0, 0) },
        { "ClampVelocityModuleEnabled", true },
        { "ClampVelocityModuleMagnitude", constant(5) },
        { "ClampVelocityModuleDampen", 0.2f },
        { "ClampVelocityModuleDrag", constant(0) },
        { "RotationModuleEnabled", true },
        { "RotationModuleRate", between(-180, 180) },
        { "SizeModuleEnabled", true },
        { "SizeModuleCurve", through({ { 0, 0 }, { 0.2f, 1 }, { 1, 0 } }) },
        { "ColorModuleEnabled", true },
        { "ColorModuleGradient", fade({ 255, 200, 0 }, { 255, 0, 80 }, 0) },
    };
    const auto system = vestra::makeRef<RParticleSystem>();
    for (const auto& [name, data] : properties)
        system->setProperty(name, data);
    system->AwakeFromLoad();

    const auto frame = [&] {
        gParticleSystemManager().BeginUpdateAll(1 / 60.f);
        gParticleSystemManager().EndUpdateAll();
        draw(*system);
    };
    // 300 frames of 1/60 s are 5 s, twice the longest lifetime of 2.5 s. By then the first
    // particles have been replaced, and containers have had time to grow.
    for (int warmUp = 0; warmUp < 300; ++warmUp)
        frame();
    size_t allocated = 0;
    for (auto _ : state) {
        // Only the frame lies between the two readings, so allocations of the benchmark library
        // are not counted.
        const size_t before = allocations;
        frame();
        allocated += allocations - before;
    }
    state.counters["particles"] = static_cast<double>(system->GetParticleCount());
    if (allocated > 0)
        state.SkipWithError("a steady frame allocates");
}

void simulatedParticles(benchmark::State& state)
{
    // Made once outside the lambda, so that the frames share it and its memory can be used again.
    ParticleSystemParticlesTempData looks;
    runFountain(state, [&](RParticleSystem& system) { system.UpdateModulesNonIncremental(looks); });
}
BENCHMARK(simulatedParticles)->Unit(benchmark::kMillisecond);

void particlesWithVertices(benchmark::State& state)
{
    // DoNotOptimize keeps the compiler from dropping a result that nobody reads.
    runFountain(state, [](RParticleSystem& system) { benchmark::DoNotOptimize(system.getRenderer().Render(system)); });
}
BENCHMARK(particlesWithVertices)->Unit(benchmark::kMillisecond);

}
