// Java's texts are UTF-16. What is not valid on one side becomes U+FFFD on the other.
#pragma once

#include <string>
#include <string_view>

namespace vestra {

std::string utf16ToUtf8(std::u16string_view text);
std::u16string utf8ToUtf16(std::string_view text);

}
