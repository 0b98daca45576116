/*
 * Drives the game frame by frame in place of its main loop. Waiting, touches, keys and typed text
 * all end in runFrame, which first lets outside work settle, then moves the clock, then runs the
 * director. Input is queued for the engine thread and a frame is run at once to take it in, so
 * each call returns with its input handled. What cannot be done is thrown as a StepFailure.
 */
#include "app/script/scripted_player.h"

#include "platform/base/clock.h"
#include "platform/engine/action/scheduler.h"
#include "platform/engine/input/text_input.h"
#include "platform/engine/scene/gl_view.h"
#include "platform/engine/texture/image.h"

#include <algorithm>
#include <cmath>

namespace {

using TouchPhase = vestra::EventDispatcher::TouchPhase;

constexpr float frameSeconds = 1 / 60.f;

// Rounds to the nearest frame, but gives at least one: 0.5 s is 30 frames, and 0 s is 1.
long framesIn(float seconds) { return std::max(1L, std::lround(seconds / frameSeconds)); }

}

// --- Time -------------------------------------------------------------------------------------------------------------

void ScriptedPlayer::begin()
{
    // The first frame takes no time, so the clock stands where it was.
    if (director.getFrameCount() == 0)
        runFrame(0);
}

void ScriptedPlayer::wait(float seconds)
{
    for (long left = framesIn(seconds); left > 0 && !director.isEnding(); --left)
        runFrame(frameSeconds);
}

void ScriptedPlayer::waitUntil(const std::function<bool()>& holds, const std::string& failure)
{
    if (!comesTrue(holds))
        throw StepFailure(failure);
}

bool ScriptedPlayer::comesTrue(const std::function<bool()>& holds)
{
    // Ten seconds are 600 frames, and the condition is asked once more after the last. It is asked
    // before the check for the end, so a condition that the ending itself fulfils still counts.
    for (long left = framesIn(patience); !holds(); --left) {
        if (left == 0)
            return false;
        if (director.isEnding())
            throw StepFailure("the game has ended");
        runFrame(frameSeconds);
    }
    return true;
}

void ScriptedPlayer::skip(double seconds)
{
    // The clock jumps, but the frame that follows is told of a sixtieth of a second only.
    os::clock::shift(seconds);
    runFrame(frameSeconds);
}

void ScriptedPlayer::runFrame(float seconds, vestra::Director::FrameEnd end)
{
    if (!settle())
        throw StepFailure("work on another thread has not ended in ten seconds");
    os::clock::shift(seconds);
    // Asked after settling and right before the frame, so a caller that starts a stopwatch here
    // does not time the wait. If it can answer true, onFrameDrawn must be set as well, since
    // calling an empty function throws.
    const bool isWanted = wantsNextFrame && !director.isLoopStopped() && wantsNextFrame();
    director.runFrame(seconds, isWanted ? vestra::Director::FrameEnd::Drawn : end);
    if (isWanted)
        onFrameDrawn();
}

// --- Input ------------------------------------------------------------------------------------------------------------

// Inside a frame, as it comes from a person.
void ScriptedPlayer::handOver(std::function<void()> input)
{
    vestra::runOnEngineThread(std::move(input));
    runFrame(frameSeconds);
}

void ScriptedPlayer::tap(vestra::Vec2 point)
{
    touch(TouchPhase::Began, point);
    touch(TouchPhase::Ended, point);
}

void ScriptedPlayer::drag(vestra::Vec2 from, vestra::Vec2 to, float seconds)
{
    touch(TouchPhase::Began, from);
    const long moves = framesIn(seconds);
    // Counts from 1, so the last move lands exactly on `to`. Half a second makes 30 moves, and 32
    // frames with both ends.
    for (long i = 1; i <= moves; ++i)
        touch(TouchPhase::Moved, from.lerp(to, static_cast<float>(i) / static_cast<float>(moves)));
    touch(TouchPhase::Ended, to);
}

void ScriptedPlayer::touch(TouchPhase phase, vestra::Vec2 point)
{
    handOver([this, phase, point] {
        constexpr int64_t finger = 0;
        director.getEventDispatcher()->dispatchTouches(phase, 1, &finger, &point);
    });
}

void ScriptedPlayer::pressKey(vestra::KeyCode key)
{
    // With an edit box open, Return goes to the box and not to the key dispatch. Other keys, and
    // Return without a box, are pressed and released in two separate frames.
    const vestra::GLView* view = director.getGLView();
    if (view->getTextInputReceiver() && key == vestra::KeyCode::Return)
        return handOver([view] {
            if (vestra::TextInputReceiver* editBox = view->getTextInputReceiver()) // The frame may have closed it.
                editBox->returnPressed();
        });
    for (bool pressed : { true, false })
        handOver([this, key, pressed] { director.getEventDispatcher()->dispatchKey(key, pressed); });
}

void ScriptedPlayer::type(const std::string& text)
{
    const vestra::GLView* view = director.getGLView();
    waitUntil([view] { return view->getTextInputReceiver(); }, "no edit box is open");
    handOver([view, text] {
        if (vestra::TextInputReceiver* editBox = view->getTextInputReceiver())
            editBox->insertText(text);
    });
}

// --- Pictures ---------------------------------------------------------------------------------------------------------

void ScriptedPlayer::takeScreenshot(const std::string& file)
{
    if (director.isLoopStopped())
        throw StepFailure("the game draws nothing in the background");
    // Frames end at Visited by default, so the picture needs one that is drawn. It takes no game
    // time.
    runFrame(0, vestra::Director::FrameEnd::Drawn);
    if (!director.getGLView()->capture()->savePng(file, false))
        throw StepFailure("the file cannot be written");
}
