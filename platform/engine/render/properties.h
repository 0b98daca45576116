// A text of nested blocks: a kind, an optional id, and in braces lines `key = value` and further blocks.
#pragma once

#include "platform/engine/object/matrix.h"
#include "platform/engine/object/ref.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace vestra {

class Properties : public Ref {
public:
    enum class Type { Text, Number, Vec2, Vec3, Vec4, Matrix }; // 1, 2, 3, 4 or 16 numbers separated by commas

    // The file's top level, which has no kind; null when the file is missing or malformed.
    static Properties* create(const std::string& path);
    static RefPtr<Properties> read(std::string_view text);

    const std::string& getNamespace() const { return kind; }
    const std::string& getId() const { return id; }
    Properties* nextNamespace(); // in the order of the file, then null
    const char* nextProperty(); // its name; null after the last

    bool exists(const std::string& name) const { return find(name); }
    std::string getString(const std::string& name, const std::string& fallback = {}) const;
    Type getType(const std::string& name) const;
    // 0 where the value is of another type.
    float getFloat(const std::string& name) const;
    Vec2 getVec2(const std::string& name) const;
    Vec3 getVec3(const std::string& name) const;
    Vec4 getVec4(const std::string& name) const;
    Mat4 getMat4(const std::string& name) const;
    bool getBool(const std::string& name) const; // true only for "true"

private:
    struct Property {
        std::string name, value;
    };
    const std::string* find(const std::string& name) const;
    std::vector<float> numbers(const std::string& name) const; // empty for a text

    std::string kind, id;
    std::vector<Property> properties;
    RefVector<Properties> namespaces;
    size_t nextPropertyIndex = 0, nextNamespaceIndex = 0;
};

}
