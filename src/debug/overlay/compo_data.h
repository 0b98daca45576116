// Values by name that any node can carry.
#pragma once

#include "src/zaroz/node/node_component.h"

#include <map>

namespace zaroz::libdebug {

// Stores strings, raw pointers and engine objects in three separate maps, so the same key can be
// used once in each without a clash. Setting a key again replaces its value.
class CompoData : public NodeComponent<CompoData> {
public:
    static constexpr const char* Name = "CompoData_";

    void setValue(const std::string& key, const std::string& value) { values[key] = value; }
    std::string getValue(const std::string& key, const std::string& fallback = {}) const
    {
        const auto found = values.find(key);
        // Looking up with find leaves the map unchanged for an unknown key. The result is a copy,
        // so a temporary fallback is no danger.
        return found == values.end() ? fallback : found->second;
    }

    // Neither takes ownership.
    void setPtr(const std::string& key, void* pointer) { pointers[key] = pointer; }
    void setRefPtr(const std::string& key, vestra::Ref* object) { references[key] = object; }

private:
    std::map<std::string, std::string> values;
    std::map<std::string, void*> pointers;
    std::map<std::string, vestra::Weak<vestra::Ref>> references;
};

}
