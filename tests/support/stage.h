// A stage for tests: a real OpenGL ES context without a display, a fresh scene for every test, and its pixels.
#pragma once

#include "platform/base/clock.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/scene/gl_view.h"
#include "platform/engine/scene/scene.h"
#include "platform/engine/texture/image.h"

#include <cstdlib>
#include <gtest/gtest.h>

class Stage : public testing::Test {
protected:
    // One point is one pixel.
    static constexpr int width = 400, height = 600;

    void SetUp() override
    {
        using namespace vestra;
        director = Director::getInstance();
        if (!director->getGLView()) {
            setenv("SDL_VIDEODRIVER", "offscreen", 0);
            setenv("VESTRA_SCREEN", (std::to_string(width) + "x" + std::to_string(height)).c_str(), 1);
            director->setGLView(GLView::create("test"));
            ASSERT_TRUE(director->getGLView()) << "no OpenGL ES context";
        }
        scene = Scene::create();
        director->runScene(scene);
        director->runFrame(0, Director::FrameEnd::Visited);
    }

    void TearDown() override
    {
        scene = nullptr;
        director->reset();
        os::clock::reset();
    }

    // Draws the scene as it stands and keeps the picture for pixel().
    void draw()
    {
        director->runFrame(0, vestra::Director::FrameEnd::Drawn);
        picture = director->getGLView()->capture();
    }

    // Of the last picture, y up.
    vestra::Color3B pixel(int x, int y) const
    {
        const uint8_t* bytes = picture->getData() + (static_cast<size_t>(height - 1 - y) * width + x) * 4;
        return { bytes[0], bytes[1], bytes[2] };
    }

    void save(const std::string& file) const { picture->savePng(file, false); } // for a look at it

    void advance(float seconds) { director->advance(seconds); }

    vestra::Director* director = nullptr;
    vestra::RefPtr<vestra::Scene> scene;
    vestra::RefPtr<vestra::Image> picture;
};
