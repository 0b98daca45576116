// Arabic for bitmap fonts: in the order of drawing, every letter in the shape that its neighbours ask for.
#pragma once

#include "src/engine_ext/text/arabic/arabic_ligatures.h"

#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

class CReshaperConfig {
public:
    static const std::unordered_map<std::string, bool>& autoConfig(); // options, and a switch for each ligature
};

class CArabicReshaper {
public:
    CArabicReshaper();
    std::string reshape(const std::string& text) const; // UTF-8; letters that have their shape already stay
    const std::array<char32_t, 4>& _getLigatureFormsFromReGroupIndex(int index) const; // all 0 for an unknown one

private:
    struct Letter;
    void joinLigatures(std::vector<Letter>& letters, const std::u32string& text, const std::vector<size_t>& places) const;

    struct Match {
        int group = -1;
        size_t length = 0;
    };
    Match longestMatch(std::u32string_view text) const; // at its beginning

    std::vector<const Ligature*> ligatures; // those switched on, by their group
};

class CArabicTransformer {
public:
    static std::string TransformToString(const std::string& text); // one line, of any length
};

std::u32string utf8_to_wstring(const std::string& text);
std::string wstring_to_utf8(const std::u32string& text);
