// The one object behind a getInstance(). It is made on first use and never destroyed, except between tests.
#pragma once

#include <atomic>
#include <functional>
#include <mutex>

namespace os {

// Destroys all singletons, the youngest first, so that the next use makes them afresh. Only for tests, when nothing runs.
void resetSingletons();

namespace detail {
std::recursive_mutex& singletonMutex();
void rememberSingleton(std::function<void()> destroy);
template <typename T> inline std::atomic<T*> singletonOf { nullptr };
}

// `make` returns a new T; it serves where the constructor is private or takes arguments.
template <typename T, typename Make> T* singleton(Make make)
{
    std::atomic<T*>& instance = detail::singletonOf<T>;
    if (T* made = instance)
        return made;
    const std::lock_guard lock(detail::singletonMutex());
    if (!instance) {
        instance = make();
        detail::rememberSingleton([] {
            delete detail::singletonOf<T>.load();
            detail::singletonOf<T> = nullptr;
        });
    }
    return instance;
}

template <typename T> T* singleton()
{
    return singleton<T>([] { return new T; });
}

}
