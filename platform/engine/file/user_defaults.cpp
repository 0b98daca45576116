/*
 * Answers typed questions about settings from the KeyValueSpace that the installed hook returns,
 * or from one in memory when there is none. Every call asks space() afresh, so a new hook takes
 * effect at the next call. The getters, except the one for data, share the `get` template, which
 * on a miss also tries the preferences of the phone's application layer and moves a value over.
 * Setters write straight to the space, and data travels as Base64 text.
 */
#include "platform/engine/file/user_defaults.h"

#include "platform/engine/file/encoding.h"
#include "platform/engine/file/memory_space.h"
#include "platform/engine/java/jni.h"
#include "platform/engine/object/value.h"

#include <cstdlib>
#include <map>
#include <memory>
#include <mutex>
#include <variant>

namespace vestra {

namespace {

// Holds the values while nothing better is installed.
class MemorySpace : public KeyValueSpace {
public:
    bool getBoolForKey(const std::string& key, bool fallback, bool* found) override { return number(key, fallback, found); }
    int32_t getIntegerForKey(const std::string& key, int32_t fallback, bool* found) override
    {
        return number(key, fallback, found);
    }
    int64_t getInt64ForKey(const std::string& key, int64_t fallback, bool* found) override
    {
        return number(key, fallback, found);
    }
    float getFloatForKey(const std::string& key, float fallback, bool* found) override { return number(key, fallback, found); }
    double getDoubleForKey(const std::string& key, double fallback, bool* found) override { return number(key, fallback, found); }
    std::string getStringForKey(const std::string& key, const std::string& fallback, bool* found) override
    {
        std::lock_guard lock(mutex);
        auto entry = values.find(key);
        // get_if gives null for a number, so a key that holds one counts as missing here.
        auto* text = entry == values.end() ? nullptr : std::get_if<std::string>(&entry->second);
        if (found)
            *found = text;
        return text ? *text : fallback;
    }

    // The casts pick the variant's alternative outright: whole numbers and bools are kept as
    // int64_t, fractions as double.
    bool setBoolForKey(const std::string& key, bool value) override { return set(key, int64_t(value)); }
    bool setIntegerForKey(const std::string& key, int32_t value) override { return set(key, int64_t(value)); }
    bool setInt64ForKey(const std::string& key, int64_t value) override { return set(key, value); }
    bool setFloatForKey(const std::string& key, float value) override { return set(key, double(value)); }
    bool setDoubleForKey(const std::string& key, double value) override { return set(key, value); }
    bool setStringForKey(const std::string& key, const std::string& value) override { return set(key, value); }
    void removeKey(const std::string& key) override
    {
        std::lock_guard lock(mutex);
        values.erase(key);
    }

private:
    using Stored = std::variant<int64_t, double, std::string>;

    // A stored number of either kind answers for each numeric type: true is kept as 1 and reads as
    // 1.0 through getDoubleForKey. A text is not converted and counts as missing.
    template <typename Number> Number number(const std::string& key, Number fallback, bool* found)
    {
        std::lock_guard lock(mutex);
        auto entry = values.find(key);
        // Alternatives 0 and 1 of `Stored` are the numbers, so the order of its types matters
        // here.
        const bool present = entry != values.end() && entry->second.index() < 2;
        if (found)
            *found = present;
        if (!present)
            return fallback;
        auto* whole = std::get_if<int64_t>(&entry->second);
        return whole ? static_cast<Number>(*whole) : static_cast<Number>(std::get<double>(entry->second));
    }

    bool set(const std::string& key, Stored value)
    {
        std::lock_guard lock(mutex);
        // The new value replaces the old one even when its type differs.
        values.insert_or_assign(key, std::move(value));
        return true;
    }

    // Guards `values`. It is not recursive, so a method that holds it must not call another that
    // locks it.
    std::mutex mutex;
    std::map<std::string, Stored> values;
};

using SpaceHook = std::function<KeyValueSpace*()>;

// `mutex` guards only `hook`, as `memory` has a lock of its own. The hook sits behind a shared
// pointer so that a call under way can finish with the old one while another thread installs a new
// one.
struct Installed {
    std::mutex mutex;
    std::shared_ptr<const SpaceHook> hook;
    MemorySpace memory;
};

Installed& installed()
{
    static auto* instance = new Installed; // asked while static objects are destroyed
    return *instance;
}

// The reference is used after the lock is released, so whoever supplies the hook must keep its
// space alive during the call.
KeyValueSpace& space()
{
    std::unique_lock lock(installed().mutex);
    const auto hook = installed().hook;
    lock.unlock(); // the space may be made by this very call, and reads settings meanwhile
    // No hook, an empty one and one that returns null all lead to the memory space. Values set
    // there are not carried over once a hook returns another space.
    KeyValueSpace* current = hook && *hook ? (*hook)() : nullptr;
    return current ? *current : installed().memory;
}

// Whole 64-bit numbers are parsed directly, because a double holds them exactly only up to 2^53:
// 9007199254740993 would turn into 9007199254740992. Every int32_t fits a double, so the last
// branch can serve it as well.
template <typename T> T fromText(const std::string& text)
{
    if constexpr (std::is_same_v<T, std::string>)
        return text;
    else if constexpr (std::is_same_v<T, bool>)
        return Value(text).asBool();
    else if constexpr (std::is_same_v<T, int64_t>)
        return std::strtoll(text.c_str(), nullptr, 10);
    else
        return static_cast<T>(Value(text).asDouble());
}

// The phone's application layer leaves values in its own preferences. They move over when they are first asked for.
template <typename T, typename Parameter> T get(T (KeyValueSpace::*getter)(const std::string&, Parameter, bool*),
    bool (KeyValueSpace::*setter)(const std::string&, Parameter), const std::string& key, const T& fallback)
{
    constexpr const char* phone = "org/vestra/lib/VestraHelper";
    bool found = false;
    T value = (space().*getter)(key, fallback, &found);
    // Without a Java machine there is no application layer to ask, and `value` is then the
    // fallback.
    if (found || !jni::vm())
        return value;
    const auto text = jni::callStatic<std::string>(phone, "getPreference", key);
    // An empty text stands for no preference, so the fallback is returned and nothing moves.
    if (text.empty())
        return value;
    value = fromText<T>(text);
    // The phone's copy goes only after the space has reported success. If the write fails, the
    // caller still gets the value and a later call tries the move again.
    if ((space().*setter)(key, value))
        jni::callStatic<void>(phone, "removePreference", key);
    return value;
}

}

// Each call makes a separate space, none of them the one that space() falls back on.
std::unique_ptr<KeyValueSpace> createMemorySpace() { return std::make_unique<MemorySpace>(); }

UserDefaults* UserDefaults::getInstance()
{
    static auto* instance = new UserDefaults;
    return instance;
}

// An empty hook brings the memory space back, with the values it had.
void UserDefaults::setSpaceHook(SpaceHook hook)
{
    std::lock_guard lock(installed().mutex);
    installed().hook = std::make_shared<const SpaceHook>(std::move(hook));
}

bool UserDefaults::getBoolForKey(const std::string& key, bool fallback)
{
    return get(&KeyValueSpace::getBoolForKey, &KeyValueSpace::setBoolForKey, key, fallback);
}

int UserDefaults::getIntegerForKey(const std::string& key, int fallback)
{
    return get(&KeyValueSpace::getIntegerForKey, &KeyValueSpace::setIntegerForKey, key, fallback);
}

int64_t UserDefaults::getInt64ForKey(const std::string& key, int64_t fallback)
{
    return get(&KeyValueSpace::getInt64ForKey, &KeyValueSpace::setInt64ForKey, key, fallback);
}

float UserDefaults::getFloatForKey(const std::string& key, float fallback)
{
    return get(&KeyValueSpace::getFloatForKey, &KeyValueSpace::setFloatForKey, key, fallback);
}

double UserDefaults::getDoubleForKey(const std::string& key, double fallback)
{
    return get(&KeyValueSpace::getDoubleForKey, &KeyValueSpace::setDoubleForKey, key, fallback);
}

std::string UserDefaults::getStringForKey(const std::string& key, const std::string& fallback)
{
    return get(&KeyValueSpace::getStringForKey, &KeyValueSpace::setStringForKey, key, fallback);
}

// Asks the space alone and not the phone's preferences. Text that is not valid Base64 gives the
// fallback too, whereas an empty text that was found decodes to empty data.
Data UserDefaults::getDataForKey(const std::string& key, const Data& fallback)
{
    bool found = false;
    const std::string text = space().getStringForKey(key, {}, &found);
    return found ? base64Decode(text).value_or(fallback) : fallback;
}

// The setters need not look at the phone's preferences: once the space holds the key, `get` finds
// it there and does not ask the phone.
void UserDefaults::setBoolForKey(const std::string& key, bool value) { space().setBoolForKey(key, value); }

void UserDefaults::setIntegerForKey(const std::string& key, int value) { space().setIntegerForKey(key, value); }

void UserDefaults::setInt64ForKey(const std::string& key, int64_t value) { space().setInt64ForKey(key, value); }

void UserDefaults::setFloatForKey(const std::string& key, float value) { space().setFloatForKey(key, value); }

void UserDefaults::setDoubleForKey(const std::string& key, double value) { space().setDoubleForKey(key, value); }

void UserDefaults::setStringForKey(const std::string& key, const std::string& value) { space().setStringForKey(key, value); }

void UserDefaults::setDataForKey(const std::string& key, const Data& value)
{
    // As Base64, bytes of any value, zeros included, survive in a space that keeps texts.
    space().setStringForKey(key, base64Encode(value.text()));
}

void UserDefaults::deleteValueForKey(const std::string& key) { space().removeKey(key); }

}
