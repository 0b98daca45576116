#include "app/host/phone_settings.h"

#include "app/backend/true_time.h"
#include "app/options.h"
#include "platform/base/clock.h"
#include "platform/base/errand.h"
#include "platform/base/random.h"
#include "platform/engine/java/jni.h"

#include <cstdio>
#include <cstdlib>
#include <unistd.h>

namespace {

constexpr double scriptedMoment = 1'750'000'000; // at which a scripted run begins, unless --date names another
constexpr int recordedCalls = 1000;

void setAnswer(const char* method, const std::string& answer)
{
    vestra::jni::callStatic<void>("standin/Recorder", "answer", method, answer);
}

}

// Replaces rand() of the C library. gRPC's threads call it too, at moments that differ from run to run. They get sequences of
// their own, so that a seed always gives the game the same numbers.
extern "C" int rand() noexcept
{
    thread_local const bool isEngineThread = gettid() == getpid();
    thread_local auto ownState = static_cast<unsigned>(gettid());
    return isEngineThread ? static_cast<int>(random()) : rand_r(&ownState);
}

void setUpClockAndChance(const Options& options)
{
    const auto chosenMoment = [&] { return static_cast<double>(os::clock::fromLocalTime(*options.date)); };
    if (options.script.empty()) {
        if (options.date)
            os::clock::shiftWall(chosenMoment() - os::clock::seconds());
        if (options.seed)
            os::seedRandom(*options.seed);
        return;
    }
    setenv("TZ", "UTC", 0);
    os::clock::freeze(options.date ? chosenMoment() : scriptedMoment);
    if (options.phoneDate)
        backend::setPhoneDate(os::clock::fromLocalTime(*options.phoneDate));
    os::seedRandom(options.seed.value_or(scriptedSeed));
    std::srand(options.seed.value_or(scriptedSeed));
    os::Errand::setOrdered(true);
}

void setUpScreen(const Options& options)
{
    if (!options.screen.empty())
        setenv("VESTRA_SCREEN", options.screen.c_str(), 1);
    if (!options.script.empty()) { // nobody can watch or listen at a script's speed
        setenv("SDL_VIDEODRIVER", "offscreen", 0);
        setenv("SDL_AUDIODRIVER", "dummy", 0);
    }
    if (std::getenv("SDL_VIDEODRIVER"))
        return;
    // Left to itself, SDL would quietly run offscreen when the display cannot be opened.
    const bool hasDisplay = std::getenv("DISPLAY") || std::getenv("WAYLAND_DISPLAY");
    setenv("SDL_VIDEODRIVER", !hasDisplay ? "offscreen" : std::getenv("WAYLAND_DISPLAY") ? "x11,wayland" : "x11", 1);
    if (!hasDisplay)
        std::fprintf(stderr, "play: there is no display, so the game runs offscreen\n");
}

std::string machineLanguage()
{
    for (const char* variable : { "LC_ALL", "LC_MESSAGES", "LANG" }) {
        const char* value = std::getenv(variable);
        if (!value || !*value)
            continue;
        const std::string locale = value, language = locale.substr(0, locale.find_first_of("_.@"));
        if (language == "zh")
            return locale.starts_with("zh_TW") || locale.starts_with("zh_HK") ? "zh-tw" : "zh-cn";
        return language == "C" || language == "POSIX" ? "en" : language;
    }
    return "en";
}

void setUpApplicationLayer(const std::string& language, bool online)
{
    setAnswer("org/vestra/lib/VestraHelper.getCurrentLanguageFullCode", language);
    for (const char* method : { "common/platform.isNetworkAvailable", "com/kiv/core/KivCore.IsNetworkAvailable" })
        setAnswer(method, online ? "true" : "false");
    vestra::jni::callStatic<void>("standin/Recorder", "keepLast", recordedCalls);
    vestra::jni::callStatic<void>("standin/Recorder", "adCourse", "", R"({"token": "local", "price": 2, "paid": 0.005})");
}
