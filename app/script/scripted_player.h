// The finger, the keys and the time of a scripted run. Touches go through the real dispatch, and frames have a fixed length.
#pragma once

#include "platform/engine/input/event_dispatcher.h"
#include "platform/engine/scene/director.h"

#include <functional>
#include <stdexcept>

// Ends the script; the text says why the step could not be done.
struct StepFailure : std::runtime_error {
    using std::runtime_error::runtime_error;
};

class ScriptedPlayer {
public:
    static constexpr float patience = 10; // seconds of game time

    // `settle` runs before each frame and brings everything around the game to rest; false when that took too long.
    explicit ScriptedPlayer(std::function<bool()> settle) : settle(std::move(settle)) { }

    void begin(); // runs the game's first frame, unless it has run
    void runLongFrame(float seconds) { runFrame(seconds); } // as on a slow phone
    void wait(float seconds);
    void waitUntil(const std::function<bool()>& holds, const std::string& failure); // asked once before each frame
    bool comesTrue(const std::function<bool()>& holds); // the same, but false in place of a failure
    void skip(double seconds);

    void tap(vestra::Vec2 point);
    void drag(vestra::Vec2 from, vestra::Vec2 to, float seconds);
    void pressKey(vestra::KeyCode key);
    void type(const std::string& text);

    void takeScreenshot(const std::string& file);

    // When the first answers true, the frame is drawn and the second is called.
    std::function<bool()> wantsNextFrame;
    std::function<void()> onFrameDrawn;

private:
    void runFrame(float seconds, vestra::Director::FrameEnd end = vestra::Director::FrameEnd::Visited);
    void handOver(std::function<void()> input);
    void touch(vestra::EventDispatcher::TouchPhase phase, vestra::Vec2 point);

    const std::function<bool()> settle;
    vestra::Director& director = *vestra::Director::getInstance();
};
