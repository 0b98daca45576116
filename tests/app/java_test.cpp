/*
 * Checks the bridge between C++ and Java in both directions. The jni templates look a method up by
 * class, name and argument types, and the tests read what came over from a result or from the
 * recorder's log. Later tests go through UserDefaults and Vibrator, which use the bridge, and
 * through the queue that brings Java work to the engine thread. JavaTest resets the recorder
 * before each test, but C++ singletons keep their state.
 */
#include "tests/app/java_fixture.h"

#include "platform/base/log.h"
#include "platform/engine/action/scheduler.h"
#include "platform/engine/device/vibrator.h"
#include "platform/engine/file/user_defaults.h"

#include <gmock/gmock.h>
#include <thread>

using namespace vestra;
using testing::HasSubstr;

namespace {

constexpr const char* platform = "common/platform";

using Java = JavaTest;

TEST_F(Java, carriesEveryKindBothWays)
{
    EXPECT_EQ(jni::callStatic<int>(platform, "getAppVersion"), 1);
    EXPECT_EQ(jni::packageName(), "com.example.game");
    EXPECT_TRUE(jni::callStatic<bool>(platform, "isNetworkAvailable"));
    EXPECT_GT(jni::callStatic<double>(platform, "getInstallTime"), 1.7e9);
    jni::callStatic<void>(platform, "setLongForKey", "n", -5);
    EXPECT_EQ(jni::callStatic<int64_t>(platform, "getLongForKey", "n"), -5);
    EXPECT_EQ(jni::callStatic<int>(platform, "getLongForKey", "none", 7), 7);

    const std::string text = "瓶子 🍾 \"é\"";
    jni::callStatic<void>(platform, "setStringForKey", "s", text);
    EXPECT_EQ(jni::callStatic<std::string>(platform, "getStringForKey", "s"), text);
    // 1 << 40 does not fit into 32 bits, and the length 2 has to be given because the first byte
    // is a zero, which would end a C string. The log shows the bytes in hexadecimal, 00ff.
    jni::callStatic<void>(platform, "saveSnapshot", "a", "b", int64_t(1) << 40, int64_t(2), int64_t(3), Data("\0\xff", 2));
    jni::callStatic<void>(platform, "showDialog", "title", "🍾\n", std::vector<std::string> { "yes", "no" });
    jni::callStatic<void>(platform, "sendAdjustAdRevenue", 0.5f, "network", "unit", "place");
    EXPECT_EQ(takeLog(),
        "common/platform.saveSnapshot(\"a\",\"b\",1099511627776,2,3,00ff)\n"
        "common/platform.showDialog(\"title\",\"🍾\\n\",[\"yes\",\"no\"])\n"
        "common/platform.sendAdjustAdRevenue(0.5,\"network\",\"unit\",\"place\")");
}

TEST_F(Java, answersNothingForWhatIsMissingOrThrows)
{
    EXPECT_EQ(jni::callStatic<int>("no/such/Class", "get"), 0);
    EXPECT_EQ(jni::callStatic<std::string>(platform, "noSuchMethod"), "");
    // The arguments decide the signature that is looked up, so an added int asks for a method that
    // does not exist.
    EXPECT_EQ(jni::callStatic<int>(platform, "getAppVersion", 1), 0) << "another signature";
    EXPECT_EQ(jni::callStatic<std::string>("org/vestra/lib/VestraHelper", "getPreference", "none"), "");

    std::string line;
    // Keeps the last line only. The sink refers to a local variable, so it must be taken off
    // before the test ends.
    os::setLogSink([&](int, const std::string&, const std::string& text) { line = text; });
    answer("common/platform.getAppVersion", "not a number");
    EXPECT_EQ(jni::callStatic<int>(platform, "getAppVersion"), 0);
    os::setLogSink({});
    EXPECT_THAT(line, HasSubstr("NumberFormatException"));
    // An exception left pending would make most further JNI calls illegal, so the bridge has to
    // clear it.
    EXPECT_FALSE(jni::env()->ExceptionCheck());
}

TEST_F(Java, servesAnyThread)
{
    std::vector<std::jthread> threads;
    for (int i = 0; i < 8; ++i)
        threads.emplace_back([i] {
            // Each thread has its own key, so another number than n would mean that calls of
            // different threads get mixed, and -1 that the value is not there. The threads are
            // joined when the vector goes, at the end of the test.
            const std::string key = std::to_string(i);
            for (int n = 0; n < 200; ++n) {
                jni::callStatic<void>(platform, "setIntForKey", key, n);
                EXPECT_EQ(jni::callStatic<int>(platform, "getIntForKey", key, -1), n);
            }
        });
}

TEST_F(Java, comesBackToTheEngineThread)
{
    JNIEnv* env = jni::env();
    const auto construct
        = jni::findMethod("java/util/concurrent/FutureTask", "<init>", "(Ljava/lang/Runnable;Ljava/lang/Object;)V");
    const auto thread = jni::findMethod("java/lang/Thread", "<init>", "()V");
    // A Thread made without a Runnable serves as a Runnable that does nothing: the task only has
    // to tell whether it was run.
    const jni::LocalRef<> nothing = env->NewObject(thread.type, thread.id);
    const jni::GlobalRef task(jni::LocalRef<>(env->NewObject(construct.type, construct.id, nothing.get(), nullptr)));
    auto isDone = [&] { return jni::callMethod<bool>(task, "java/util/concurrent/FutureTask", "isDone"); };

    const auto post = jni::findStatic("org/vestra/lib/VestraHelper", "nativeRunOnEngineThread", "(Ljava/lang/Runnable;)V");
    env->CallStaticVoidMethod(post.type, post.id, task.get());
    // Posting only puts the task in the queue, even from the thread that empties it.
    EXPECT_FALSE(isDone());
    runQueuedFunctions();
    EXPECT_TRUE(isDone());
}

TEST_F(Java, keepsItsValuesInAFile)
{
    for (const char* value : { "first", "second", "瓶子" })
        jni::callStatic<void>(platform, "setStringForKey", "name", value);
    const auto construct = jni::findMethod("standin/Store", "<init>", "(Ljava/lang/String;)V");
    const jni::LocalRef<> name = jni::fromText("values");
    // A second store under the same name has to find the last of the three values by itself.
    const jni::GlobalRef again(jni::LocalRef<>(jni::env()->NewObject(construct.type, construct.id, name.get())));
    EXPECT_EQ(jni::callMethod<std::string>(again, "standin/Store", "get", "name"), "瓶子");
}

TEST_F(Java, handsThePhonesPreferencesToTheUserDefaults)
{
    auto save = [](const char* key, const char* value) {
        jni::callStatic<void>("com/kiv/core/NativeUtils", "saveToSharedPreferences", key, value);
    };
    UserDefaults& defaults = *UserDefaults::getInstance();
    save("adsource_idfa", "some id");
    save("count", "12");
    EXPECT_EQ(defaults.getStringForKey("adsource_idfa"), "some id");
    EXPECT_EQ(defaults.getIntegerForKey("count"), 12);
    // The first read has moved the value: Java no longer has it, and the next read is answered by
    // the defaults themselves.
    EXPECT_EQ(jni::callStatic<std::string>("org/vestra/lib/VestraHelper", "getPreference", "adsource_idfa"), "");
    EXPECT_EQ(defaults.getStringForKey("adsource_idfa"), "some id");
    EXPECT_EQ(defaults.getStringForKey("none", "fallback"), "fallback");
}

TEST_F(Java, vibratesOnlyWhenSwitchedOn)
{
    Vibrator& vibrator = *Vibrator::getInstance();
    vibrator.vibrate(1, 2);
    vibrator.setEnable(true);
    vibrator.vibrate(3, 4);
    vibrator.vibratePredefined("click");
    vibrator.playVibrationSequence("弱,15");
    // The vibrator is one object for all tests, so it goes back to off. The call with 1 and 2,
    // made before it was switched on, must be missing from the log.
    vibrator.setEnable(false);
    EXPECT_EQ(takeLog(),
        "org/vestra/lib/VestraHelper.vibrate(3,4)\n"
        "org/vestra/lib/VestraHelper.vibratePredfined(\"click\")\n"
        "org/vestra/lib/VestraHelper.playVibrationSequence(\"弱,15\")");
}

}
