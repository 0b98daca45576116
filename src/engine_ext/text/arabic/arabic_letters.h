// The four shapes of the Arabic letters, and which letters join.
#pragma once

#include <array>
#include <unordered_map>

using ArabicLetterReplacement = std::array<char32_t, 4>; // isolated, initial, medial, final; 0 where there is none
using ArabicLetterTable = std::unordered_map<char32_t, ArabicLetterReplacement>;

extern const ArabicLetterTable LETTERS_ARABIC;

class CArabicLetters {
public:
    static const ArabicLetterTable& getArabicLetter() { return LETTERS_ARABIC; }

    static bool isConnectsWithLetterBefore(char32_t letter, const ArabicLetterTable& table);
    static bool isConnectsWithLetterAfter(char32_t letter, const ArabicLetterTable& table);
    static bool isConnectsWithLettersBeforeAndAfter(char32_t letter, const ArabicLetterTable& table);
};
