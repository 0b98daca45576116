// A script plays in place of a person, one step a line. "#" begins a comment.
//
//   press NAME               taps the topmost button that can be hit and has this text, text key, node name or notification
//   expect TEXT              waits for a visible text or a scene's file name that contains TEXT, or a text with this key
//   solve                    wins the level that has just begun, with the solution that is kept with it
//   lose                     plays the level into a dead end
//   type TEXT                writes into the open edit box
//   tap X Y                  points are in design units, y up
//   drag X Y X Y SECONDS
//   key NAME                 a letter, back, return, menu, left, right, up or down
//   wait SECONDS             lets the frames run
//   skip SECONDS             sets all clocks forward at once
//   background, foreground   the player leaves the game, and comes back
//   screen FILE              writes what stands on the screen as JSON
//   screenshot FILE
//   quit
//
// A step waits up to ten seconds of game time for what it needs. Time goes in fixed steps, so a run repeats to the pixel.
#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <vector>

class ScriptedPlayer;

class Script {
public:
    // Both give what went wrong and in which line, or nothing. A step that fails also tells what stood on the screen.
    std::optional<std::string> load(const std::filesystem::path& file);
    std::optional<std::string> play(ScriptedPlayer& player) const;

    struct Step {
        std::string place; // "file:line"
        std::string verb;
        std::string text; // all that follows the verb
        std::vector<float> numbers;
    };

private:
    std::vector<Step> steps;
};
