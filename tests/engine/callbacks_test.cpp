/*
 * Checks the helpers that keep callbacks from outliving what they use: guards, watched pointers,
 * functions that run once, signals and singletons. Most tests destroy an object from inside its
 * own callback or between two calls, then look at what still runs.
 */
#include "platform/engine/object/callbacks.h"

#include "platform/base/singleton.h"

#include <gmock/gmock.h>
#include <optional>

namespace vestra {
namespace {

using testing::ElementsAre;

TEST(Guard, aFunctionEndsWithItsLifetimeAndAnswersEmpty)
{
    std::optional<Lifetime> life(std::in_place);
    const std::function<int(int)> early = life->guard([](int value) { return value + 1; });
    EXPECT_EQ(early(1), 2);
    // Cuts off what was guarded so far, but not the lifetime itself: later guards work until it is
    // destroyed. A function that was cut off answers with an empty value, here 0.
    life->end();
    const std::function<int(int)> late = life->guard([](int value) { return value + 1; });
    EXPECT_EQ(early(1), 0);
    EXPECT_EQ(late(1), 2);
    life.reset();
    EXPECT_EQ(late(1), 0);
}

TEST(Guard, aCountedOwnerOutlivesTheCallThatLetsItGo)
{
    auto owner = makeRef<Ref>();
    const Weak<Ref> weak = owner;
    int calls = 0;
    const auto letGo = guard(owner, [&] {
        owner = nullptr;
        // The guard holds the owner during the call, so the weak pointer is still set after the
        // last outside reference went. The second call finds no owner and does nothing, so the sum
        // stays at 1.
        calls += weak ? 1 : 100;
    });
    letGo();
    letGo();
    EXPECT_EQ(calls, 1);
}

TEST(Watched, turnsNullWithItsObject)
{
    std::optional<Watchable> object(std::in_place);
    const Watched<Watchable> pointer = &*object;
    EXPECT_EQ(pointer.get(), &*object);
    object.reset();
    EXPECT_EQ(pointer.get(), nullptr);
}

TEST(Once, allCopiesTogetherRunOnceEvenFromInsideTheCall)
{
    std::vector<int> heard;
    std::optional<Once<void(int)>> once;
    once.emplace([&](int value) {
        (*once)(2);
        // Destroys the object whose function is running; the captures must last for the line
        // below.
        once.reset();
        heard.push_back(value);
    });
    const std::function<void(int)> copy = *once;
    (*once)(1);
    copy(3);
    EXPECT_THAT(heard, ElementsAre(1));
    EXPECT_FALSE(Once<void()>(std::function<void()>()));
}

TEST(Signal, callbacksMayChangeOrDestroyItWhileItEmits)
{
    std::vector<std::string> heard;
    auto signal = std::make_unique<Signal<int>>();
    Connection second, late;
    const Connection first = signal->connect([&](int round) {
        heard.push_back("first");
        // Happens before its turn in the same round, so "second" is never heard.
        second.disconnect();
        if (round == 1)
            late = signal->connect([&](int) { heard.push_back("late"); });
        else
            signal = nullptr;
    });
    second = signal->connect([&](int) { heard.push_back("second"); });
    signal->emit(1);
    signal->emit(2);
    EXPECT_THAT(heard, ElementsAre("first", "first", "late"));
}

TEST(Singleton, aResetDestroysAUserBeforeWhatItUses)
{
    struct Used {
        int users = 0;
        ~Used() { EXPECT_EQ(users, 0); }
    };
    struct User {
        // The user is created first but needs the other during its own construction. The reset has
        // to destroy the user first, or its destructor would not find the counter it lowers.
        User() { ++os::singleton<Used>()->users; }
        ~User() { --os::singleton<Used>()->users; }
        int state = 0;
    };
    os::singleton<User>()->state = 1;
    EXPECT_EQ(os::singleton<User>()->state, 1);
    os::resetSingletons();
    EXPECT_EQ(os::singleton<User>()->state, 0);
}

}
}
