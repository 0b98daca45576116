#include "app/script/script.h"

#include "app/script/board_steps.h"
#include "app/script/screen_steps.h"
#include "app/script/scripted_player.h"
#include "platform/engine/scene/application.h"
#include "platform/engine/scene/director.h"

#include <algorithm>
#include <fstream>
#include <map>
#include <sstream>

namespace {

using Step = Script::Step;
using vestra::KeyCode;

KeyCode keyNamed(const std::string& name)
{
    static const std::map<std::string, KeyCode> namedKeys {
        { "back", KeyCode::Back },
        { "escape", KeyCode::Back },
        { "return", KeyCode::Return },
        { "menu", KeyCode::Menu },
        { "left", KeyCode::LeftArrow },
        { "right", KeyCode::RightArrow },
        { "up", KeyCode::UpArrow },
        { "down", KeyCode::DownArrow },
    };
    if (name.size() == 1 && std::isalpha(static_cast<unsigned char>(name[0])))
        return static_cast<KeyCode>(static_cast<int>(KeyCode::A) + std::tolower(name[0]) - 'a');
    const auto found = namedKeys.find(name);
    return found != namedKeys.end() ? found->second : KeyCode::None;
}

enum class Takes { Nothing, Text, File, Key, Seconds, Point, Drag };

struct Verb {
    Takes takes;
    void (*run)(ScriptedPlayer&, const Step&);
};

vestra::Vec2 pointOf(const Step& step, size_t index) { return { step.numbers[2 * index], step.numbers[2 * index + 1] }; }

const std::map<std::string, Verb> verbs {
    { "press", { Takes::Text, [](auto& player, auto& step) { pressButton(player, step.text); } } },
    { "expect", { Takes::Text, [](auto& player, auto& step) { expectOnScreen(player, step.text); } } },
    { "solve", { Takes::Nothing, [](auto& player, auto&) { solveLevel(player); } } },
    { "lose", { Takes::Nothing, [](auto& player, auto&) { loseLevel(player); } } },
    { "type", { Takes::Text, [](auto& player, auto& step) { player.type(step.text); } } },
    { "tap", { Takes::Point, [](auto& player, auto& step) { player.tap(pointOf(step, 0)); } } },
    { "drag",
        { Takes::Drag, [](auto& player, auto& step) { player.drag(pointOf(step, 0), pointOf(step, 1), step.numbers[4]); } } },
    { "key", { Takes::Key, [](auto& player, auto& step) { player.pressKey(keyNamed(step.text)); } } },
    { "wait", { Takes::Seconds, [](auto& player, auto& step) { player.wait(step.numbers[0]); } } },
    { "skip", { Takes::Seconds, [](auto& player, auto& step) { player.skip(step.numbers[0]); } } },
    { "background", { Takes::Nothing, [](auto&, auto&) { vestra::Application::getInstance()->enterBackground(); } } },
    { "foreground", { Takes::Nothing, [](auto&, auto&) { vestra::Application::getInstance()->enterForeground(); } } },
    { "screen", { Takes::File, [](auto&, auto& step) { writeScreen(step.text); } } },
    { "screenshot", { Takes::File, [](auto& player, auto& step) { player.takeScreenshot(step.text); } } },
    { "quit", { Takes::Nothing, nullptr } },
};

// A comment begins with a "#" at the start of a word.
Step stepIn(const std::string& line)
{
    Step step;
    std::istringstream words(line);
    for (std::string word; words >> word && word[0] != '#';) {
        if (step.verb.empty())
            step.verb = word;
        else
            step.text += (step.text.empty() ? "" : " ") + word;
    }
    std::istringstream numbers(step.text);
    for (float number; numbers >> number;)
        step.numbers.push_back(number);
    return step;
}

std::optional<std::string> problemOf(const Step& step)
{
    const auto verb = verbs.find(step.verb);
    if (verb == verbs.end())
        return "unknown step " + step.verb;
    const size_t words = step.text.empty() ? 0 : 1 + std::ranges::count(step.text, ' ');
    const auto hasNumbers = [&](size_t count) { return words == count && step.numbers.size() == count; };
    const auto unless = [&](bool fits, const char* wanted) { return fits ? std::nullopt : std::optional(step.verb + wanted); };
    switch (verb->second.takes) {
    case Takes::Nothing: return unless(words == 0, " takes nothing");
    case Takes::Text: return unless(words > 0, " takes a text");
    case Takes::File: return unless(words == 1, " takes a file name");
    case Takes::Key: return unless(keyNamed(step.text) != KeyCode::None, " takes the name of a key");
    case Takes::Seconds: return unless(hasNumbers(1) && step.numbers[0] >= 0, " takes a number of seconds");
    case Takes::Point: return unless(hasNumbers(2), " takes 2 numbers");
    case Takes::Drag: return unless(hasNumbers(5), " takes 5 numbers");
    }
    return {};
}

}

std::optional<std::string> Script::load(const std::filesystem::path& file)
{
    std::ifstream stream(file);
    std::string line;
    for (int number = 1; std::getline(stream, line); ++number) {
        Step step = stepIn(line);
        if (step.verb.empty())
            continue;
        step.place = file.string() + ":" + std::to_string(number);
        if (const auto problem = problemOf(step))
            return step.place + ": " + *problem;
        steps.push_back(step);
    }
    return {};
}

std::optional<std::string> Script::play(ScriptedPlayer& player) const
{
    for (const Step& step : steps) {
        if (step.verb == "quit")
            break;
        try {
            if (vestra::Director::getInstance()->isEnding())
                throw StepFailure("the game has ended");
            player.begin();
            verbs.at(step.verb).run(player, step);
        } catch (const StepFailure& failure) {
            return step.place + ": " + step.verb + (step.text.empty() ? "" : " ") + step.text + ": " + failure.what() + "\n"
                + describeScreen();
        }
    }
    return {};
}
