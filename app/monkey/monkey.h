// Plays one launch of the game at random, and fails when the game stops answering or keeps screens that it has closed.
//
// It prefers the buttons that it has pressed least. When it has been neither at home nor on a new board for long, it looks
// for the way there, and there must be one.
#pragma once

#include "app/hosted_game.h"
#include "app/monkey/ledger.h"
#include "app/monkey/sight.h"
#include "app/monkey/sudden_death.h"

#include <optional>

namespace monkey {

// By how many seconds the phone's date is wrong, since players set it ahead to get their lives back.
constexpr std::initializer_list<int> phoneDateErrors { 0, 0, 0, -100, -90'000, 40 * 86'400, 365 * 86'400, -365 * 86'400 };

class Monkey {
public:
    Monkey(const ScriptedGame& game, Diary& diary, Ledger& ledger, uint32_t seed);

    void play(int touches); // Returns if it closes the game in good order; more often it kills the process.

private:
    void step();
    void look();
    void endLaunch();
    void endFrame();
    [[noreturn]] void kill(const std::string& when);

    // --- What it does -------------------------------------------------------------------------------------------------
    void press();
    void pressTwice();
    void pressTwo();
    void tapAnywhere();
    void tapPieces();
    void drag();
    void pour();
    void goBack();
    void type();
    void linger();
    void leaveAndReturn();
    void jumpInTime();
    void setPhoneDate();
    void switchBackend();
    void getWindfall();
    void stirGuild();
    void playLevel();

    // --- What it checks -----------------------------------------------------------------------------------------------
    void awaitUnblocking();
    void findWayOn();
    void checkForLeftovers();
    [[noreturn]] void failOnScreen(const std::string& fault);

    Sight::Button choose(std::map<std::string, int>& presses);
    void tap(const std::string& what, vestra::Vec2 point);
    void pass(float seconds);
    vestra::Vec2 anyPoint();
    int below(int limit) { return static_cast<int>(random() % limit); }
    bool oneIn(int cases) { return below(cases) == 0; }

    const ScriptedGame game;
    ScriptedPlayer& player;
    Diary& diary;
    Ledger& ledger;
    std::mt19937 random;
    const float longestFrame; // While no finger is down. Most launches have long frames, which saves time.
    const bool dwells; // It seldom closes or leaves anything, and so gets to the end of what takes many steps.

    Sight sight;
    std::string place; // The last one that it has seen.
    int stepsSincePlaceChanged = 0;
    bool isBoardNew = false;
    bool isBoardSpoilt = false; // Its solution has not fitted.
    bool isBackendAway = false;
    std::vector<std::string> wayToRetrace;

    struct SceneCount {
        int count = 0, rises = 0;
    };
    std::map<std::string, SceneCount> scenesInLevels;

    std::optional<SuddenDeath> death; // Set while the monkey waits for a change of goods, to kill the game during it.
    std::optional<int> framesToLive;
};

}
