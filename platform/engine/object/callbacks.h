// Functions that are handed out now and called later, when their owner may be gone.
//
//   guard(ref, f), Lifetime::guard(f)   f, or nothing once the owner has gone
//   Once<void(bool)>                    a callback that runs at most once
//   Signal<int>                         a list of callbacks, each as long as its Connection lives
//   Watched<Delegate>                   a pointer to a plain object that turns null when the object goes
#pragma once

#include "platform/engine/object/ref.h"

#include <functional>
#include <memory>
#include <type_traits>

namespace vestra {

// Wraps a function so that it runs only while `hold()` returns something true, which is kept during the call.
// Afterwards a call does nothing and answers with an empty value.
template <typename Hold, typename Function> struct Guarded {
    Hold hold;
    mutable Function function;

    template <typename... Arguments> auto operator()(Arguments&&... arguments) const
        -> std::invoke_result_t<Function&, Arguments...>
    {
        if (const auto owner = hold())
            return function(std::forward<Arguments>(arguments)...);
        return std::invoke_result_t<Function&, Arguments...>();
    }
};

// Guards a function with a reference-counted owner, which is retained during the call.
template <typename Function> auto guard(Ref* owner, Function function)
{
    auto hold = [weak = Weak<Ref>(owner)] { return RefPtr<Ref>(weak.get()); };
    return Guarded<decltype(hold), Function> { std::move(hold), std::move(function) };
}

// Make this a member of a plain object. The functions that it has guarded do nothing once it is destroyed.
// Guarded functions may be copied on any thread, but are called on the owner's.
class Lifetime {
public:
    using Watch = std::weak_ptr<const void>;

    Lifetime() = default;
    Lifetime(const Lifetime&) { } // the copy of an object has a life of its own
    Lifetime& operator=(const Lifetime&) { return *this; }

    template <typename Function> auto guard(Function function) const
    {
        auto hold = [life = watch()] { return !life.expired(); };
        return Guarded<decltype(hold), Function> { std::move(hold), std::move(function) };
    }

    // The same for callers on other threads: the function runs later, on the engine thread, with copies of the arguments.
    template <typename Function> auto guardOnEngineThread(Function function) const
    {
        return [guarded = guard(std::move(function))](auto... arguments) { post([=] { guarded(arguments...); }); };
    }

    Watch watch() const { return token; } // Expires when the lifetime ends.
    void end() { token = std::make_shared<char>(); } // Disables all functions guarded so far; later ones work again.

private:
    static void post(std::function<void()> function);

    std::shared_ptr<const void> token = std::make_shared<char>();
};

// The base of a delegate or listener interface that others point to without owning it.
class Watchable {
public:
    Lifetime::Watch watch() const { return watchedLife.watch(); }

private:
    Lifetime watchedLife;
};

template <typename T> class Watched {
public:
    Watched() = default;
    Watched(T* object) : object(object), life(object ? object->Watchable::watch() : Lifetime::Watch()) { }

    T* get() const { return life.expired() ? nullptr : object; }
    T* operator->() const { return get(); }
    operator T*() const { return get(); }

private:
    T* object = nullptr;
    Lifetime::Watch life;
};

// Of all its copies together, only the first call runs the function. The function may destroy or reassign the Once.
template <typename Signature> class Once;
template <typename... Arguments> class Once<void(Arguments...)> {
public:
    using Function = std::function<void(Arguments...)>;

    Once() = default;
    Once(std::nullptr_t) { }
    template <typename Given>
    requires(!std::same_as<Given, Once> && std::invocable<Given&, Arguments...>) Once(Given given)
        : function(std::make_shared<Function>(std::move(given)))
    {
    }

    void operator()(Arguments... arguments) const
    {
        if (*this)
            std::exchange(*function, nullptr)(std::forward<Arguments>(arguments)...);
    }
    explicit operator bool() const { return function && *function; } // whether it is still to be called

private:
    std::shared_ptr<Function> function;
};

// A callback stays on its signal as long as this lives. Either may outlive the other.
class [[nodiscard]] Connection {
public:
    Connection() = default;
    explicit Connection(std::shared_ptr<void> callback) : callback(std::move(callback)) { }

    void disconnect() { callback = nullptr; }
    explicit operator bool() const { return callback != nullptr; }

private:
    std::shared_ptr<void> callback;
};

// Calls its callbacks in the order in which they were connected. A callback may connect, disconnect, emit again or
// destroy the signal: one that was disconnected is not called any more, a new one hears the next emission. One thread only.
template <typename... Arguments> class Signal {
public:
    using Callback = std::function<void(Arguments...)>;

    Connection connect(Callback callback)
    {
        std::erase_if(callbacks, [](const auto& old) { return old.expired(); });
        const auto kept = std::make_shared<Callback>(std::move(callback));
        callbacks.push_back(kept);
        return Connection(kept);
    }

    void emit(Arguments... arguments) const
    {
        for (const auto& connected : std::vector(callbacks)) {
            if (const auto callback = connected.lock())
                (*callback)(arguments...);
        }
    }

private:
    std::vector<std::weak_ptr<Callback>> callbacks;
};

}
