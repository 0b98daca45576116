// A whole number that is kept over restarts. It is read once, and every change is written at once. Engine thread only.
//
//   StoredCounter launches { "TarvikLoginGameNum" };
//   launches.add();
//   StoredCounter(fmt::format("{}levelFailNum", level)).add(); // a temporary one reads the store every time
#pragma once

#include <string>

namespace tarvik {

class StoredCounter {
public:
    enum class Store { Platform, UserDefaults }; // the application layer's key-value store, or the engine's

    explicit StoredCounter(std::string key, int missing = 0, Store store = Store::Platform);

    int get();
    void set(int value);
    void add(int amount = 1); // stops at the ends of the range
    void raise(int value); // sets it only when it is greater

private:
    static constexpr int unread = -1; // a stored -1 is therefore read again each time

    std::string key;
    int missing;
    Store store;
    int cache = unread;
};

}
