// Fifty bottles whose liquid rises: the processor time of a frame, up to what the renderer does with the triangles.
// Takes the bottle from the content package, which must be built.

#include "platform/base/device.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/scene/gl_view.h"
#include "platform/skeleton/spine4.h"

#include <benchmark/benchmark.h>
#include <cstdlib>

using namespace vestra;

namespace {

// A figure divided by 50 gives the share of one bottle, since both benchmarks time a frame of all
// the nodes.
constexpr int count = 50;

struct Bottles {
    RefVector<spine4::SkeletonAnimation> nodes;

    // Runs at each call of a benchmark function, so the view is created just when the director has
    // none yet.
    explicit Bottles(benchmark::State& state)
    {
        Director* director = Director::getInstance();
        if (!director->getGLView()) {
            // The final 0 keeps a video driver that the environment already names.
            setenv("SDL_VIDEODRIVER", "offscreen", 0);
            director->setGLView(GLView::create("bench"));
        }
        os::setAssetFolder(SOURCE_FOLDER "/build/content");
        for (int i = 0; i < count; ++i) {
            nodes.push_back(spine4::SkeletonAnimation::createWithBinaryFile("瓶子.skel", "瓶子.atlas"));
            if (!nodes.back()->setAnimation(0, "倒满", true))
                state.SkipWithError("no bottle in build/content");
        }
        // The nodes outlive this, because the vector holds references of its own.
        ReleasePool::getInstance().clear();
    }

    void update()
    {
        for (const auto& node : nodes)
            node->update(1 / 60.f);
    }
};

void update(benchmark::State& state)
{
    Bottles bottles(state);
    for (auto _ : state)
        bottles.update();
}
BENCHMARK(update)->Unit(benchmark::kMicrosecond);

void updateAndFillTriangles(benchmark::State& state)
{
    Bottles bottles(state);
    Renderer* renderer = Director::getInstance()->getRenderer();
    // Argument 0 leaves the matrix unrotated and 1 turns it by 0.5 about the z axis, so the two
    // runs show what a rotated placement costs.
    const float tilt = state.range(0) ? 0.5f : 0;
    Mat4 place = Mat4::rotation(Quaternion::fromAxisAngle({ 0, 0, 1 }, tilt));
    for (auto _ : state) {
        bottles.update();
        for (const auto& node : bottles.nodes)
            node->draw(renderer, place, 0);
        // Clearing in the loop lets every iteration start alike, and its cost is part of the
        // figure.
        renderer->clear();
    }
}
BENCHMARK(updateAndFillTriangles)->Arg(0)->Arg(1)->ArgName("tilted")->Unit(benchmark::kMicrosecond);

}
