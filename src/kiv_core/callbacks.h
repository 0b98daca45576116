// Functions that are handed out now and called later.
#pragma once

#include <functional>
#include <memory>
#include <type_traits>
#include <utility>

namespace kivcore {

// All copies of the result count together: `done` runs once, with the count-th call. At once when there is nothing to wait for.
inline std::function<void()> afterAll(int count, std::function<void()> done)
{
    if (count <= 0) {
        done();
        return [] {};
    }
    return [left = std::make_shared<int>(count), done = std::move(done)] {
        if (--*left == 0)
            done();
    };
}

// Wraps functions that others keep for longer than their owner lives. After the end they do nothing and answer nothing.
class Lifetime {
public:
    template <typename Function> auto guard(Function function) const
    {
        return [alive = std::weak_ptr<char>(token), function = std::move(function)](auto&&... arguments) {
            using Result = std::invoke_result_t<const Function&, decltype(arguments)...>;
            if (alive.expired())
                return Result();
            return function(std::forward<decltype(arguments)>(arguments)...);
        };
    }
    void end() { token = std::make_shared<char>(); } // a new life begins

private:
    std::shared_ptr<char> token = std::make_shared<char>();
};

}
