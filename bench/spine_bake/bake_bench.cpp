// A hundred baked bottles in a frame, up to what the renderer does with the triangles; and opening a file of a hundred
// animations. Takes the bottle from the content package, which must be built.

#include "platform/base/device.h"
#include "platform/engine/file/file_utils.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/scene/gl_view.h"
#include "platform/engine/texture/texture_cache.h"
#include "src/spine_bake/command_buff.h"
#include "src/spine_bake/kiv_bake_node.h"
#include "src/spine_bake/kiv_spine_bake_manage.h"

#include <benchmark/benchmark.h>
#include <cstdlib>
#include <filesystem>

using namespace vestra;

namespace {

void hundredBottles(benchmark::State& state)
{
    Director* director = Director::getInstance();
    if (!director->getGLView()) {
        setenv("SDL_VIDEODRIVER", "offscreen", 0);
        director->setGLView(GLView::create("bench"));
    }
    os::setAssetFolder(SOURCE_FOLDER "/build/content");
    RefVector<KivBakeNode> nodes;
    for (int i = 0; i < 100; ++i) {
        nodes.push_back(KivBakeNode::create());
        nodes.back()->setBakeDataFile("瓶子.rb");
        nodes.back()->setTexture(director->getTextureCache()->addImage("board.png"));
        nodes.back()->playAnimation("倒满", true);
        // Spreads the bottles over the first second of the animation: number 25 starts at 0.25 s,
        // so that a frame doesn't sample one single pose.
        nodes.back()->update(static_cast<float>(i) / 100);
        // Asked after the first update; a failure ends the benchmark before its first timed
        // iteration, though the remaining nodes are still made.
        if (!nodes.back()->animationIsInscreen())
            state.SkipWithError("no baked bottle in build/content");
    }
    ReleasePool::getInstance().clear();
    for (auto _ : state) {
        for (const auto& node : nodes) {
            node->update(1 / 60.f);
            node->draw(director->getRenderer(), Mat4(), 0);
        }
        director->getRenderer()->clear();
        // The command buffer is a singleton that lasts across iterations, so it is reset by hand
        // once the frame's nodes are drawn.
        CommandBuff::getInstance()->reset();
    }
}
BENCHMARK(hundredBottles)->Unit(benchmark::kMicrosecond);

void openHundredAnimations(benchmark::State& state)
{
    os::setAssetFolder(SOURCE_FOLDER "/build/content");
    // The manager may still hold files from an earlier benchmark; a new instance starts without
    // them.
    KivSpineBakeManage::destoryInstance();
    KivSpineBakeManage::getInstance()->loadAnimationFile("瓶子");
    const auto bottle = KivSpineBakeManage::getInstance()->getAnimateByName("瓶子", "倒满");
    if (!bottle) {
        state.SkipWithError("no baked bottle in build/content");
        return;
    }
    spine::KivBakeSpineIO::Animations hundred;
    // One animation goes in under a hundred names, "animation 0" to "animation 99", so the file
    // has the entries of a large one without needing other content.
    for (int i = 0; i < 100; ++i)
        hundred["animation " + std::to_string(i)] = bottle;
    const std::string folder = std::filesystem::temp_directory_path().string() + "/";
    // The process id keeps two runs at the same time from sharing a file. Loading takes this key
    // without ".rb", while writing takes the whole path.
    const std::string key = "bake_bench_" + std::to_string(getpid());
    spine::KivBakeSpineIO::getInstance()->write(folder + key + ".rb", hundred);
    for (auto _ : state) {
        // Without a new manager each time, later iterations could find the file already loaded and
        // measure no opening at all.
        KivSpineBakeManage::destoryInstance();
        KivSpineBakeManage::getInstance()->loadAnimationFile(key, folder);
        benchmark::DoNotOptimize(KivSpineBakeManage::getInstance()->getAnimateByName(key, "animation 50"));
    }
    // The early return above comes before the file is written, so this is the one place that has
    // to remove it.
    std::filesystem::remove(folder + key + ".rb");
}
BENCHMARK(openHundredAnimations)->Unit(benchmark::kMicrosecond);

}
