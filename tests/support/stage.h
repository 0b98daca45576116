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

    void SetUp() override;
    void TearDown() override;

    // Draws the scene as it stands and keeps the picture for pixel().
    void draw();

    // Of the last picture, y up.
    vestra::Color3B pixel(int x, int y) const;
    void save(const std::string& file) const { picture->savePng(file, false); } // for a look at it

    void advance(float seconds) { director->advance(seconds); }

    vestra::Director* director = nullptr;
    vestra::RefPtr<vestra::Scene> scene;
    vestra::RefPtr<vestra::Image> picture;
};
