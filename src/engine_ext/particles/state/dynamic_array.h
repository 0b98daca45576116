// A growable array of plain elements. It keeps its memory when it shrinks, and it can work in somebody else's memory.
#pragma once

#include <algorithm>
#include <span>
#include <vector>

namespace RRP {

template <typename T> class dynamic_array {
public:
    dynamic_array() = default;
    dynamic_array(const dynamic_array&) = delete;
    dynamic_array& operator=(const dynamic_array&) = delete;

    // New elements have no particular value.
    void resize(size_t newCount)
    {
        if (newCount > room.size()) {
            std::vector<T> larger(std::max(newCount, room.size() * 2));
            std::copy_n(room.data(), count, larger.data());
            room = owned = std::move(larger);
        }
        count = newCount;
    }

    void assign(size_t newCount, const T& value)
    {
        resize(newCount);
        std::fill_n(data(), count, value);
    }

    // The elements are from now on those of the caller's memory, until the array outgrows it.
    void assignExternal(std::span<T> memory)
    {
        owned = std::vector<T>();
        room = memory;
        count = memory.size();
    }

    size_t size() const { return count; }
    T* data() { return room.data(); }
    const T* data() const { return room.data(); }
    T& operator[](size_t index) { return data()[index]; }
    const T& operator[](size_t index) const { return data()[index]; }

private:
    std::vector<T> owned;
    std::span<T> room;
    size_t count = 0;
};

}
