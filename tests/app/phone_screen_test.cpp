// From the game through Java onto the screen, and the player's answer back.
#include "app/phone/phone_screen.h"
#include "app/screen_reader.h"
#include "app/script/screen_steps.h"
#include "app/script/scripted_player.h"
#include "platform/base/clock.h"
#include "platform/engine/scene/gl_view.h"
#include "platform/engine/scene/scene.h"
#include "src/quendo/script/bt_manger.h"
#include "src/quendo/script/zappet_bt_loader.h"
#include "src/tarvik_sdk/bridge/tarvik_platform.h"
#include "tests/app/java_fixture.h"
#include "tests/support/package.h"

#include <gmock/gmock.h>

using testing::IsEmpty;

namespace {

class PhoneScreenTest : public JavaTest {
protected:
    void SetUp() override
    {
        JavaTest::SetUp();
        // The director may still hold a view from an earlier test, and then that one is used
        // again.
        if (!director->getGLView())
            director->setGLView(vestra::GLView::create("test"));
        director->getGLView()->setDesignResolutionSize(1080, 2080, vestra::ResolutionPolicy::HeightFixed);
        tressil::zappetBtLoader::addMetaToKivLader();
        BTManger::getInstance()->startGame();
    }

    void TearDown() override
    {
        director->reset();
        os::clock::reset();
    }

    void askPlayer()
    {
        // The answer comes later through the callback, which writes into this fixture, so the
        // fixture must outlive the dialog.
        TarvikPlatform::getInstance()->showDialog(
            "Title", "Message", { "Now", "Later 🙂" }, [this](int button) { pressed = button; });
    }

    // Members are made in this order and destroyed in reverse, so the package is there before the
    // screen and outlasts it.
    vestra::Director* const director = vestra::Director::getInstance();
    ContentPackage package;
    PhoneScreen screen;
    ScriptedPlayer player { [] { return true; } };
    // Buttons count from 0, so -1 means that no answer has come yet.
    int pressed = -1;
};

TEST_F(PhoneScreenTest, aDialogWaitsForTheSceneAndThenForAButton)
{
    // No scene runs yet, so the request has to be kept until runScene below gives it a place to
    // appear.
    askPlayer();
    player.wait(0.1f);
    director->runScene(vestra::Scene::create());
    expectOnScreen(player, "Message");
    // The Back key must not count as an answer: five seconds later both buttons are still there
    // and pressed is still -1.
    player.pressKey(vestra::KeyCode::Back);
    player.wait(5);
    EXPECT_EQ(pressed, -1);
    EXPECT_EQ(screen_reader::buttons().size(), 2u);

    // A Java string holds the emoji as two 16-bit units, so finding the button by this label shows
    // that the text survived both conversions.
    pressButton(player, "Later 🙂");
    EXPECT_EQ(pressed, 1);
    EXPECT_THAT(director->getRunningScene()->getChildren(), IsEmpty());
}

TEST_F(PhoneScreenTest, aDialogThatCannotBeShownCountsAsItsFirstButton)
{
    director->runScene(vestra::Scene::create());
    // With no buttons nobody could ever answer, so the callback must get 0 by itself and leave
    // nothing on the scene.
    TarvikPlatform::getInstance()->showDialog("Title", "Message", {}, [this](int button) { pressed = button; });
    player.wait(0.1f);
    EXPECT_EQ(pressed, 0);
    EXPECT_THAT(director->getRunningScene()->getChildren(), IsEmpty());
}

TEST_F(PhoneScreenTest, aMailIsANoticeOfThreeSeconds)
{
    director->runScene(vestra::Scene::create());
    vestra::jni::callStatic<void>("common/platform", "sendMail", "help@mail.invalid", "subject", "body");
    expectOnScreen(player, "help@mail.invalid");
    // The two waits enclose the three seconds: the notice is still there after 2.5 and gone after
    // 3.2. Time spent in expectOnScreen adds to both, so it must stay below half a second.
    player.wait(2.5f);
    EXPECT_THAT(screen_reader::scenes(), testing::ElementsAre("phone_notice.quendo"));
    player.wait(0.7f);
    EXPECT_THAT(screen_reader::scenes(), IsEmpty());
}

}
