// The particle presets, started as scenes start them.
#include "src/engine_ext/particles/particle_system_manager.h"
#include "src/engine_ext/particles/r_particle_system.h"
#include "src/kivutils/script_scene.h"
#include "src/quendo/script/bt_manger.h"
#include "src/quendo/script/zappet_bt_loader.h"
#include "tests/support/package.h"
#include "tests/support/stage.h"

#include <set>

namespace {

// Plays the presets of one scene in turn and checks that their emitters keep still before the
// start, give particles after it, and leave none behind at the end. For each preset the test
// collects the emitters by the name of their group root, runs the function of that name, then
// steps the director frame by frame. The presets share one scene and one particle manager, so what
// one leaves behind shows in the checks of the next.
class ParticlePresets : public Stage {
protected:
    std::set<RRP::RParticleSystem*> emittersOf(const std::string& preset) const
    {
        std::set<RRP::RParticleSystem*> emitters;
        // Returning false lets the search go on, so the set gets the emitters of the preset and
        // not just the first.
        scene->enumerateChildren("//.*", [&](vestra::Node* node) {
            auto* system = dynamic_cast<RRP::RParticleSystem*>(node);
            if (system && system->getTexture() && system->FindGroupRoot()->getName() == preset)
                emitters.insert(system);
            return false;
        });
        return emitters;
    }

    ContentPackage package;
};

TEST_F(ParticlePresets, waitForTheirBurstThenAllEmittersPlayAndEnd)
{
    tressil::zappetBtLoader::addMetaToKivLader();
    BTManger::getInstance()->startGame();
    const auto gallery = kivutils::ScriptScene::open(scene, "particles.quendo");
    ASSERT_TRUE(gallery);
    const auto hasParticles = [](RRP::RParticleSystem* system) { return system->GetParticleCount() > 0; };

    // The firework comes twice: its sub-emitters must work again. The sparkles never end, so they come last.
    for (const std::string preset :
        { "confetti", "confetti_rain", "star_burst", "coin_shower", "dust", "firework", "firework", "sparkles" }) {
        std::set<RRP::RParticleSystem*> unseen = emittersOf(preset);
        ASSERT_FALSE(unseen.empty()) << preset;
        EXPECT_TRUE(std::ranges::none_of(unseen, hasParticles)) << preset;
        gallery.run(preset);
        // 160 frames of 0.05 make 8 seconds, in which each emitter must be seen with particles at
        // least once.
        for (int frame = 0; frame < 8 * 20; ++frame) {
            director->runFrame(0.05f, vestra::Director::FrameEnd::Visited);
            if (preset == "dust" && frame == 0) {
                EXPECT_TRUE(std::ranges::none_of(unseen, hasParticles)) << "its timeline bursts later";
            }
            // An emitter leaves the set at its first particles, so it may burn out before the
            // others begin.
            std::erase_if(unseen, hasParticles);
        }
        EXPECT_TRUE(unseen.empty()) << preset;
        EXPECT_EQ(RRP::gParticleSystemManager().size() == 0, preset != "sparkles") << preset;
    }
}

}
