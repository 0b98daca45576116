/*
 * Turns JSON text into Json values and back, and reads typed contents out of them. Json::parse()
 * runs a Parser whose methods call each other for nested values and advance one shared position;
 * an error ends the loops, and the half-built result is discarded. dump() and dumpCompact() run
 * the same Writer and differ only in spacing. The accessors answer a wrong type or a missing entry
 * with static empty values, so that they can return references.
 */
#include "platform/base/json.h"

#include "platform/base/device.h"

#include <charconv>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <string_view>

namespace json11 {

namespace {

// Bounds the recursion of parseValue(), and so the stack that a text can use up. The outermost
// value has depth 0, so 201 lists may sit inside each other if the innermost is empty; a value at
// depth 201 is refused.
constexpr int deepestNesting = 200;

const Json& nullValue()
{
    static const Json value;
    return value;
}

// Appends one value to `text`, recursing through lists and objects. The two views hold only what
// follows a comma or colon, a blank or nothing; the marks themselves are written here.
struct Writer {
    std::string_view afterComma;
    std::string_view afterColon;
    std::string text {};

    void write(const Json& json)
    {
        switch (json.type()) {
        case Json::NUL: text += "null"; break;
        case Json::NUMBER: writeNumber(json.number_value()); break;
        case Json::BOOL: text += json.bool_value() ? "true" : "false"; break;
        case Json::STRING: writeString(json.string_value()); break;
        case Json::ARRAY: writeArray(json.array_items()); break;
        case Json::OBJECT: writeObject(json.object_items()); break;
        }
    }

    void writeNumber(double number)
    {
        // JSON has no spelling for infinity or NaN, so both are written as null.
        if (!std::isfinite(number)) {
            text += "null";
            return;
        }
        // 17 significant digits bring back the same double when read again, at the price of 0.1
        // becoming 0.10000000000000001. The longest result has 24 characters, which fits.
        char digits[32];
        text.append(digits, std::snprintf(digits, sizeof digits, "%.17g", number));
    }

    void writeString(const std::string& string)
    {
        text += '"';
        for (char c : string) {
            switch (c) {
            case '"': text += "\\\""; break;
            case '\\': text += "\\\\"; break;
            case '\b': text += "\\b"; break;
            case '\f': text += "\\f"; break;
            case '\n': text += "\\n"; break;
            case '\r': text += "\\r"; break;
            case '\t': text += "\\t"; break;
            default:
                if (static_cast<unsigned char>(c) >= 0x20) {
                    text += c;
                } else {
                    char escape[8];
                    text.append(escape, std::snprintf(escape, sizeof escape, "\\u%04x", c));
                }
            }
        }
        text += '"';
    }

    void writeArray(const Json::array& items)
    {
        text += '[';
        const char* separator = "";
        for (const Json& item : items) {
            writeSeparator(separator);
            write(item);
        }
        text += ']';
    }

    void writeObject(const Json::object& members)
    {
        text += '{';
        const char* separator = "";
        for (const auto& [key, member] : members) {
            writeSeparator(separator);
            writeString(key);
            text += ':';
            text += afterColon;
            write(member);
        }
        text += '}';
    }

    // The caller's pointer is empty before the first item and a comma afterwards, so [2, 3] gets
    // one separator and an empty list none.
    void writeSeparator(const char*& separator)
    {
        if (*separator) {
            text += separator;
            text += afterComma;
        }
        separator = ",";
    }
};

// Recursive descent. The first error sticks; everything after it gives null.
class Parser {
public:
    Parser(std::string_view text, std::string& error, JsonParse mode) : text(text), error(error), withComments(mode == COMMENTS)
    {
    }

    // Only blanks, or comments if allowed, may follow the value. parseArray() can still return its
    // items after an error inside them, so the result is dropped here unless `error` is empty.
    Json parseDocument()
    {
        Json value = parseValue(0);
        skipBlanks();
        if (error.empty() && position != text.size())
            fail("text after the value");
        return error.empty() ? value : Json();
    }

private:
    Json fail(const std::string& reason)
    {
        if (error.empty())
            error = reason + " at byte " + std::to_string(position);
        return {};
    }

    // The end of the text looks like a zero byte, which matches no case of the callers, so they
    // need no bounds check of their own.
    char peek() const { return position < text.size() ? text[position] : '\0'; }

    // Moves on only after a full match, so the caller can try another word next. `position` must
    // not exceed the size of the text, or substr() throws.
    bool take(std::string_view expected)
    {
        if (text.substr(position, expected.size()) != expected)
            return false;
        position += expected.size();
        return true;
    }

    void skipBlanks()
    {
        do {
            while (position < text.size() && std::string_view(" \t\r\n").find(text[position]) != std::string_view::npos)
                ++position;
        } while (withComments && skipComment());
    }

    bool skipComment()
    {
        std::string_view end;
        if (take("//"))
            end = "\n";
        else if (take("/*"))
            end = "*/";
        else
            return false;
        size_t found = text.find(end, position);
        if (found == std::string_view::npos) {
            position = text.size();
            if (end == "*/")
                fail("unfinished comment");
            return false;
        }
        position = found + end.size();
        return true;
    }

    Json parseValue(int depth)
    {
        if (depth > deepestNesting)
            return fail("nested too deeply");
        skipBlanks();
        switch (peek()) {
        case '{': return parseObject(depth);
        case '[': return parseArray(depth);
        case '"': return parseString();
        case 't': return take("true") ? Json(true) : fail("unknown word");
        case 'f': return take("false") ? Json(false) : fail("unknown word");
        case 'n': return take("null") ? Json() : fail("unknown word");
        default: return parseNumber();
        }
    }

    Json parseNumber()
    {
        size_t start = position;
        take("-");
        // A leading zero stands alone: of 01 only the 0 is read, and the 1 then fails in the
        // caller as unexpected text.
        if (!take("0") && !skipDigits())
            return fail("expected a value");
        if (take(".") && !skipDigits())
            return fail("expected digits");
        if (take("e") || take("E")) {
            if (!take("+"))
                take("-");
            if (!skipDigits())
                return fail("expected digits");
        }
        // strtod() needs a terminated string, which a view into the text is not. It reads 1e999 as
        // infinity, which Writer turns into null.
        const std::string digits(text.substr(start, position - start));
        return std::strtod(digits.c_str(), nullptr);
    }

    bool skipDigits()
    {
        size_t start = position;
        while (peek() >= '0' && peek() <= '9')
            ++position;
        return position > start;
    }

    std::string parseString()
    {
        std::string result;
        ++position; // the opening quote
        while (error.empty()) {
            if (position >= text.size()) {
                fail("unfinished text");
                break;
            }
            char c = text[position++];
            if (c == '"')
                return result;
            if (static_cast<unsigned char>(c) < 0x20)
                fail("control character in a text");
            else if (c == '\\')
                parseEscape(result);
            else
                result += c;
        }
        return {};
    }

    void parseEscape(std::string& result)
    {
        char c = peek();
        position += position < text.size();
        switch (c) {
        case '"':
        case '\\':
        case '/': result += c; break;
        case 'b': result += '\b'; break;
        case 'f': result += '\f'; break;
        case 'n': result += '\n'; break;
        case 'r': result += '\r'; break;
        case 't': result += '\t'; break;
        case 'u': appendUtf8(result, parseCodePoint()); break;
        default: fail("unknown escape");
        }
    }

    uint32_t parseCodePoint()
    {
        uint32_t first = parseHex();
        if (first < 0xD800 || first > 0xDFFF)
            return first;
        constexpr uint32_t replacement = 0xFFFD;
        if (first > 0xDBFF || !take("\\u"))
            return replacement;
        uint32_t second = parseHex();
        if (second < 0xDC00 || second > 0xDFFF)
            return replacement;
        return 0x10000 + ((first - 0xD800) << 10) + (second - 0xDC00);
    }

    uint32_t parseHex()
    {
        uint32_t code = 0;
        std::string_view digits = text.substr(std::min(position, text.size()), 4);
        auto [end, problem] = std::from_chars(digits.data(), digits.data() + digits.size(), code, 16);
        // from_chars() stops at the first character that is no hexadecimal digit, so 12G4 ends
        // early and is refused, as is a text with fewer than four characters left.
        if (digits.size() < 4 || end != digits.data() + 4)
            fail("expected four hexadecimal digits");
        position += digits.size();
        return code;
    }

    // `following` counts the bytes after the lead byte. For 0x20AC it is 2: the lead is 0xE0 |
    // 0x2, then come 0x82 and 0xAC, giving E2 82 AC.
    static void appendUtf8(std::string& result, uint32_t code)
    {
        if (code < 0x80) {
            result += static_cast<char>(code);
            return;
        }
        int following = code < 0x800 ? 1 : code < 0x10000 ? 2 : 3;
        constexpr int leads[] = { 0, 0xC0, 0xE0, 0xF0 };
        result += static_cast<char>(leads[following] | code >> (6 * following));
        while (following-- > 0)
            result += static_cast<char>(0x80 | (code >> (6 * following) & 0x3F));
    }

    Json parseArray(int depth)
    {
        Json::array items;
        ++position;
        skipBlanks();
        if (take("]"))
            return items;
        while (error.empty()) {
            items.push_back(parseValue(depth + 1));
            skipBlanks();
            if (take("]"))
                return items;
            if (!take(","))
                fail("expected , or ]");
        }
        return {};
    }

    Json parseObject(int depth)
    {
        Json::object members;
        ++position;
        skipBlanks();
        if (take("}"))
            return members;
        while (error.empty()) {
            skipBlanks();
            if (peek() != '"')
                return fail("expected a key");
            std::string key = parseString();
            skipBlanks();
            if (!take(":"))
                return fail("expected :");
            // A repeated key overwrites the earlier member, so {"a":1,"a":2} keeps the 2.
            members[std::move(key)] = parseValue(depth + 1);
            skipBlanks();
            if (take("}"))
                return members;
            if (!take(","))
                fail("expected , or }");
        }
        return {};
    }

    std::string_view text;
    // Belongs to the caller and doubles as the flag that stops the loops; it must be empty at the
    // start, which Json::parse() sees to.
    std::string& error;
    bool withComments;
    size_t position = 0;
};

}

Json Json::parse(const std::string& text, std::string& error, JsonParse mode)
{
    error.clear();
    return Parser(text, error, mode).parseDocument();
}

// The accessors fetch by the enumerators of Type, so their order must match the alternatives of
// the variant in json.h.
double Json::number_value() const { return is_number() ? std::get<NUMBER>(value) : 0; }

int Json::int_value() const { return os::toInt(number_value()); }

bool Json::bool_value() const { return is_bool() && std::get<BOOL>(value); }

const std::string& Json::string_value() const
{
    static const std::string empty;
    return is_string() ? std::get<STRING>(value) : empty;
}

const Json::array& Json::array_items() const
{
    static const array empty;
    return is_array() ? *std::get<ARRAY>(value) : empty;
}

const Json::object& Json::object_items() const
{
    static const object empty;
    return is_object() ? *std::get<OBJECT>(value) : empty;
}

const Json& Json::operator[](size_t index) const
{
    const array& items = array_items();
    return index < items.size() ? items[index] : nullValue();
}

// The null returned for a missing key can be indexed again, so json["a"][3]["b"] needs no checks
// on the way.
const Json& Json::operator[](const std::string& key) const
{
    const object& members = object_items();
    auto found = members.find(key);
    return found != members.end() ? found->second : nullValue();
}

std::string Json::dump() const
{
    Writer writer { .afterComma = " ", .afterColon = " " };
    writer.write(*this);
    return writer.text;
}

std::string Json::dumpCompact() const
{
    Writer writer { .afterComma = "", .afterColon = "" };
    writer.write(*this);
    return writer.text;
}

bool Json::operator==(const Json& other) const
{
    if (type() != other.type())
        return false;
    // Lists and objects are compared by content; the variants themselves would only compare the
    // addresses held by the shared pointers.
    if (is_array())
        return array_items() == other.array_items();
    if (is_object())
        return object_items() == other.object_items();
    return value == other.value;
}

}
