/*
 * Runs the SDK with a recorder on the Java side and a local backend for its servers, while time
 * zone, clock and random seed are fixed. After SetUp(), game time moves only in pass(), which
 * waits for other threads, shifts the clock, steps the backend and the Java timer, and then runs
 * the engine's frame. That fixed order makes answers arrive alike in each run. What the SDK stores
 * lives in memory and in the temporary folder, so it outlasts restart() but not the test.
 */
#include "tests/support/sdk_fixture.h"

#include "app/backend/answers/fixed_answers.h"
#include "app/backend/backend.h"
#include "app/host/java_machine.h"
#include "platform/base/errand.h"
#include "platform/base/random.h"
#include "platform/base/singleton.h"
#include "platform/engine/action/scheduler.h"
#include "platform/engine/file/memory_space.h"
#include "platform/engine/java/jni.h"
#include "src/kiv_core/text.h"
#include "tests/support/idle_services.h"

#include <cmath>

using vestra::jni::callStatic;

namespace {

constexpr char recorder[] = "standin/Recorder";
constexpr char javaTimer[] = "standin/Later";
constexpr float frameSeconds = 0.05F;

}

SdkTest::SdkTest() = default;

SdkTest::~SdkTest() = default;

void SdkTest::SetUp()
{
    setenv("TZ", "UTC", 1);
    tzset();
    // Static, so one machine is made at the first SetUp() and serves the later tests of the
    // process too.
    static const JavaMachine machine;
    Stage::SetUp();
    os::clock::freeze(startTime);
    os::seedRandom(1);
    os::Errand::setOrdered(true);

    std::filesystem::copy(SOURCE_FOLDER "/content/tables/sdk", folder.packaged(), std::filesystem::copy_options::recursive);
    userDefaults = vestra::createMemorySpace();
    vestra::UserDefaults::setSpaceHook([this] { return userDefaults.get(); });
    callStatic<void>(recorder, "reset");
    callStatic<void>(javaTimer, "drive");
    standIn = std::make_unique<backend::Backend>(folder.writable() + "backend", backend::serveFixedAnswers);
    standIn->installRoute();
}

void SdkTest::TearDown()
{
    callStatic<void>(recorder, "reset");
    standIn = nullptr;
    os::Errand::awaitAll();
    // The queued functions may start new work, hence the second wait before the singletons go.
    vestra::runQueuedFunctions();
    os::Errand::awaitAll();
    os::resetSingletons();
    os::Errand::setOrdered(false);
    Stage::TearDown();
    // The hook holds a pointer to this fixture, so it must not outlive it.
    vestra::UserDefaults::setSpaceHook({});
}

void SdkTest::pass(float seconds)
{
    // Rounding keeps 0.2 / 0.05 at 4 frames even if the quotient comes out slightly below. Less
    // than 0.025 seconds plays no frame.
    for (long frames = std::lround(seconds / frameSeconds); frames > 0; --frames) {
        ASSERT_TRUE(os::Errand::awaitAll()) << "work on another thread did not end";
        os::clock::shift(frameSeconds);
        standIn->step();
        callStatic<void>(javaTimer, "step");
        director->runFrame(frameSeconds, vestra::Director::FrameEnd::Visited);
    }
}

void SdkTest::restart()
{
    // Lets work that is under way finish before its singletons vanish.
    pass();
    os::resetSingletons();
}

void SdkTest::detachServices()
{
    using namespace tarvik;
    using std::make_unique;
    services() = { make_unique<IdleAdService>(), make_unique<IdleValuationService>(), make_unique<IdleAnalyticsService>(),
        make_unique<IdleAttributionService>(), make_unique<IdleStatisticsService>(), make_unique<IdleHotUpdateService>() };
}

void SdkTest::package(const std::string& name, const std::string& content)
{
    TemporaryFolder::write(folder.packaged() + name, content);
}

SdkTest::Lines SdkTest::takeCalls()
{
    Lines calls = kivcore::split(callStatic<std::string>(recorder, "takeLog"), "\n");
    std::erase(calls, "");
    // Cuts through the first dot. A line without one stays whole, since npos + 1 is 0.
    for (std::string& call : calls)
        call.erase(0, call.find('.') + 1);
    return calls;
}

void SdkTest::answer(const std::string& method, const std::string& text)
{
    // "isInstalledApp" becomes "common/platform.isInstalledApp"; a name with a slash goes through
    // unchanged.
    callStatic<void>(recorder, "answer", method.find('/') == method.npos ? "common/platform." + method : method, text);
}

void SdkTest::adCourse(const std::string& key, const std::string& json) { callStatic<void>(recorder, "adCourse", key, json); }

backend::HttpServer& SdkTest::http() { return standIn->http(); }
