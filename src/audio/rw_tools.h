// Cutting paths and texts.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace rw::RWTools {

std::string removeExtension(std::string_view text); // whole without a "."
std::string removeLastPathComponent(std::string_view text); // empty without a "/"
std::string getLastPathComponent(std::string_view text);

// Appends the pieces of the text up to its first "\r", without the empty ones.
void splitString(std::string_view text, char delimiter, std::vector<std::string>& pieces);

}
