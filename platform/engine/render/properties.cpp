/*
 * Reads a text of nested blocks into a tree and answers questions about its values. read() goes
 * line by line with a stack of open blocks: properties and new blocks go to the innermost one, and
 * a closing brace returns to its parent. Any line that does not fit makes the whole document null.
 * Values stay text until a getter asks for them; the numeric getters parse them on each call and
 * go by how many numbers they find.
 */
#include "platform/engine/render/properties.h"

#include "platform/base/log.h"
#include "platform/engine/file/file_utils.h"

#include <algorithm>
#include <cstdlib>

namespace vestra {

namespace {

// Returns a view into the same characters, so it lives only as long as they do. The carriage
// return counts as blank, which makes Windows line ends harmless.
std::string_view trimmed(std::string_view text)
{
    constexpr std::string_view blanks = " \t\r\n";
    const size_t start = text.find_first_not_of(blanks);
    return start == text.npos ? std::string_view() : text.substr(start, text.find_last_not_of(blanks) - start + 1);
}

}

Properties* Properties::create(const std::string& path)
{
    const std::string fullPath = FileUtils::getInstance()->fullPathForFilename(path);
    if (fullPath.empty())
        return nullptr;
    RefPtr<Properties> top = read(FileUtils::getInstance()->getStringFromFile(fullPath));
    if (!top) {
        os::log(os::LogError, "properties", "not a properties document: " + path);
        return nullptr;
    }
    // Keeps the tree alive once the local reference is gone, until the autorelease takes effect.
    top->retain();
    top->autorelease();
    return top;
}

// A block opens either as "pass 0 {" or with the brace alone on a later line. In the second form
// the header waits, and nothing but blank lines, comments and the brace may follow it.
RefPtr<Properties> Properties::read(std::string_view text)
{
    auto top = makeRef<Properties>();
    std::vector<Properties*> open { top };
    std::string_view header; // a block's first line whose brace is still to come
    bool hasHeader = false;

    while (!text.empty()) {
        const size_t end = std::min(text.find('\n'), text.size());
        std::string_view line = text.substr(0, end);
        text.remove_prefix(std::min(end + 1, text.size()));
        // Everything from the first "//" is dropped, within a value too.
        line = trimmed(line.substr(0, line.find("//")));
        if (line.empty())
            continue;

        const size_t equals = line.find('=');
        // Tested before the braces, so a value may contain them. The split is at the first equals
        // sign: "a = b = c" gives "a" the value "b = c".
        if (!hasHeader && equals != line.npos) {
            open.back()->properties.push_back(
                { std::string(trimmed(line.substr(0, equals))), std::string(trimmed(line.substr(equals + 1))) });
        } else if (line == "}" && !hasHeader && open.size() > 1) {
            // The top level is never popped, so a closing brace too many is an error.
            open.pop_back();
        } else if (line.ends_with('{') && hasHeader == (line.size() == 1)) {
            // A lone brace needs a waiting header, and a brace after text needs that there is
            // none.
            if (!hasHeader)
                header = trimmed(line.substr(0, line.size() - 1));
            hasHeader = false;
            auto block = makeRef<Properties>();
            // The kind ends at the first blank and the rest is the id: "sampler u_texture0" gives
            // "sampler" and "u_texture0". Without a blank the id is empty.
            const size_t blank = std::min(header.find_first_of(" \t"), header.size());
            block->kind = header.substr(0, blank);
            block->id = trimmed(header.substr(blank));
            open.back()->namespaces.push_back(block);
            // The stack holds plain pointers; the parent's list owns the block.
            open.push_back(block);
        } else if (!hasHeader && line.find_first_of("{}") == line.npos) {
            header = line;
            hasHeader = true;
        } else {
            return nullptr;
        }
    }
    // A block left open, or a header whose brace never came, makes the document malformed.
    return open.size() == 1 && !hasHeader ? top : nullptr;
}

// The position is kept in the object and never goes back, so the blocks can be walked through once
// only. nextProperty() works alike, with a position of its own.
Properties* Properties::nextNamespace()
{
    return nextNamespaceIndex < namespaces.size() ? namespaces[nextNamespaceIndex++].get() : nullptr;
}

const char* Properties::nextProperty()
{
    return nextPropertyIndex < properties.size() ? properties[nextPropertyIndex++].name.c_str() : nullptr;
}

const std::string* Properties::find(const std::string& name) const
{
    // When a name occurs twice, the first one counts.
    auto found = std::find_if(properties.begin(), properties.end(), [&](const Property& each) { return each.name == name; });
    return found == properties.end() ? nullptr : &found->value;
}

std::string Properties::getString(const std::string& name, const std::string& fallback) const
{
    const std::string* value = find(name);
    return value ? *value : fallback;
}

// "1, 0.5" gives two numbers and "1," gives one. "1 2" and "1, x" give an empty list, because one
// bad part makes the whole value a text.
std::vector<float> Properties::numbers(const std::string& name) const
{
    const std::string* value = find(name);
    std::vector<float> result;
    const char* text = value ? value->c_str() : "";
    while (*text) {
        char* end = nullptr;
        result.push_back(std::strtof(text, &end));
        const size_t blanks = std::string_view(end).find_first_not_of(" \t");
        // strtof() did not move, so there is no number here; the 0 just added is thrown away with
        // the rest.
        if (end == text)
            return {};
        text = blanks == std::string_view::npos ? "" : end + blanks;
        if (*text && *text++ != ',')
            return {};
    }
    return result;
}

// Goes by the count alone: "1, 2" is a Vec2, while five numbers are a text.
Properties::Type Properties::getType(const std::string& name) const
{
    switch (numbers(name).size()) {
    case 1: return Type::Number;
    case 2: return Type::Vec2;
    case 3: return Type::Vec3;
    case 4: return Type::Vec4;
    case 16: return Type::Matrix;
    default: return Type::Text;
    }
}

float Properties::getFloat(const std::string& name) const
{
    const std::vector<float> values = numbers(name);
    return values.size() == 1 ? values[0] : 0;
}

Vec2 Properties::getVec2(const std::string& name) const
{
    const std::vector<float> values = numbers(name);
    return values.size() == 2 ? Vec2 { values[0], values[1] } : Vec2();
}

Vec3 Properties::getVec3(const std::string& name) const
{
    const std::vector<float> values = numbers(name);
    return values.size() == 3 ? Vec3 { values[0], values[1], values[2] } : Vec3();
}

Vec4 Properties::getVec4(const std::string& name) const
{
    const std::vector<float> values = numbers(name);
    return values.size() == 4 ? Vec4 { values[0], values[1], values[2], values[3] } : Vec4();
}

Mat4 Properties::getMat4(const std::string& name) const
{
    const std::vector<float> values = numbers(name);
    Mat4 result;
    // Any other count leaves the matrix as its default constructor made it.
    if (values.size() == result.m.size())
        std::copy(values.begin(), values.end(), result.m.begin());
    return result;
}

bool Properties::getBool(const std::string& name) const { return getString(name) == "true"; }

}
