// Lists of large numbers as one text, with 64 digits.
#include "src/kiv_core/json/json11_utils.h"

#include <algorithm>
#include <cstdio>

namespace kivcore {

namespace {

constexpr std::string_view alphabet = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz-_";
constexpr int bitsPerDigit = 6;
constexpr size_t headerLength = 2;

}

void Json11Utils::setUInt64ListForKey(const std::string& key, const std::vector<uint64_t>& list, int width)
{
    std::string text;
    for (uint64_t value : list)
        text += uint64ToStr(value, width);
    setStringForKey(key, text);
}

void Json11Utils::getUInt64ListForKey(const std::string& key, std::vector<uint64_t>& list, int width)
{
    std::string_view text = document[key].string_value();
    if (width <= 0 || text.size() % width != 0)
        return;
    for (; !text.empty(); text.remove_prefix(width))
        list.push_back(stringToUInt64(text.substr(0, width)));
}

void Json11Utils::setHeaderLengthUInt64ListForKey(const std::string& key, const std::vector<uint64_t>& list)
{
    setStringForKey(key, vectorUint64ToString(list));
}

void Json11Utils::getHeaderLengthUInt64ListForKey(const std::string& key, std::vector<uint64_t>& list)
{
    stringToVectorUint64(document[key].string_value(), list);
}

uint8_t Json11Utils::charToUInt8(char digit)
{
    if (digit == '+' || digit == '/') // as standard Base64 writes the last two
        return digit == '+' ? 62 : 63;
    size_t value = alphabet.find(digit);
    return value == std::string_view::npos ? 0 : static_cast<uint8_t>(value);
}

char Json11Utils::uint8ToChar(uint8_t value)
{
    if (value < alphabet.size())
        return alphabet[value];
    std::printf("============error======{num = %d}====\n", value);
    return '.';
}

uint64_t Json11Utils::stringToUInt64(std::string_view digits)
{
    uint64_t value = 0;
    for (char digit : digits)
        value = (value << bitsPerDigit) + charToUInt8(digit);
    return value;
}

std::string Json11Utils::uint64ToStr(uint64_t value)
{
    std::string digits;
    for (; value != 0; value >>= bitsPerDigit)
        digits += alphabet[value % alphabet.size()];
    std::ranges::reverse(digits);
    return digits;
}

std::string Json11Utils::uint64ToStr(uint64_t value, int width)
{
    std::string digits;
    for (int place = width - 1; place >= 0; --place) {
        int shift = place * bitsPerDigit;
        uint64_t digit = shift < 64 ? value >> shift : 0;
        digits += uint8ToChar(static_cast<uint8_t>(digit));
        value -= digit << shift % 64;
    }
    return digits;
}

std::string Json11Utils::to64StrWith2HeaderLength(uint64_t value)
{
    const std::string digits = uint64ToStr(value);
    return std::string { alphabet[0], alphabet[digits.size()] } + digits; // never more than 11
}

std::string Json11Utils::vectorUint64ToString(const std::vector<uint64_t>& list)
{
    std::string text;
    for (uint64_t value : list)
        text += to64StrWith2HeaderLength(value);
    return text;
}

void Json11Utils::stringToVectorUint64(std::string_view text, std::vector<uint64_t>& list)
{
    while (!text.empty()) {
        uint64_t length = stringToUInt64(text.substr(0, headerLength));
        text.remove_prefix(std::min(headerLength, text.size()));
        uint64_t value = stringToUInt64(text.substr(0, length));
        if (length == 0 || value != 0)
            list.push_back(value);
        text.remove_prefix(std::min<size_t>(length, text.size()));
    }
}

}
