// Calling a callback that may be empty, and waiting for several things at once.
#pragma once

#include <functional>
#include <memory>
#include <utility>

namespace os {

// Calls a copy, because the callback may replace itself.
template <typename Function, typename... Arguments> void callIfSet(Function callback, const Arguments&... arguments)
{
    if (callback)
        callback(arguments...);
}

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

}
