// A script plays in place of a person, one step a line. "#" begins a comment. tests/app/fortnight.txt is a long example.
//
//   press NAME               taps the topmost button that can be hit and has this text, text key, node name or notification;
//                            "NAME in SCENE" takes only those in a scene whose file name contains SCENE
//   reach NAME, ...          dismisses popups until one of these buttons stands free; "... by NAME, ..." presses these too
//   dismiss NAME, ...        from now on "reach" presses these buttons, the earlier ones first
//   pace SECONDS             from now on the player looks so long before each "press" and after each "expect"
//   solve                    wins the level that has just begun, with the solution that is kept with it
//   pour COUNT               makes only the first pours of that solution
//   lose                     plays the level into a dead end
//   type TEXT                writes into the open edit box
//   tap X Y                  points are in design units, y up
//   poke X Y                 taps so far from the middle of the screen
//   drag X Y X Y SECONDS
//   key NAME                 a letter, back, return, menu, left, right, up or down
//
//   expect TEXT              waits for a visible text or a scene's file name that contains TEXT, or a text with this key
//   picture TEXT             waits for a visible picture whose path contains TEXT
//   popups COUNT             the last "reach" has dismissed at most so many
//   count                    notes what the player has: level, coins, lives, unlimited (minutes), undos, swaps, bottles
//   check WHAT AMOUNT        waits until one of these is 5, or since the count +5, -5, more or less
//
//   wait SECONDS             lets the frames run
//   skip SECONDS             sets all clocks forward at once
//   background, foreground   the player leaves the game, and comes back
//   launch DATE              closes the game and starts it in a new process, at a time like 2026-10-30 12:00
//   date DATE                sets the phone's date alone, until the next launch, so that the time server knows better.
//                            As the first step of a launch it does so before the game starts
//   quit
//
//   report TEXT              prints the text and what the player has
//   screen FILE              writes what stands on the screen as JSON
//   screenshot FILE          the option --pictures takes one of every screen
//
//   repeat COUNT:            plays the indented lines below it so often
//   to NAME:                 makes them a new step. The name may have one blank: "to win {count} levels:"
//
// A step waits up to ten seconds of game time for what it needs. Time goes in fixed steps, so a run repeats to the pixel.
#pragma once

#include "app/script/script_text.h"

#include <ctime>
#include <filesystem>
#include <functional>
#include <optional>

class ScriptedPlayer;

class Script {
public:
    // The steps from one start of the game to its end.
    struct Launch {
        std::optional<std::tm> date; // local time
        std::optional<std::tm> phoneDate; // what the phone shows instead
        std::vector<ScriptStep> steps;

        // Gives the step that failed and what stood on the screen, or nothing. `pictures` is an album's folder, or empty.
        // `onStep` is told the place and the words of each step before it runs.
        std::optional<std::string> play(ScriptedPlayer& player, const std::filesystem::path& pictures,
            const std::function<void(const std::string&)>& onStep = {}) const;
    };

    std::optional<std::string> load(const std::filesystem::path& file); // Gives what is wrong and in which line, or nothing.
    const std::vector<Launch>& getLaunches() const { return launches; } // There is at least one.

private:
    void add(const ScriptStep& step);

    std::vector<Launch> launches { 1 };
};
