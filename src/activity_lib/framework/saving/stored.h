// The two ways in which activities save: single values in the user defaults, and whole JSON documents.
#pragma once

#include "platform/engine/file/user_defaults.h"
#include "src/kiv_core/json/data_default.h"

#include <limits>
#include <optional>
#include <string>

namespace actlib {

// A saved number that no play can lead to is damaged. This gives the nearest one that is possible, with a line in the log.
int mendSavedNumber(const std::string& name, int saved, int lowest, int highest = std::numeric_limits<int>::max());

// One entry of the user defaults: a bool, int, int64_t, double or std::string. What is set is stored at once.
template <typename T> class Stored {
public:
    explicit Stored(std::string key, T fallback = {}) : key(std::move(key)), fallback(std::move(fallback)) { }

    // For an int: the same entry, which mends a value outside these limits when it reads one.
    Stored within(int lowest, int highest = std::numeric_limits<int>::max()) &&
    {
        limits = { lowest, highest };
        return std::move(*this);
    }

    T get() const;
    operator T() const { return get(); }
    void set(const T& value) const;
    void add(const T& amount) const { set(get() + amount); }
    void reset() const { set(fallback); }

private:
    int mended(int saved) const;

    std::string key;
    T fallback;
    std::optional<std::pair<int, int>> limits;
};

// A JSON document under a key, which can be saved a little later and is saved when the game goes to the background.
class SavedDocument : public zaroz::DataDefault {
public:
    explicit SavedDocument(const std::string& key); // Reads the document; the derived class then takes its fields from it.
    ~SavedDocument() override;

    void saveDataDelay(float seconds); // Counted from the latest request; at once for 0.
    void saveDataNoDelay();
    void toBackground() override { saveDataNoDelay(); }

protected:
    virtual void writeData() = 0; // Puts the fields into the document.

private:
    std::string saveKey;
};

template <typename T> T Stored<T>::get() const
{
    vestra::UserDefaults& store = *vestra::UserDefaults::getInstance();
    if constexpr (std::is_same_v<T, bool>)
        return store.getBoolForKey(key, fallback);
    else if constexpr (std::is_same_v<T, int>)
        return mended(store.getIntegerForKey(key, fallback));
    else if constexpr (std::is_same_v<T, int64_t>)
        return store.getInt64ForKey(key, fallback);
    else if constexpr (std::is_same_v<T, double>)
        return store.getDoubleForKey(key, fallback);
    else
        return store.getStringForKey(key, fallback);
}

template <typename T> int Stored<T>::mended(int saved) const
{
    const int sound = limits ? mendSavedNumber(key, saved, limits->first, limits->second) : saved;
    if (sound != saved)
        set(sound);
    return sound;
}

template <typename T> void Stored<T>::set(const T& value) const
{
    vestra::UserDefaults& store = *vestra::UserDefaults::getInstance();
    if constexpr (std::is_same_v<T, bool>)
        store.setBoolForKey(key, value);
    else if constexpr (std::is_same_v<T, int>)
        store.setIntegerForKey(key, value);
    else if constexpr (std::is_same_v<T, int64_t>)
        store.setInt64ForKey(key, value);
    else if constexpr (std::is_same_v<T, double>)
        store.setDoubleForKey(key, value);
    else
        store.setStringForKey(key, value);
    store.flush();
}

}
