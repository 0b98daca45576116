#include "platform/base/singleton.h"

#include <vector>

namespace os {

namespace {

std::vector<std::function<void()>>& singletonDestroyers()
{
    static auto* destroyers = new std::vector<std::function<void()>>;
    return *destroyers;
}

// The lock is not held while a singleton is destroyed, since its destructor may wait for a thread that asks for another.
std::function<void()> takeYoungestDestroyer()
{
    const std::lock_guard lock(detail::singletonMutex());
    if (singletonDestroyers().empty())
        return {};
    auto destroy = std::move(singletonDestroyers().back());
    singletonDestroyers().pop_back();
    return destroy;
}

}

void resetSingletons()
{
    while (const auto destroy = takeYoungestDestroyer())
        destroy();
}

std::recursive_mutex& detail::singletonMutex()
{
    static auto* mutex = new std::recursive_mutex;
    return *mutex;
}

void detail::rememberSingleton(std::function<void()> destroy) { singletonDestroyers().push_back(std::move(destroy)); }

}
