// Runs the real program with a script (app/script/script.h), as a player would start it. For tests in tests/app.
//
//     TEST_F(PlayedGame, theShopOpens) { EXPECT_TRUE(plays("press Shop\nexpect Bundles", "--level 12")); }
//
// All runs of one test share a data folder, so a second run finds the progress of the first.
#pragma once

#include "platform/base/json.h"

#include <filesystem>
#include <gtest/gtest.h>

class PlayedGame : public testing::Test {
protected:
    PlayedGame();
    ~PlayedGame() override;

    // Succeeds when the run ends with status 0, and else shows what the program printed.
    testing::AssertionResult plays(const std::string& steps, const std::string& options = {});

    // The step that leads from the home page into the level.
    static inline const std::string intoLevel = "press 关卡进入按钮点击\n";
    static inline const std::string pastTheWheel = "press 关闭按钮点击\n"; // It opens by itself from level 8 on.

    // These give the exit status. The program runs in `folder`, so a script's files need no path.
    int play(const std::string& steps, const std::string& options = {});
    int start(const std::string& options);

    std::string read(const std::string& file) const; // in `folder`; empty when it is missing
    json11::Json readScreen(const std::string& file) const; // what the step "screen FILE" wrote
    std::string log() const { return read(data + "/log.txt"); }

    const std::filesystem::path folder;
    std::string data = "data"; // given as --data, unless it is empty
    std::string prefix; // stands before the command: variables, or another program
    std::string output; // what the last run printed
};
