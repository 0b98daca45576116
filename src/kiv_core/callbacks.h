// Waiting for several things at once.
#pragma once

#include <functional>
#include <memory>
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

}
