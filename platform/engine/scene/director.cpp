/*
 * Runs the game's frames and keeps the services they use. The runFrame without arguments measures
 * real time and passes it to the one that does the work, while advance feeds that one fixed steps
 * and shifts the clocks. A scene given to runScene waits in nextScene until a frame enters it.
 * Stopping and ending only set flags; a stopped loop turns runFrame into an early return.
 */
#include "platform/engine/scene/director.h"

#include "platform/base/clock.h"
#include "platform/base/errand.h"
#include "platform/base/log.h"
#include "platform/engine/action/action_manager.h"
#include "platform/engine/action/scheduler.h"
#include "platform/engine/file/lookup_memo.h"
#include "platform/engine/input/event_dispatcher.h"
#include "platform/engine/render/renderer.h"
#include "platform/engine/scene/gl_view.h"
#include "platform/engine/scene/scene.h"
#include "platform/engine/texture/texture_cache.h"

#include <thread>

namespace vestra {

namespace {

const std::thread::id engineThread = std::this_thread::get_id(); // the library is loaded on it

}

Director* Director::getInstance()
{
    static auto* director = new Director; // never destroyed: nodes may be, after main has returned
    return director;
}

Director::Director()
    : scheduler(std::make_unique<Scheduler>())
    , actions(std::make_unique<ActionManager>())
    , events(std::make_unique<EventDispatcher>())
    , renderer(std::make_unique<Renderer>())
    , textures(std::make_unique<TextureCache>())
{
}

void Director::setGLView(GLView* newView) { view = newView; }

Size Director::getWindowSize() const { return view ? view->getDesignResolutionSize() : Size(); }

// The same sum works both ways: at height 1170, y 100 becomes 1070, and 1070 becomes 100 again.
Vec2 Director::toGLPoint(Vec2 point) const { return { point.x, getWindowSize().height - point.y }; }

void Director::runScene(Scene* scene)
{
    if (runningScene || nextScene)
        os::log(os::LogError, "director", "a scene is running already");
    else
        nextScene = scene;
}

Scene* Director::getRunningScene() const { return runningScene; }

Scene* Director::getNextScene() const { return nextScene; }

void Director::stopLoop() { stopped = true; }

void Director::startLoop()
{
    stopped = false;
    // Without this the first frame after a pause could be handed the whole pause as its length.
    nextDeltaIsZero = true;
}

bool Director::isEngineThread() const { return std::this_thread::get_id() == engineThread; }

void Director::end(const std::string& reason)
{
    if (!reason.empty())
        os::log(os::LogInfo, "director", "end: " + reason);
    ending = true;
}

// --- Frames -----------------------------------------------------------------------------------------------------------

void Director::runFrame()
{
    const double now = os::clock::steadySeconds();
    // The first time, lastFrame is 0 and this is the clock's whole reading; nextDeltaIsZero starts
    // true and hides it.
    const double passed = now - lastFrame;
    lastFrame = now;
    runFrame(static_cast<float>(passed));
}

void Director::runFrame(float dt, FrameEnd frameEnd)
{
    if (stopped)
        return;
    os::Errand::awaitAll(); // In normal play there is nothing to wait for.
    deltaTime = std::exchange(nextDeltaIsZero, false) ? 0 : dt;
    ++frameCount;

    runQueuedFunctions(); // They may announce downloaded files, so the frame's memo begins after them.
    const LookupMemo memo;
    if (view)
        view->pollInput();
    if (stopped) // the game has gone to the background and saved its state
        return;
    if (nextScene) {
        // The scene moves over before onEnter, so code called from there already finds it as the
        // running scene.
        runningScene = std::exchange(nextScene, nullptr);
        runningScene->onEnter();
    }
    const float scaled = deltaTime * scheduler->getTimeScale();
    actions->update(scaled);
    scheduler->update(scaled);

    drawScene(frameEnd);
    if (view && frameEnd == FrameEnd::Shown)
        view->swapBuffers();
    ReleasePool::getInstance().clear();
}

void Director::drawScene(FrameEnd frameEnd)
{
    // A Visited frame still walks the scene and sends the event, but its render commands are
    // dropped.
    const bool drawn = view && frameEnd != FrameEnd::Visited;
    renderer->startFrame();
    if (drawn)
        view->clear();
    if (runningScene)
        runningScene->visit(renderer.get(), Mat4(), 0);
    if (drawn)
        renderer->render();
    else
        renderer->clear();
    events->dispatchCustomEvent("director_after_draw");
}

void Director::advance(float seconds, float step)
{
    // This frame enters a waiting scene and uses up nextDeltaIsZero, so no later step loses its
    // time.
    runFrame(0, FrameEnd::Visited);
    for (double left = seconds; left > 0;) {
        // With a step of 0.1, advancing 0.25 runs 0.1, 0.1 and a last 0.05.
        const bool last = left < step * 1.001; // what rounding leaves over is no frame of its own
        const float dt = last ? static_cast<float>(left) : step;
        left = last ? 0 : left - dt;
        os::clock::shift(dt);
        runFrame(dt, last ? FrameEnd::Shown : FrameEnd::Visited);
    }
}

void Director::reset()
{
    // The scene leaves and the pool empties while the old services still exist; only then are they
    // replaced.
    if (runningScene) {
        runningScene->onExit();
        runningScene->cleanup();
    }
    runningScene = nullptr;
    nextScene = nullptr;
    renderer->clear();
    ReleasePool::getInstance().clear();
    scheduler = std::make_unique<Scheduler>();
    actions = std::make_unique<ActionManager>();
    events = std::make_unique<EventDispatcher>();
    nextDeltaIsZero = true;
    stopped = ending = false;
}

}
