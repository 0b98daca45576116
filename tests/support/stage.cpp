/*
 * Creates the GL view once and keeps it for the later tests of the process, while scene and clock
 * start afresh. draw() must run before pixel().
 */
#include "tests/support/stage.h"

void Stage::SetUp()
{
    using namespace vestra;
    director = Director::getInstance();
    if (!director->getGLView()) {
        // The 0 keeps a driver that the environment already names.
        setenv("SDL_VIDEODRIVER", "offscreen", 0);
        setenv("VESTRA_SCREEN", (std::to_string(width) + "x" + std::to_string(height)).c_str(), 1);
        director->setGLView(GLView::create("test"));
        ASSERT_TRUE(director->getGLView()) << "no OpenGL ES context";
    }
    scene = Scene::create();
    director->runScene(scene);
    director->runFrame(0, Director::FrameEnd::Visited);
}

void Stage::TearDown()
{
    scene = nullptr;
    director->reset();
    os::clock::reset();
}

void Stage::draw()
{
    director->runFrame(0, vestra::Director::FrameEnd::Drawn);
    picture = director->getGLView()->capture();
}

vestra::Color3B Stage::pixel(int x, int y) const
{
    // Rows run from the top with four bytes a pixel, so (0, 0) begins at 599 * 400 * 4 = 958400.
    const uint8_t* bytes = picture->getData() + (static_cast<size_t>(height - 1 - y) * width + x) * 4;
    return { bytes[0], bytes[1], bytes[2] };
}
