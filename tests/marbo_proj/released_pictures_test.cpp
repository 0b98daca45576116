// The pictures of the home page's pages are in memory only while the player is there.
#include "platform/engine/texture/texture_cache.h"
#include "tests/marbo_proj/support/played_project.h"

#include <thread>

using namespace z5;

namespace {

class ReleasedPictures : public PlayedProject {
protected:
    static bool isLoaded(const std::string& picture)
    {
        return vestra::Director::getInstance()->getTextureCache()->getTexture(picture);
    }

    // Pictures are decoded on another thread, so this takes real time.
    testing::AssertionResult loads(const std::string& picture)
    {
        for (int i = 0; i < 2000 && !isLoaded(picture); ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
            pass(0.02F);
        }
        return isLoaded(picture) ? testing::AssertionSuccess() : testing::AssertionFailure() << picture << " is not loaded";
    }
};

TEST_F(ReleasedPictures, aLevelFreesThePagesOfHomeAndTheWayHomeLoadsThemAgain)
{
    launch(12);
    for (int visit = 0; visit < 2; ++visit) {
        SCOPED_TRACE(visit);
        for (const char* picture : { "offers.png", "cards.png", "profile.png" })
            EXPECT_TRUE(loads(picture));
        goOnTo(12);
        pass(1);
        for (const char* picture : { "offers.png", "cards.png", "profile.png", "loading.png" })
            EXPECT_FALSE(isLoaded(picture)) << picture;
        for (const char* button : { "点击暂停按钮", "pause_home" })
            press(button);
        pass(1);
        pressIfThere({ "主页按钮" });
    }
}

}
