/*
 * Turns a script into launches and plays them. Script::load reads the steps, checks them all with
 * problemOf, and lets add distribute them over the launches. Launch::play then looks each step up
 * in the table `verbs` and calls its function with a Run, which carries what one step leaves for
 * later ones. The check must come first, because the functions use a step's numbers and text
 * without testing them. A StepFailure ends the launch and comes back as a text with a description
 * of the screen.
 */
#include "app/script/script.h"

#include "app/backend/true_time.h"
#include "app/options.h"
#include "app/screen_reader.h"
#include "app/script/belongings.h"
#include "app/script/board_steps.h"
#include "app/script/picture_album.h"
#include "app/script/screen_steps.h"
#include "app/script/scripted_player.h"
#include "platform/base/clock.h"
#include "platform/base/json.h"
#include "platform/base/log.h"
#include "platform/engine/scene/application.h"
#include "platform/engine/scene/director.h"
#include "src/kiv_core/text.h"

#include <algorithm>
#include <cstdio>
#include <fstream>
#include <map>

namespace {

using Step = ScriptStep;
using vestra::KeyCode;

// Gives KeyCode::None for an unknown name, by which problemOf refuses the step.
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
    // Relies on the codes of the letters following each other: "c" and "C" both give A + 2. The
    // cast is needed because isalpha is not defined for negative characters.
    if (name.size() == 1 && std::isalpha(static_cast<unsigned char>(name[0])))
        return static_cast<KeyCode>(static_cast<int>(KeyCode::A) + std::tolower(name[0]) - 'a');
    const auto found = namedKeys.find(name);
    return found != namedKeys.end() ? found->second : KeyCode::None;
}

// What the steps of one launch share.
struct Run {
    ScriptedPlayer& player;
    // Each launch begins with 0, which means no pause. A "pace" from an earlier launch takes
    // effect again because add() copies that step.
    float pace = 0;
    // Filled by "dismiss" in the order of the script, which is also the order of preference.
    ButtonNames waysOn {};
    std::vector<std::string> passed {}; // the scenes that the last "reach" has left behind
    Belongings belongings {};
};

// What has to follow a verb. problemOf checks it for the whole script before the first step runs.
enum class Takes { Nothing, Text, File, Key, Seconds, Count, Point, Drag, Check, Date };

struct Verb {
    Takes takes;
    // Null for "launch" and "quit", which add() and load() use up, so that neither gets into a
    // launch's steps.
    void (*run)(Run&, const Step&);
    bool isSetting = false; // It holds in later launches too.
};

// The index counts points, not numbers: in a "drag" point 1 is made of the numbers 2 and 3, and
// number 4 is the duration.
vestra::Vec2 pointOf(const Step& step, size_t index) { return { step.numbers[2 * index], step.numbers[2 * index + 1] }; }

void addWaysOn(ButtonNames& ways, const std::string& list)
{
    std::ranges::copy(kivcore::split(list, ", "), std::back_inserter(ways));
}

void reach(Run& run, const Step& step)
{
    // "A, B by C" has the goals A and B and the way on C. Without " by " there is only the first
    // part.
    const std::vector<std::string> parts = kivcore::split(step.text, " by ");
    ButtonNames ways;
    if (parts.size() > 1)
        addWaysOn(ways, parts[1]);
    // The ways given in the step itself stand before those of "dismiss" and so are preferred.
    ways.insert(ways.end(), run.waysOn.begin(), run.waysOn.end());
    // Replaces the scenes of an earlier "reach", so "popups" judges the last one alone.
    run.passed = reachButton(run.player, kivcore::split(parts[0], ", "), ways);
    if (!run.passed.empty())
        os::log(os::LogInfo, "script", step.place + " passed " + json11::Json(run.passed).dump());
}

void poke(Run& run, const Step& step)
{
    const vestra::Size screen = vestra::Director::getInstance()->getWindowSize();
    // In a window of 640 by 960, "poke 10 -20" taps at (330, 460).
    run.player.tap(vestra::Vec2(screen.width / 2, screen.height / 2) + pointOf(step, 0));
}

void limitPopups(Run& run, const Step& step)
{
    // With a count of 2, two scenes pass and three fail. Before any "reach" the list is empty and
    // the step passes.
    if (run.passed.size() > static_cast<size_t>(step.numbers[0]))
        throw StepFailure("there were " + json11::Json(run.passed).dump());
}

void expect(Run& run, const Step& step)
{
    expectOnScreen(run.player, step.text);
    if (run.pace > 0)
        run.player.wait(run.pace);
}

void expectPicture(Run& run, const Step& step)
{
    run.player.waitUntil([&] { return screen_reader::showsPicture(step.text); }, "no such picture is shown");
}

void report(Run&, const Step& step) { std::printf("%s: %s\n", step.text.c_str(), Belongings::describe().c_str()); }

// Joins a verb to its kind of argument and its function; a new step needs an entry here. The kind
// is what lets a function go without checks: Drag promises five numbers, and Date a text that
// dateIn can read, which is why its result is dereferenced directly.
const std::map<std::string, Verb> verbs {
    { "press", { Takes::Text, [](Run& run, auto& step) { pressButton(run.player, step.text, run.pace); } } },
    { "reach", { Takes::Text, reach } },
    { "dismiss", { Takes::Text, [](Run& run, auto& step) { addWaysOn(run.waysOn, step.text); }, true } },
    { "pace", { Takes::Seconds, [](Run& run, auto& step) { run.pace = step.numbers[0]; }, true } },
    { "solve", { Takes::Nothing, [](Run& run, auto&) { solveLevel(run.player); } } },
    { "pour", { Takes::Count, [](Run& run, auto& step) { solveLevel(run.player, 0, static_cast<size_t>(step.numbers[0])); } } },
    { "lose", { Takes::Nothing, [](Run& run, auto&) { loseLevel(run.player); } } },
    { "type", { Takes::Text, [](Run& run, auto& step) { run.player.type(step.text); } } },
    { "tap", { Takes::Point, [](Run& run, auto& step) { run.player.tap(pointOf(step, 0)); } } },
    { "poke", { Takes::Point, poke } },
    { "drag",
        { Takes::Drag, [](Run& run, auto& step) { run.player.drag(pointOf(step, 0), pointOf(step, 1), step.numbers[4]); } } },
    { "key", { Takes::Key, [](Run& run, auto& step) { run.player.pressKey(keyNamed(step.text)); } } },
    { "expect", { Takes::Text, expect } },
    { "picture", { Takes::Text, expectPicture } },
    { "popups", { Takes::Count, limitPopups } },
    { "count", { Takes::Nothing, [](Run& run, auto&) { run.belongings.count(); } } },
    { "check", { Takes::Check, [](Run& run, auto& step) { run.belongings.check(run.player, step.text); } } },
    { "wait", { Takes::Seconds, [](Run& run, auto& step) { run.player.wait(step.numbers[0]); } } },
    { "skip", { Takes::Seconds, [](Run& run, auto& step) { run.player.skip(step.numbers[0]); } } },
    { "background", { Takes::Nothing, [](Run&, auto&) { vestra::Application::getInstance()->enterBackground(); } } },
    { "foreground", { Takes::Nothing, [](Run&, auto&) { vestra::Application::getInstance()->enterForeground(); } } },
    { "launch", { Takes::Date, nullptr } },
    { "date", { Takes::Date, [](Run&, auto& step) { backend::setPhoneDate(os::clock::fromLocalTime(*dateIn(step.text))); } } },
    { "quit", { Takes::Nothing, nullptr } },
    { "report", { Takes::Text, report } },
    { "screen", { Takes::File, [](Run&, auto& step) { writeScreen(step.text); } } },
    { "screenshot", { Takes::File, [](Run& run, auto& step) { run.player.takeScreenshot(step.text); } } },
};

// at() throws for an unknown verb, so the step must have passed problemOf.
bool isSetting(const Step& step) { return verbs.at(step.verb).isSetting; }

std::string wordsOf(const Step& step) { return step.place + ": " + step.verb + (step.text.empty() ? "" : " ") + step.text; }

// Gives nothing when the step can run. The message has no place in it; load() adds that.
std::optional<std::string> problemOf(const Step& step)
{
    const auto verb = verbs.find(step.verb);
    if (verb == verbs.end())
        return "unknown step " + step.verb;
    // Words are counted by their blanks: "10 20" has one blank and so two words.
    const size_t words = step.text.empty() ? 0 : 1 + std::ranges::count(step.text, ' ');
    // Both counts must agree, so three words of which two are numbers are refused for a Point.
    const auto hasNumbers = [&](size_t count) { return words == count && step.numbers.size() == count; };
    const auto unless = [&](bool fits, const char* wanted) { return fits ? std::nullopt : std::optional(step.verb + wanted); };
    switch (verb->second.takes) {
    case Takes::Nothing: return unless(words == 0, " takes nothing");
    case Takes::Text: return unless(words > 0, " takes a text");
    case Takes::File: return unless(words == 1, " takes a file name");
    case Takes::Key: return unless(keyNamed(step.text) != KeyCode::None, " takes the name of a key");
    case Takes::Seconds: return unless(hasNumbers(1) && step.numbers[0] >= 0, " takes a number of seconds");
    // The upper bound keeps the later conversion to size_t in range. That conversion cuts off
    // fractions, so 2.7 counts as 2.
    case Takes::Count: return unless(hasNumbers(1) && step.numbers[0] >= 0 && step.numbers[0] < 1e6f, " takes a number");
    case Takes::Check: return unless(Belongings::isCheck(step.text), " takes something like \"coins +50\"");
    case Takes::Date: return unless(dateIn(step.text).has_value(), " takes something like \"2026-10-30 12:00\"");
    case Takes::Point: return unless(hasNumbers(2), " takes 2 numbers");
    case Takes::Drag: return unless(hasNumbers(5), " takes 5 numbers");
    }
    return {};
}

}

std::optional<std::string> Script::load(const std::filesystem::path& file)
{
    try {
        std::ifstream text(file);
        const std::vector<Step> steps = readSteps(text, file.string());
        // The steps after a "quit" are checked as well. As nothing is added before this loop is
        // through, a script with an error leaves the launches as they were.
        for (const Step& step : steps) {
            if (const auto problem = problemOf(step))
                throw ScriptError(step.place, *problem);
        }
        // Only the steps before the first "quit" are added; without one the search gives the end,
        // and all of them are.
        std::for_each(steps.begin(), std::ranges::find(steps, "quit", &Step::verb), [this](const Step& step) { add(step); });
        return {};
    } catch (const ScriptError& error) {
        return error.what();
    }
}

void Script::add(const Step& step)
{
    // There is a last launch at any time: the list begins with one, and the only removal below is
    // followed by an addition.
    Launch& last = launches.back();
    // With nothing but settings before it, the date becomes part of the launch, to be known before
    // the game starts. Further down it stays an ordinary step and takes effect when its turn
    // comes.
    if (step.verb == "date" && std::ranges::all_of(last.steps, isSetting)) {
        last.phoneDate = dateIn(step.text);
        return;
    }
    if (step.verb != "launch")
        return last.steps.push_back(step);
    Launch next { .date = dateIn(step.text), .phoneDate = {}, .steps = {} };
    // The next launch is played with a new Run, so the settings are carried over as steps that run
    // again.
    std::ranges::copy_if(last.steps, std::back_inserter(next.steps), isSetting);
    // "pace 1" and then "launch" leave a single launch that contains the pace. A launch that has a
    // date is kept even if it holds only settings. `next` must be complete by now, since `last`
    // refers to the element that is removed.
    if (!last.date && next.steps.size() == last.steps.size())
        launches.pop_back(); // Only settings stand before the first "launch".
    launches.push_back(next);
}

std::optional<std::string> Script::Launch::play(
    ScriptedPlayer& player, const std::filesystem::path& pictures, const std::function<void(const std::string&)>& onStep) const
{
    Run run { player };
    std::optional<PictureAlbum> album;
    // Set before each step runs, so that the picture callback and the failure text both name the
    // step under way.
    const Step* current = nullptr;
    if (!pictures.empty()) {
        album.emplace(pictures);
        player.wantsNextFrame = [&] { return album->wantsNextFrame(); };
        player.onFrameDrawn = [&] { album->keepFrame(wordsOf(*current)); };
    }
    std::optional<std::string> problem;
    try {
        for (const Step& step : steps) {
            current = &step;
            if (onStep)
                onStep(wordsOf(step));
            // Asked before each step, so a game that ends during the last one is no failure, while
            // any step after the end is.
            if (vestra::Director::getInstance()->isEnding())
                throw StepFailure("the game has ended");
            player.begin();
            verbs.at(step.verb).run(run, step);
        }
    } catch (const StepFailure& failure) {
        // The screen is described right here, while it still shows the state in which the step
        // failed.
        problem = wordsOf(*current) + ": " + failure.what() + "\n" + describeScreen();
    }
    // The callback refers to the local album and must not be called after this function has
    // returned.
    player.wantsNextFrame = nullptr;
    return problem;
}
