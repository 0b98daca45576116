#include "app/script/scripted_player.h"

#include "app/script/game_input.h"
#include "platform/base/clock.h"
#include "platform/engine/input/text_input.h"
#include "platform/engine/scene/gl_view.h"
#include "platform/engine/texture/image.h"

#include <algorithm>
#include <cmath>

namespace {

using TouchPhase = vestra::EventDispatcher::TouchPhase;

constexpr float frameSeconds = 1 / 60.f;

long framesIn(float seconds) { return std::max(1L, std::lround(seconds / frameSeconds)); }

void asInput(const std::function<void()>& handOver)
{
    const GameInput input;
    handOver();
}

}

// --- Time -------------------------------------------------------------------------------------------------------------

void ScriptedPlayer::begin()
{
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
    os::clock::shift(seconds);
    runFrame(frameSeconds);
}

void ScriptedPlayer::runFrame(float seconds, vestra::Director::FrameEnd end)
{
    if (!settle())
        throw StepFailure("work on another thread has not ended in ten seconds");
    os::clock::shift(seconds);
    const bool isWanted = wantsNextFrame && !director.isLoopStopped() && wantsNextFrame();
    director.runFrame(seconds, isWanted ? vestra::Director::FrameEnd::Drawn : end);
    if (isWanted)
        onFrameDrawn();
}

// --- Input ------------------------------------------------------------------------------------------------------------

void ScriptedPlayer::tap(vestra::Vec2 point)
{
    touch(TouchPhase::Began, point);
    touch(TouchPhase::Ended, point);
}

void ScriptedPlayer::drag(vestra::Vec2 from, vestra::Vec2 to, float seconds)
{
    touch(TouchPhase::Began, from);
    const long moves = framesIn(seconds);
    for (long i = 1; i <= moves; ++i)
        touch(TouchPhase::Moved, from.lerp(to, static_cast<float>(i) / static_cast<float>(moves)));
    touch(TouchPhase::Ended, to);
}

void ScriptedPlayer::touch(TouchPhase phase, vestra::Vec2 point)
{
    constexpr int64_t finger = 0;
    asInput([&] { director.getEventDispatcher()->dispatchTouches(phase, 1, &finger, &point); });
    runFrame(frameSeconds);
}

void ScriptedPlayer::pressKey(vestra::KeyCode key)
{
    vestra::TextInputReceiver* editBox = director.getGLView()->getTextInputReceiver();
    if (editBox && key == vestra::KeyCode::Return) {
        asInput([&] { editBox->returnPressed(); });
        return runFrame(frameSeconds);
    }
    for (bool pressed : { true, false }) {
        asInput([&] { director.getEventDispatcher()->dispatchKey(key, pressed); });
        runFrame(frameSeconds);
    }
}

void ScriptedPlayer::type(const std::string& text)
{
    const vestra::GLView* view = director.getGLView();
    waitUntil([view] { return view->getTextInputReceiver(); }, "no edit box is open");
    asInput([&] { view->getTextInputReceiver()->insertText(text); });
    runFrame(frameSeconds);
}

// --- Pictures ---------------------------------------------------------------------------------------------------------

void ScriptedPlayer::takeScreenshot(const std::string& file)
{
    if (director.isLoopStopped())
        throw StepFailure("the game draws nothing in the background");
    runFrame(0, vestra::Director::FrameEnd::Drawn);
    if (!director.getGLView()->capture()->savePng(file, false))
        throw StepFailure("the file cannot be written");
}
