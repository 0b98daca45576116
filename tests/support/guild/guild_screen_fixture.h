// The real scenes of the package on a phone, against the local guild server. The made-up players do only what a test tells them
// to.
#pragma once

#include "platform/engine/file/file_utils.h"
#include "tests/support/guild/guild_fixture.h"
#include "tests/support/guild/profile_fixture.h"
#include "tests/support/screen_test.h"

class GuildScreenTest : public GuildTest, public ScreenDriver {
protected:
    using GuildTest::pass;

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

    std::optional<TestProfile> profile; // A test makes it once the player has the account that it needs.

private:
    const std::vector<std::string> searchPaths = vestra::FileUtils::getInstance()->getSearchPaths();
};
