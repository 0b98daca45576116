// 10,000 moving and turning sprites of one sheet: the processor time of a frame up to the calls to OpenGL.

#include "platform/engine/draw/sprite.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/scene/gl_view.h"
#include "platform/engine/scene/scene.h"
#include "tests/engine/draw/pictures.h"

#include <benchmark/benchmark.h>
#include <cstdlib>

using namespace vestra;

namespace {

constexpr int count = 10000;

// The plain pointers in sprites are valid only while the scene keeps its children, so both live in
// one struct.
struct Crowd {
    RefPtr<Scene> scene;
    std::vector<Sprite*> sprites;

    Crowd()
    {
        Director* director = Director::getInstance();
        if (!director->getGLView()) {
            // The last argument, 0, keeps a driver that the environment already names.
            setenv("SDL_VIDEODRIVER", "offscreen", 0);
            director->setGLView(GLView::create("bench"));
        }
        scene = Scene::create();
        RefPtr<Texture2D> sheet = quarters(64, 64);
        for (int i = 0; i < count; ++i) {
            // The sprites take four parts of the sheet in turn, at x = 0, 16, 32 and 48: sprite 6
            // gets 6 % 4 * 16 = 32.
            const Rect part(static_cast<float>(i % 4 * 16), 0, 16, 16);
            Sprite* sprite = Sprite::createWithSpriteFrame(SpriteFrame::create(sheet, part));
            scene->addChild(sprite);
            sprites.push_back(sprite);
        }
        // This comes after the loop, when the scene has all its children.
        ReleasePool::getInstance().clear();
    }

    void move(int frame)
    {
        for (int i = 0; i < count; ++i) {
            // The factors spread the sprites over 500 by 1100 points. Sprite 100 in frame 1 stands
            // at 701 % 500 = 201 and 1301 % 1100 = 201.
            sprites[i]->setPosition(static_cast<float>((i * 7 + frame) % 500), static_cast<float>((i * 13 + frame) % 1100));
            sprites[i]->setRotation(static_cast<float>(i + frame));
        }
    }
};

void movingSprites(benchmark::State& state)
{
    Crowd crowd;
    Renderer* renderer = Director::getInstance()->getRenderer();
    int frame = 0;
    for (auto _ : state) {
        crowd.move(++frame);
        renderer->startFrame();
        crowd.scene->visit(renderer, Mat4(), 0);
        renderer->render();
        // All sprites share one sheet, so a second batch would mean that the time is no longer
        // that of batched drawing.
        if (renderer->getDrawnBatches() != 1)
            state.SkipWithError("more than one draw call");
    }
}
BENCHMARK(movingSprites)->Unit(benchmark::kMillisecond);

}
