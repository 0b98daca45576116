// For the test of a screen: it opens the real scene through the real class, and leaves it as a player would.
//
//     TEST_F(ScreenTest, theLivesPopupSellsLives)
//     {
//         popup.open(scene, done);
//         EXPECT_TRUE(shows("lives_title"));
//         press("点击购买按钮");
//     }
//
// The test fails when a scene misses a file, function, timeline, outlet, variable or node. Its folder's CMakeLists.txt says
// add_dependencies(test_NAME content).
#pragma once

#include "platform/engine/object/callbacks.h"
#include "tests/support/package.h"
#include "tests/support/touch_stage.h"

// In design points.
struct Screen {
    vestra::Size size;
    float notch = 0; // Above and below the safe area; only samples heed it.

    static const Screen phone, tallPhone, tablet;
};

void useScreen(const Screen& screen); // For scenes that are opened from now on.
void useStageScreen(); // Back to that of a plain Stage.
void useLanguage(const std::string& code);
void installScripts();

// The same without a fixture, for tests whose fixture has a stage already.
class ScreenDriver {
public:
    static constexpr float patience = 5; // Seconds of game time.

    ScreenDriver();
    ~ScreenDriver();

    // Taps the topmost button that can be hit and has this text, text key, notification or node name, once it stands still.
    void press(const std::string& name);
    testing::AssertionResult shows(const std::string& text); // Waits for a text, a text key or a scene's file name.
    testing::AssertionResult closes(const std::string& text); // Waits until it no longer shows.
    void pass(float seconds); // Like advance(), but it draws nothing.

    void allowFault(const std::string& part) { allowed.push_back(part); } // For what the code asks for and may well miss.

private:
    bool waitUntil(const std::function<bool()>& holds);

    std::vector<std::string> allowed;
    vestra::Connection faults;
};

class ScreenTest : public TouchStage, public ScreenDriver {
protected:
    ScreenTest();
    ~ScreenTest() override;

    ContentPackage package;
};
