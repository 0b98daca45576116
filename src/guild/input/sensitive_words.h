// The words that names and messages must not contain. Each is a regular expression, compiled once for all text fields.
#pragma once

#include <functional>
#include <string>
#include <vector>

namespace guild {

class SensitiveWords {
public:
    static SensitiveWords* getInstance(); // With the words of "SensitiveWord.csv".
    explicit SensitiveWords(const std::vector<std::string>& patterns); // Invalid patterns are skipped.

    bool occurIn(std::string text) const; // Ignores the case of letters and all white space.

private:
    std::vector<std::function<bool(const std::string&)>> finders;
};

}
