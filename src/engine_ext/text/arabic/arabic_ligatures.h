// Letters that are written as one, by Unicode's names for them.
#pragma once

#include <array>
#include <string>
#include <vector>

struct Ligature {
    std::string name;
    std::u32string pattern; // a regular expression of the letters it replaces; plain letters for most
    std::array<char32_t, 4> forms; // isolated, initial, medial, final; 0 where there is none
};

class CArabicLigatures {
public:
    static const std::vector<Ligature>& getAll(); // phrases, words, then letters
};
