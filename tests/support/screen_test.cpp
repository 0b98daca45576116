/*
 * Plays real scenes frame by frame on a clock that moves only with those frames, and reads what
 * stands on the screen through screen_reader. press(), shows() and closes() poll through
 * waitUntil(), which plays one frame after each failed check until patience runs out. Their
 * failure messages end with whatStands(), the scenes, texts and buttons of that moment. ScreenTest
 * changes the language and the screen for the whole process, so its destructor puts both back for
 * the tests that follow.
 */
#include "tests/support/screen_test.h"

#include "app/screen_reader.h"
#include "src/engine_ext/text/localization_mgr_v2.h"
#include "src/engine_ext/text/localized_texts.h"
#include "src/quendo/script/bt_manger.h"
#include "src/quendo/script/scene_notes.h"
#include "src/quendo/script/zappet_bt_loader.h"

#include <SDL2/SDL_video.h>
#include <algorithm>
#include <optional>

using namespace vestra;

namespace {

constexpr float frameLength = 1 / 30.f;

void runFrameOf(float seconds)
{
    // The clock moves first, so code that asks for the time within the frame sees it advanced by
    // the same step.
    os::clock::shift(seconds);
    Director::getInstance()->runFrame(seconds, Director::FrameEnd::Visited);
}

// Changes the window as well, since the design size must have the same proportions.
void reshape(const Size& pixels, const Size& points)
{
    SDL_SetWindowSize(SDL_GL_GetCurrentWindow(), static_cast<int>(pixels.width), static_cast<int>(pixels.height));
    Director::getInstance()->getGLView()->setDesignResolutionSize(points.width, points.height, ResolutionPolicy::WidthFixed);
}

std::string whatStands()
{
    std::string text = "\n  scenes:";
    for (const std::string& scene : screen_reader::scenes())
        text += scene.find('~') == std::string::npos ? " " + scene : "";
    text += "\n  texts:";
    for (const screen_reader::Text& shown : screen_reader::texts())
        text += " \"" + shown.text + '"';
    text += "\n  buttons:";
    for (const screen_reader::Button& button : screen_reader::buttonsThatCanBeHit())
        text += " " + (button.names.empty() ? "?" : button.names.front()) + " (" + button.node->getName() + ")";
    return text;
}

}

const Screen Screen::phone { { 1080, 2080 } }, Screen::tallPhone { { 1080, 2400 }, 100 }, Screen::tablet { { 1560, 2080 } };

// The window has a quarter of the design size on each side: 1080 by 2080 points give 270 by 520
// pixels.
void useScreen(const Screen& screen) { reshape({ screen.size.width / 4, screen.size.height / 4 }, screen.size); }

void useStageScreen() { reshape({ 400, 600 }, { 400, 600 }); }

void useLanguage(const std::string& code) { LocalizationMgrV2::getInstance()->setCurrentLanguageCode(code); }

void installScripts()
{
    tressil::zappetBtLoader::addMetaToKivLader();
    BTManger::getInstance()->startGame();
    installLocalizedTexts();
}

ScreenDriver::ScreenDriver()
    : faults(quendo::sceneFaults().connect([this](const std::string& fault) {
        // One allowed part within the fault's text is enough to ignore it. Other faults fail the
        // test but let it run on.
        if (std::ranges::none_of(allowed, [&](const std::string& part) { return fault.find(part) != std::string::npos; }))
            ADD_FAILURE() << fault;
    }))
{
}

ScreenDriver::~ScreenDriver() = default;

void ScreenDriver::press(const std::string& name)
{
    constexpr float still = 3; // Points a frame.
    std::optional<Vec2> place;
    // The exchange stores the new place and yields that of the last check. The first check has
    // nothing to compare with, so at least one frame passes. A button that moved 4 points since
    // then is waited for, one that moved 3 is pressed.
    const bool isFound = waitUntil([&] {
        const std::optional<Vec2> before = std::exchange(place, screen_reader::findButton(name));
        return before && place && place->distance(*before) <= still;
    });
    ASSERT_TRUE(isFound) << "no button " << name << " can be hit" << whatStands();
    const int64_t finger = 1;
    // Each phase gets a frame of its own, so the scene has handled the touch before the finger
    // lifts.
    for (const auto phase : { EventDispatcher::TouchPhase::Began, EventDispatcher::TouchPhase::Ended }) {
        Director::getInstance()->getEventDispatcher()->dispatchTouches(phase, 1, &finger, &*place);
        runFrameOf(frameLength);
    }
}

testing::AssertionResult ScreenDriver::shows(const std::string& text)
{
    if (waitUntil([&] { return screen_reader::shows(text); }))
        return testing::AssertionSuccess();
    return testing::AssertionFailure() << text << " does not show" << whatStands();
}

testing::AssertionResult ScreenDriver::closes(const std::string& text)
{
    if (waitUntil([&] { return !screen_reader::shows(text); }))
        return testing::AssertionSuccess();
    return testing::AssertionFailure() << text << " still shows" << whatStands();
}

void ScreenDriver::pass(float seconds)
{
    // The last frame takes only what is left: 0.05 seconds become one frame of 1/30 and one of
    // about 0.017.
    for (; seconds > 0; seconds -= frameLength)
        runFrameOf(std::min(seconds, frameLength));
}

bool ScreenDriver::waitUntil(const std::function<bool()>& holds)
{
    // The check comes before the frame, so what holds already costs no game time.
    for (float waited = 0; waited < patience; waited += frameLength) {
        if (holds())
            return true;
        runFrameOf(frameLength);
    }
    return false;
}

ScreenTest::ScreenTest()
{
    // Both bases and the package are built by now, so faults are heard and the asset folder is set
    // before the scripts start.
    installScripts();
    useScreen(Screen::phone);
    // The scene was made while the stage's own screen was in use, so it needs the new size by
    // hand.
    scene->setContentSize(Screen::phone.size);
}

ScreenTest::~ScreenTest()
{
    useLanguage("en");
    useStageScreen();
}
