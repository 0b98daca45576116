// Works on one item at a time, first in, first out. The next one starts when the worker calls finish().
#pragma once

#include <deque>
#include <functional>

namespace mtp {

template <typename Item> class SerialQueue {
public:
    explicit SerialQueue(std::function<void(Item)> start) : start(std::move(start)) { }

    void add(Item item)
    {
        waiting.push_back(std::move(item));
        if (!busy)
            finish();
    }

    void finish()
    {
        busy = !waiting.empty();
        if (!busy)
            return;
        Item next = std::move(waiting.front());
        waiting.pop_front();
        start(std::move(next));
    }

    bool isBusy() const { return busy; }

private:
    const std::function<void(Item)> start;
    std::deque<Item> waiting;
    bool busy = false;
};

}
