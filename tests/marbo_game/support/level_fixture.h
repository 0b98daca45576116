// A new player with a level system on a stage, and the levels and tables of the content package.
#pragma once

#include "src/marbo_game/control/game_control.h"
#include "src/marbo_game/control/game_system.h"
#include "tests/marbo_game/support/fake_host.h"
#include "tests/support/package.h"
#include "tests/support/touch_stage.h"

class FakeBoardScenes;
class FakeScene;

namespace z5 {

class LevelFixture : public TouchStage {
protected:
    // Test groups that differ in what a level shows.
    static constexpr int mainGroup = 90, plainGroup = 1, comboGroup = 8;

    LevelFixture();
    ~LevelFixture() override;

    void joinGroup(int group); // before launch(); the main group otherwise
    void useFakeScenes(); // before launch(); with the anchors of the level's screen, and a transition that takes 0.3 s each way
    void launch(LevelPhases phases); // again for the next run of the application, with what was saved

    z5GameControl& control() const { return system->getControl(); }
    z5GameProtocol& protocol() const { return control().getProtocol(); }
    z5GameNotify& notify() const { return control().getNotify(); }
    FakeScene& fake(const std::string& file) const; // the latest scene of that file
    FakeScene& boosterButton(ItemType type) const;

    // --- The board ----------------------------------------------------------------------------------------------------
    tullo::GameController& board() const;
    void clickBottle(int id);
    void playSolution(size_t from = 0, size_t to = SIZE_MAX, float secondsAPour = 2); // pours of the solution kept with the level
    size_t solutionLength() const;
    std::string bottles() const; // what is in them

    ContentPackage package;
    std::unique_ptr<FakeBoardScenes> scenes;
    FakeHost host;
    z5GameSystemParams settings { .isOpen = true, .boardType = z5GameBoardType::bottleSort, .gameDelegate = &host };
    z5GameSystemNodes nodes;
    std::unique_ptr<z5GameSystem> system;
};

}
