// Splitting texts and reading the numbers in them, the same way for every configuration value.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace kivcore {

// Every piece, empty ones too; an empty text is one empty piece.
std::vector<std::string> split(std::string_view text, std::string_view separator);

std::string_view trim(std::string_view text); // without white space at its ends

// The number that a text begins with, after blanks and a sign; 0 without one. Out of range: the nearest that fits.
int leadingInt(std::string_view text);
double leadingDouble(std::string_view text);

}
