// Runs the frames and owns the engine's services: scheduler, actions, events, renderer, textures and the running scene.
//
// One frame: time; functions queued for the engine thread; input; actions, per-frame updates, timers; drawing, then the
// event "director_after_draw"; the release pool.
#pragma once

#include "platform/engine/object/matrix.h"
#include "platform/engine/object/ref.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace vestra {

class ActionManager;
class EventDispatcher;
class GLView;
class Renderer;
class Scene;
class Scheduler;
class TextureCache;

class Director {
public:
    static Director* getInstance(); // Created on first use, which may be while the program loads.

    void setGLView(GLView* view);
    GLView* getGLView() const { return view; }
    Size getWindowSize() const; // the design size
    Size getVisibleSize() const { return getWindowSize(); }
    Vec2 getVisibleOrigin() const { return {}; }
    float getContentScaleFactor() const { return 1; }
    Vec2 toGLPoint(Vec2 point) const; // turns y up

    void runScene(Scene* scene); // once
    Scene* getRunningScene() const; // null before
    Scene* getNextScene() const; // given but not yet entered

    Scheduler* getScheduler() const { return scheduler.get(); }
    ActionManager* getActionManager() const { return actions.get(); }
    EventDispatcher* getEventDispatcher() const { return events.get(); }
    Renderer* getRenderer() const { return renderer.get(); }
    TextureCache* getTextureCache() const { return textures.get(); }

    void pushMatrix() { matrices.push_back(matrices.back()); }
    void popMatrix() { matrices.pop_back(); }
    void loadMatrix(const Mat4& matrix) { matrices.back() = matrix; }
    const Mat4& getMatrix() const { return matrices.back(); }

    // --- Time -----------------------------------------------------------------------------------------------------
    void setFrameInterval(float seconds) { frameInterval = seconds; }
    float getFrameInterval() const { return frameInterval; }
    float getDeltaTime() const { return deltaTime; } // real seconds since the last frame, not scaled
    uint64_t getFrameCount() const { return frameCount; }
    void zeroNextDelta() { nextDeltaIsZero = true; }
    void stopLoop(); // Stops all frames, and so timers, actions and queued functions. The missed time is not made up afterwards.
    void startLoop();
    bool isLoopStopped() const { return stopped; }

    enum class FrameEnd { Visited, Drawn, Shown };
    void runFrame(); // The host calls this to run a frame with the real elapsed time.
    void runFrame(float dt, FrameEnd end = FrameEnd::Shown); // a frame of a given length
    void advance(float seconds, float step = 1 / 60.f); // for tests: frames without waiting, clocks included; the last is drawn

    void end(const std::string& reason = {}); // closes the application after the current frame
    bool isEnding() const { return ending; }
    bool isEngineThread() const; // any thread may ask
    void reset(); // for tests: drops the scene, all timers, actions and listeners

private:
    Director();
    void drawScene(FrameEnd end);

    std::unique_ptr<Scheduler> scheduler;
    std::unique_ptr<ActionManager> actions;
    std::unique_ptr<EventDispatcher> events;
    std::unique_ptr<Renderer> renderer;
    std::unique_ptr<TextureCache> textures;
    RefPtr<GLView> view;
    RefPtr<Scene> runningScene, nextScene;
    std::vector<Mat4> matrices { Mat4() };

    float frameInterval = 1 / 60.f;
    float deltaTime = 0;
    double lastFrame = 0;
    uint64_t frameCount = 0;
    bool nextDeltaIsZero = true;
    bool stopped = false;
    bool ending = false;
};

}
