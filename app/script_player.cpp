/*
 * Reads a script into a list of steps, checks each line as it is read, and then plays the list
 * against the running game. Load must come first: play picks numbers and names by index and relies
 * on the check for their count. Time passes only in fixed frames, with the clock moved by the same
 * amount before each. Taps, drags and keys dispatch their events directly, between frames, and let
 * a frame follow so that the game can respond.
 */
#include "app/script_player.h"

#include "platform/base/clock.h"
#include "platform/engine/input/event_dispatcher.h"
#include "platform/engine/scene/application.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/scene/gl_view.h"
#include "platform/engine/texture/image.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <fstream>
#include <map>
#include <sstream>

using namespace vestra;

namespace {

constexpr float frame = 1 / 60.f;

// How many numbers and how many other words a verb takes, exactly.
struct Form {
    size_t numbers, texts;
};

const std::map<std::string, Form> forms {
    { "tap", { 2, 0 } },
    { "drag", { 5, 0 } },
    { "key", { 0, 1 } },
    { "wait", { 1, 0 } },
    { "screenshot", { 0, 1 } },
    { "background", { 0, 0 } },
    { "foreground", { 0, 0 } },
    { "quit", { 0, 0 } },
};

const std::map<std::string, KeyCode> namedKeys {
    { "back", KeyCode::Back },
    { "escape", KeyCode::Escape },
    { "return", KeyCode::Return },
    { "menu", KeyCode::Menu },
    { "left", KeyCode::LeftArrow },
    { "right", KeyCode::RightArrow },
    { "up", KeyCode::UpArrow },
    { "down", KeyCode::DownArrow },
};

KeyCode keyNamed(const std::string& name)
{
    // Takes either case and counts on the letters following one another in KeyCode: "C" becomes
    // "c", which is 2 after A. The cast is needed because isalpha is undefined for negative
    // characters. Longer names must match the table in lower case.
    if (name.size() == 1 && std::isalpha(static_cast<unsigned char>(name[0])))
        return static_cast<KeyCode>(static_cast<int>(KeyCode::A) + std::tolower(name[0]) - 'a');
    auto found = namedKeys.find(name);
    // None stands for an unknown name, and the check of a step relies on it.
    return found != namedKeys.end() ? found->second : KeyCode::None;
}

void runFrames(float seconds)
{
    // Rounds, but runs at least one frame, so "wait 0" still lets the game move on.
    for (int left = std::max(1, static_cast<int>(std::lround(seconds / frame))); left > 0; --left) {
        os::clock::shift(frame);
        Director::getInstance()->runFrame(frame);
    }
}

void touch(EventDispatcher::TouchPhase phase, Vec2 point)
{
    constexpr int64_t finger = 0;
    Director::getInstance()->getEventDispatcher()->dispatchTouches(phase, 1, &finger, &point);
    runFrames(frame);
}

void drag(Vec2 from, Vec2 to, float seconds)
{
    touch(EventDispatcher::TouchPhase::Began, from);
    // At least one move is made, so the division below never meets zero, and the last move lands
    // exactly on `to`. A drag of 0 seconds is a start, one move and an end.
    const int moves = std::max(1, static_cast<int>(seconds / frame));
    for (int i = 1; i <= moves; ++i)
        touch(EventDispatcher::TouchPhase::Moved, from.lerp(to, static_cast<float>(i) / static_cast<float>(moves)));
    touch(EventDispatcher::TouchPhase::Ended, to);
}

void press(const std::string& name)
{
    EventDispatcher* events = Director::getInstance()->getEventDispatcher();
    events->dispatchKey(keyNamed(name), true);
    // The game sees the key held for one frame; the release is taken in by whatever frame comes
    // next.
    runFrames(frame);
    events->dispatchKey(keyNamed(name), false);
}

bool takeScreenshot(const std::string& file)
{
    Director* director = Director::getInstance();
    // No time passes in this frame, so taking a picture does not shift the steps after it.
    director->runFrame(0, Director::FrameEnd::Drawn);
    return director->getGLView()->capture()->savePng(file, false);
}

}

std::string ScriptPlayer::Step::check() const
{
    auto form = forms.find(verb);
    if (form == forms.end())
        return "unknown step " + verb;
    const auto [count, names] = form->second;
    // "tap 5" gives "tap takes 2 numbers", and "key 5" gives "key takes a name", since 5 was read
    // as a number.
    if (numbers.size() != count || texts.size() != names)
        return verb + " takes " + (names > 0 ? "a name" : count > 0 ? std::to_string(count) + " numbers" : "nothing");
    // Unknown keys are refused here, so play never dispatches None.
    return verb == "key" && keyNamed(texts[0]) == KeyCode::None ? "unknown key " + texts[0] : "";
}

std::string ScriptPlayer::load(const std::filesystem::path& file)
{
    std::ifstream stream(file);
    std::string line;
    for (int number = 1; std::getline(stream, line); ++number) {
        std::istringstream words(line);
        Step step;
        // Blank lines and comments make no step, yet the loop counts them, which keeps the
        // reported line numbers right.
        if (!(words >> step.verb) || step.verb[0] == '#')
            continue;
        for (std::string word; words >> word && word[0] != '#';) {
            char* end = nullptr;
            const float value = std::strtof(word.c_str(), &end);
            // A number must fill the whole word and be finite. "10px" and "inf" become texts, so
            // "wait inf" is refused for its missing number and cannot run without end.
            if (*end == '\0' && std::isfinite(value))
                step.numbers.push_back(value);
            else
                step.texts.push_back(word);
        }
        // Stops at the first bad line. The steps before it stay in the list, so play should follow
        // only an empty answer.
        if (std::string problem = step.check(); !problem.empty())
            return file.string() + ":" + std::to_string(number) + ": " + problem;
        steps.push_back(step);
    }
    return {};
}

bool ScriptPlayer::play()
{
    bool good = true;
    Director* director = Director::getInstance();
    Application* application = Application::getInstance();
    // Gives the game its first frame before any step touches it.
    director->runFrame(0);
    for (const Step& step : steps) {
        const auto& n = step.numbers;
        // Both ways out, like the end of the list, lead to the close below.
        if (director->isEnding() || step.verb == "quit")
            break;
        if (step.verb == "tap") {
            touch(EventDispatcher::TouchPhase::Began, { n[0], n[1] });
            touch(EventDispatcher::TouchPhase::Ended, { n[0], n[1] });
        } else if (step.verb == "drag")
            drag({ n[0], n[1] }, { n[2], n[3] }, n[4]);
        else if (step.verb == "key")
            press(step.texts[0]);
        else if (step.verb == "wait")
            runFrames(n[0]);
        else if (step.verb == "screenshot")
            good &= takeScreenshot(step.texts[0]);
        else if (step.verb == "background")
            application->enterBackground();
        else if (step.verb == "foreground")
            application->enterForeground();
    }
    // A picture that failed does not stop the script; it only turns the result false.
    application->close();
    return good;
}
