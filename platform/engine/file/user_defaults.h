// Small settings by key. What is set can be read at once and survives a kill. Any thread, at any time.
#pragma once

#include "platform/engine/object/data.h"

#include <cstdint>
#include <functional>
#include <string>

namespace vestra {

// Where the values live; the game's data spaces implement it.
class KeyValueSpace {
public:
    virtual ~KeyValueSpace() = default;

    // Each returns the fallback when the key is absent, and sets `found`, if given, to whether it was present.
    virtual bool getBoolForKey(const std::string& key, bool fallback, bool* found) = 0;
    virtual int32_t getIntegerForKey(const std::string& key, int32_t fallback, bool* found) = 0;
    virtual int64_t getInt64ForKey(const std::string& key, int64_t fallback, bool* found) = 0;
    virtual float getFloatForKey(const std::string& key, float fallback, bool* found) = 0;
    virtual double getDoubleForKey(const std::string& key, double fallback, bool* found) = 0;
    virtual std::string getStringForKey(const std::string& key, const std::string& fallback, bool* found) = 0;

    virtual bool setBoolForKey(const std::string& key, bool value) = 0;
    virtual bool setIntegerForKey(const std::string& key, int32_t value) = 0;
    virtual bool setInt64ForKey(const std::string& key, int64_t value) = 0;
    virtual bool setFloatForKey(const std::string& key, float value) = 0;
    virtual bool setDoubleForKey(const std::string& key, double value) = 0;
    virtual bool setStringForKey(const std::string& key, const std::string& value) = 0;
    virtual void removeKey(const std::string& key) = 0;
};

class UserDefaults {
public:
    static UserDefaults* getInstance(); // never destroyed

    bool getBoolForKey(const std::string& key, bool fallback = false);
    int getIntegerForKey(const std::string& key, int fallback = 0);
    int64_t getInt64ForKey(const std::string& key, int64_t fallback = 0);
    float getFloatForKey(const std::string& key, float fallback = 0);
    double getDoubleForKey(const std::string& key, double fallback = 0);
    std::string getStringForKey(const std::string& key, const std::string& fallback = {});
    Data getDataForKey(const std::string& key, const Data& fallback = {});

    void setBoolForKey(const std::string& key, bool value);
    void setIntegerForKey(const std::string& key, int value);
    void setInt64ForKey(const std::string& key, int64_t value);
    void setFloatForKey(const std::string& key, float value);
    void setDoubleForKey(const std::string& key, double value);
    void setStringForKey(const std::string& key, const std::string& value);
    void setDataForKey(const std::string& key, const Data& value);

    void deleteValueForKey(const std::string& key);
    void flush() { } // everything is stored already

    // The function is called for every access, since the store may be replaced. Without one the values stay in memory.
    static void setSpaceHook(std::function<KeyValueSpace*()> hook);

private:
    UserDefaults() = default;
};

}
