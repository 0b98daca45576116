/*
 * Finds buttons and texts by name, waits for them in game time, and taps or describes them.
 * pressButton deals with a single button, while reachButton works through a row of popups until a
 * goal stands free. Both look through the same tutorialSwallows filter, so a button whose tap the
 * guide would block is treated as absent. screenAsJson collects the whole screen once, for the
 * file of writeScreen and for the shorter text of describeScreen.
 */
#include "app/script/screen_steps.h"

#include "app/screen_reader.h"
#include "app/script/board_steps.h"
#include "app/script/scripted_player.h"
#include "platform/base/file.h"
#include "platform/base/json.h"
#include "src/marbo_proj/features/features.h"
#include "src/tullo/play/game_controller.h"
#include "src/tullo/play/guide/tutorial_guide_manager.h"
#include "src/tullo/views/game_view.h"
#include "src/tullo/views/tutorial_guide_view.h"

#include <algorithm>
#include <cmath>
#include <optional>

namespace {

using json11::Json;

constexpr float fastestButton = 3; // points a frame; a faster one might leave the finger in the middle of the tap
constexpr int framesUntilStanding = 60; // The next popup of a row comes sooner than this.
constexpr int mostPressesToReach = 60;

// Is true only when the listening node is a guide's view, a visible board has a tutorial that
// would block the point, and the guide has no opening there. If one of these is missing, the tap
// is not held to be swallowed.
bool tutorialSwallows(vestra::Node* listening, vestra::Vec2 point)
{
    const auto* guide = dynamic_cast<tullo::TutorialGuideView*>(listening);
    tullo::GameView* board = guide ? findBoard() : nullptr;
    const tullo::TutorialGuideManager* tutorial = board ? board->getGame().getTutorialGuideManager() : nullptr;
    return tutorial && tutorial->wouldBlock(point) && !guide->isOpenAt(point);
}

// A text with a shadow is two labels.
std::vector<std::string> withoutRepeats(std::vector<std::string> texts)
{
    // Removes only neighbours that are equal: A, A, B, A becomes A, B, A.
    texts.erase(std::unique(texts.begin(), texts.end()), texts.end());
    return texts;
}

// The topmost button with the first of these names that any has.
const screen_reader::Button* firstNamed(const std::vector<screen_reader::Button>& buttons, const ButtonNames& names)
{
    // The order of the names outweighs the order on the screen: for the names A and B, a lower A
    // is taken before a topmost B. The result points into the given list and lasts no longer than
    // it.
    for (const std::string& name : names) {
        for (const screen_reader::Button& button : buttons) {
            if (screen_reader::isNamed(button, name))
                return &button;
        }
    }
    return nullptr;
}

// At a launch the home page takes taps while its popups are still to come.
bool isBetweenPopups(const std::vector<screen_reader::Button>& buttons)
{
    // The list must hold only buttons that can be hit. Under a popup the home page's button is not
    // among them, so the answer is false and the popup can be dismissed.
    z5::IMainTabFeature& home = z5::feature<z5::IMainTabFeature>();
    return home.isRunAppDidLaunchTasks() && firstNamed(buttons, { "关卡进入按钮点击" });
}

Json screenAsJson()
{
    std::vector<std::string> texts;
    Json::array buttons;
    for (const screen_reader::Text& label : screen_reader::texts())
        texts.push_back(label.text);
    for (const screen_reader::Button& button : screen_reader::buttonsThatCanBeHit(tutorialSwallows)) {
        buttons.push_back(Json::object {
            { "name", button.names.empty() ? "" : button.names.front() },
            { "names", withoutRepeats(button.names) },
            { "scene", screen_reader::sceneAround(button.node) },
            { "x", std::round(button.middle.x) },
            { "y", std::round(button.middle.y) },
        });
    }
    return Json::object {
        { "scenes", screen_reader::scenes() },
        { "texts", withoutRepeats(texts) },
        { "buttons", buttons },
        { "level", levelOnScreen() },
        { "inputOpen", isBoardOpen() },
    };
}

}

void pressButton(ScriptedPlayer& player, const std::string& name, float look)
{
    // The look is counted from the moment the button can be hit. Afterwards its place is
    // determined anew, as it may have moved or gone meanwhile.
    if (look > 0) {
        player.waitUntil(
            [&] { return screen_reader::findButton(name, tutorialSwallows).has_value(); }, "no such button can be hit");
        player.wait(look);
    }
    std::optional<vestra::Vec2> place;
    // Compares the place in this look with the one before, so at least two looks are needed. A
    // button at x = 100, 110 and 112 moves by 10 and then by 2, and is tapped at 112.
    const auto isAtRest = [&] {
        const auto before = std::exchange(place, screen_reader::findButton(name, tutorialSwallows));
        return before && place && place->distance(*before) <= fastestButton;
    };
    player.waitUntil(isAtRest, "no such button can be hit");
    player.tap(*place);
}

// Each round waits until one button has stood long enough, then returns if it is a goal or else
// taps it and starts over. A goal itself is not pressed.
std::vector<std::string> reachButton(ScriptedPlayer& player, const ButtonNames& goals, const ButtonNames& waysOn)
{
    std::vector<std::string> passed;
    for (int presses = 0; presses < mostPressesToReach; ++presses) {
        // Weak, because a popup can disappear together with its button between two looks.
        vestra::Weak<vestra::Node> standing;
        vestra::Vec2 place;
        int frames = 0;
        bool isGoal = false;
        const auto hasStood = [&] {
            const auto buttons = screen_reader::buttonsThatCanBeHit(tutorialSwallows);
            // A goal that can be hit comes before every way on.
            const screen_reader::Button* goal = firstNamed(buttons, goals);
            const screen_reader::Button* button = goal ? goal : firstNamed(buttons, waysOn);
            // Must be worked out before `standing` is overwritten. The first sight of a button
            // counts 0 and each further look adds 1, so the wait ends at the 61st look in a row.
            // Another button, none at all, or the pause between popups at launch sets the count
            // back to 0.
            frames = button && button->node == standing.get() && !isBetweenPopups(buttons) ? frames + 1 : 0;
            standing = button ? button->node : nullptr;
            place = button ? button->middle : place;
            isGoal = goal;
            return frames >= framesUntilStanding;
        };
        // Rewards may fly for a long time, and nothing can be pressed meanwhile.
        if (!player.comesTrue(hasStood))
            player.waitUntil(hasStood, "neither it nor a way on can be hit");
        if (isGoal)
            return passed;
        // Presses that follow each other in one scene are noted once: pressing in A, A, B, A gives
        // A, B, A. The step "popups" counts these entries.
        if (const std::string scene = screen_reader::sceneAround(standing.get()); passed.empty() || passed.back() != scene)
            passed.push_back(scene);
        player.tap(place);
    }
    // The limit on presses keeps a popup that returns again and again from holding the script
    // forever.
    throw StepFailure("the popups do not end");
}

void expectOnScreen(ScriptedPlayer& player, const std::string& text)
{
    player.waitUntil([&] { return screen_reader::shows(text); }, "no such text or scene is shown");
}

void writeScreen(const std::string& file)
{
    if (!os::replaceFile(file, screenAsJson().dump() + "\n"))
        throw StepFailure("the file cannot be written");
}

std::string describeScreen()
{
    const Json screen = screenAsJson();
    Json::array scenes;
    std::string buttons;
    for (const Json& scene : screen["scenes"].array_items()) {
        // Unlike withoutRepeats this drops repeats that are apart as well, and also the pieces of
        // a scene, which have a "~" in their name.
        if (!std::ranges::count(scenes, scene) && scene.string_value().find('~') == std::string::npos)
            scenes.push_back(scene);
    }
    for (const Json& button : screen["buttons"].array_items())
        buttons += "\n    " + button["names"].dump() + " in " + button["scene"].string_value();
    return "  scenes: " + Json(scenes).dump() + "\n  texts: " + screen["texts"].dump() + "\n  buttons:" + buttons
        + "\n  level: " + screen["level"].dump() + (screen["inputOpen"].bool_value() ? ", input open" : ", input closed");
}
