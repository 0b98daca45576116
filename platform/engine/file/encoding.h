// Base64, packed data and MD5.
#pragma once

#include "platform/engine/object/data.h"

#include <array>
#include <optional>
#include <string>
#include <string_view>

namespace vestra {

// Standard alphabet, "=" padding, no line breaks.
std::string base64Encode(std::string_view bytes);
std::optional<Data> base64Decode(std::string_view text); // none when malformed

std::optional<Data> inflate(std::string_view packed); // Detects zlib or gzip. Empty when the data is damaged or truncated.

std::array<uint8_t, 16> md5(std::string_view bytes);
std::string md5Hex(std::string_view bytes); // 32 lower-case digits
std::string md5OfFile(const std::string& name); // the same; "" when it cannot be read

}
