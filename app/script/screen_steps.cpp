#include "app/script/screen_steps.h"

#include "app/screen_reader.h"
#include "app/script/board_steps.h"
#include "app/script/scripted_player.h"
#include "platform/base/file.h"
#include "platform/base/json.h"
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
    texts.erase(std::unique(texts.begin(), texts.end()), texts.end());
    return texts;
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

void pressButton(ScriptedPlayer& player, const std::string& name)
{
    std::optional<vestra::Vec2> place;
    const auto isAtRest = [&] {
        const auto before = std::exchange(place, screen_reader::findButton(name, tutorialSwallows));
        return before && place && place->distance(*before) <= fastestButton;
    };
    player.waitUntil(isAtRest, "no such button can be hit");
    player.tap(*place);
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
    Json::array scenes, buttons;
    for (const Json& scene : screen["scenes"].array_items()) {
        if (!std::ranges::count(scenes, scene))
            scenes.push_back(scene);
    }
    for (const Json& button : screen["buttons"].array_items())
        buttons.push_back(button["names"]);
    return "  scenes: " + Json(scenes).dump() + "\n  texts: " + screen["texts"].dump() + "\n  buttons: " + Json(buttons).dump()
        + "\n  level: " + screen["level"].dump() + (screen["inputOpen"].bool_value() ? ", input open" : ", input closed");
}
