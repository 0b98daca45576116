/*
 * Runs the game's life through one registered object: the host launches it, then has it run frames
 * until the director is ending. Going to the background and coming back share one flag, so a
 * repeated call does nothing, and they stop and restart the director's loop. Ending goes through
 * the background first, so the saving events are sent before the last hook. Language and links are
 * asked of a Java helper class.
 */
#include "platform/engine/scene/application.h"

#include "platform/base/clock.h"
#include "platform/engine/input/event_dispatcher.h"
#include "platform/engine/java/jni.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/scene/gl_view.h"

#include <chrono>
#include <thread>
#include <unordered_map>

namespace vestra {

namespace {

Application* application = nullptr;

constexpr const char* helperClass = "org/vestra/lib/VestraHelper";

// Keyed by the first two letters of the platform's code. Indonesian is "in", the old code that
// Java long used for "id". English has no entry, since the lookup falls back to it.
const std::unordered_map<std::string, LanguageType> languages {
    { "zh", LanguageType::CHINESE },
    { "fr", LanguageType::FRENCH },
    { "it", LanguageType::ITALIAN },
    { "de", LanguageType::GERMAN },
    { "es", LanguageType::SPANISH },
    { "nl", LanguageType::DUTCH },
    { "ru", LanguageType::RUSSIAN },
    { "ko", LanguageType::KOREAN },
    { "ja", LanguageType::JAPANESE },
    { "hu", LanguageType::HUNGARIAN },
    { "pt", LanguageType::PORTUGUESE },
    { "ar", LanguageType::ARABIC },
    { "nb", LanguageType::NORWEGIAN },
    { "pl", LanguageType::POLISH },
    { "tr", LanguageType::TURKISH },
    { "uk", LanguageType::UKRAINIAN },
    { "ro", LanguageType::ROMANIAN },
    { "bg", LanguageType::BULGARIAN },
    { "th", LanguageType::THAI },
    { "hi", LanguageType::HINDI },
    { "ms", LanguageType::MALAY },
    { "in", LanguageType::INDONESIAN },
    { "vi", LanguageType::VIETNAMESE },
    { "tl", LanguageType::FILIPINO },
};

}

Application* Application::getInstance() { return application; }

Application::Application() { application = this; }

Application::~Application() { application = nullptr; }

// --- Life -------------------------------------------------------------------------------------------------------------

bool Application::launch()
{
    onGLContext();
    return onLaunch();
}

void Application::enterBackground()
{
    if (inBackground)
        return;
    inBackground = true;
    EventDispatcher* events = Director::getInstance()->getEventDispatcher();
    events->cancelTouches();
    onBackground();
    events->dispatchCustomEvent("appEnterBackground"); // every stored document saves on it, the hook's changes too
    events->dispatchCustomEvent("appDataSaved"); // for what needs them saved
    // Stopped last, so the hook and the listeners above still run with the loop going.
    Director::getInstance()->stopLoop();
}

void Application::enterForeground()
{
    if (!inBackground)
        return;
    inBackground = false;
    Director::getInstance()->startLoop();
    onForeground();
}

void Application::run(const std::function<void()>& beforeFrame)
{
    Director* director = Director::getInstance();
    while (!director->isEnding()) {
        // Counted from before the callback, so its time and the frame's both come off the wait. At
        // an interval of 16 ms, 10 ms of work leaves 6 ms to sleep; 20 ms leaves -4, so the next
        // round starts at once and the lost time is not made up.
        const double frameEnd = os::clock::steadySeconds() + director->getFrameInterval();
        beforeFrame();
        if (!director->isLoopStopped())
            director->runFrame();
        else if (GLView* view = director->getGLView())
            view->pollInput(); // the window may come back, or be closed
        const double left = frameEnd - os::clock::steadySeconds();
        if (left > 0)
            std::this_thread::sleep_for(std::chrono::duration<double>(left));
    }
    close();
}

void Application::close()
{
    // Returns at once when the game is in the background already, so the events are not sent
    // twice.
    enterBackground();
    onTerminate();
}

// --- The device -------------------------------------------------------------------------------------------------------

std::string Application::getCurrentLanguageFullCode() const
{
    return jni::callStatic<std::string>(helperClass, "getCurrentLanguageFullCode");
}

std::string Application::getCurrentLanguageCode() const
{
    // "zh-cn" becomes "zh"; an empty answer stays empty here and becomes "en" below.
    const std::string code = getCurrentLanguageFullCode().substr(0, 2);
    return code.empty() ? "en" : code;
}

LanguageType Application::getCurrentLanguage() const
{
    auto found = languages.find(getCurrentLanguageCode());
    return found != languages.end() ? found->second : LanguageType::ENGLISH;
}

bool Application::openURL(const std::string& url) { return jni::callStatic<bool>(helperClass, "openURL", url); }

}
