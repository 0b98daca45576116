// The real scenes of the package on a phone, against the local guild server. The made-up players do only what a test tells them
// to.
#pragma once

#include "platform/engine/file/file_utils.h"
#include "platform/engine/input/event_dispatcher.h"
#include "tests/support/guild/guild_fixture.h"
#include "tests/support/guild/profile_fixture.h"
#include "tests/support/screen_test.h"

class GuildScreenTest : public GuildTest, public ScreenDriver {
protected:
    using GuildTest::pass;
    using Phase = vestra::EventDispatcher::TouchPhase;

    void SetUp() override
    {
        GuildTest::SetUp();
        // As in the game, the content lies inside the package, where a file is searched for only once a frame.
        std::filesystem::create_directory_symlink(SOURCE_FOLDER "/build/content", folder.packaged() + "built");
        vestra::FileUtils::getInstance()->addSearchPath("built");
        installScripts();
        useScreen(Screen::phone);
        scene->setContentSize(Screen::phone.size);
        guildServer().pauseMadeUpPlayers(true);
    }

    void TearDown() override
    {
        profile.reset();
        GuildTest::TearDown();
        vestra::FileUtils::getInstance()->setSearchPaths(searchPaths);
        useStageScreen();
    }

    // One frame of a drag that begins at step 0, moves up the list's middle, and ends at the last step.
    void dragStep(int step, int lastStep) const
    {
        const int64_t finger = 1;
        const vestra::Vec2 point { 600, 450 + 55.F * static_cast<float>(step) };
        const Phase phase = step == 0 ? Phase::Began : step == lastStep ? Phase::Ended : Phase::Moved;
        director->getEventDispatcher()->dispatchTouches(phase, 1, &finger, &point);
    }

    std::optional<TestProfile> profile; // A test makes it once the player has the account that it needs.

private:
    const std::vector<std::string> searchPaths = vestra::FileUtils::getInstance()->getSearchPaths();
};
