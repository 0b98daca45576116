// UTF-8 to and from code points.
#pragma once

#include <string>
#include <string_view>

namespace os {

std::u32string toCodePoints(std::string_view utf8); // malformed bytes are skipped
std::string toUtf8(std::u32string_view codePoints); // what is no character is skipped
std::string cutToWholeCharacters(std::string_view utf8, size_t bytes); // at most so many
size_t characterLength(char firstByte); // in bytes, up to six; 1 for a byte that begins no character

}
