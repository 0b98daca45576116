// What the window system does to the game's window.
#include "platform/engine/action/scheduler.h"
#include "platform/engine/scene/application.h"
#include "tests/support/touch_stage.h"

#include <SDL2/SDL.h>

using namespace vestra;

namespace {

// SDL events go into SDL's own queue and reach the engine with the next frame, so a test sends an
// event, runs a frame and then looks at what came of it.
class GameWindow : public TouchStage {
protected:
    // SDL_PushEvent copies the event, so the address of a parameter will do. It gives 1 for a
    // queued event, 0 for a filtered one and a negative number for an error.
    static void send(SDL_Event event) { ASSERT_EQ(SDL_PushEvent(&event), 1); }
    static void change(uint8_t what) { send({ .window = { .type = SDL_WINDOWEVENT, .event = what } }); }

    void TearDown() override
    {
        // A test may have resized the window. The old size comes back, and a frame runs with it,
        // while the stage still stands.
        SDL_SetWindowSize(SDL_GL_GetCurrentWindow(), width, height);
        frame(0);
        TouchStage::TearDown();
    }
};

TEST_F(GameWindow, escapeIsTheBackKey)
{
    KeyCode pressed = KeyCode::None;
    auto* keys = KeyboardListener::create();
    keys->onKeyPressed = [&](KeyCode key, Event*) { pressed = key; };
    director->getEventDispatcher()->addListener(keys, 1);
    send({ .key = { .type = SDL_KEYDOWN, .keysym = { .sym = SDLK_ESCAPE } } });
    frame(0);
    EXPECT_EQ(pressed, KeyCode::Back);
}

TEST_F(GameWindow, aWiderOneHasTheGameInItsMiddle)
{
    Vec2 touched;
    auto* touches = TouchListener::create();
    // The comma stores the location first and then returns false, so the touch is noted but not
    // claimed.
    touches->onTouchBegan = [&](Touch* touch, Event*) { return touched = touch->getLocation(), false; };
    director->getEventDispatcher()->addListener(touches, 1);

    GLView* view = director->getGLView();
    SDL_SetWindowSize(SDL_GL_GetCurrentWindow(), 2000, 2 * height);
    // The height sets the scale to 2. The game is then 800 wide in a window of 2000, which leaves
    // (2000 - 800) / 2 = 600 on either side.
    EXPECT_EQ(view->getViewPort(), Rect(600, 0, 2 * width, 2 * height));

    const intptr_t finger = 0;
    const float x = 620, y = 40;
    view->touchesBegan(1, &finger, &x, &y);
    // 620 lies 20 pixels inside the game, which is 10 at scale 2. The 40 counts from the top,
    // while the game's y grows upwards.
    EXPECT_EQ(touched, Vec2(10, height - 20));

    view->setScissor({ 10, 20, 30, 40 });
    EXPECT_EQ(view->getScissor(), Rect(10, 20, 30, 40));
}

TEST_F(GameWindow, aMinimisedOneRunsNoFramesUntilItIsBack)
{
    struct Game : Application {
        bool onLaunch() override { return true; }
        void onBackground() override { life += "background "; }
        void onForeground() override { life += "foreground "; }
        std::string life;
    } game;
    scene->schedule([&](float) { game.life += "frame "; }, 0, "frames");
    advance(0.1f);
    // Drops the frames noted so far, so the text holds what happens inside run().
    game.life.clear();

    int round = 0;
    game.run([&] {
        os::clock::shift(0.1);
        if (++round == 1)
            change(SDL_WINDOWEVENT_MINIMIZED);
        else if (round == 4)
            change(SDL_WINDOWEVENT_RESTORED);
        else if (round == 5)
            director->end();
    });
    // Rounds 2 and 3 add nothing although the clock moves on. The restoring in round 4 brings the
    // foreground call and one frame, and the end in round 5 brings the last background call.
    EXPECT_EQ(game.life, "background foreground frame background ");
}

}
