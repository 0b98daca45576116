// The words of a step, taken one after another.
#pragma once

#include "content/tool/scenes/entry.h"

namespace content {

class Words {
public:
    Words(const Entry& entry, const std::string& text);

    bool done() const { return next == words.size(); }
    std::string peek() const { return done() ? "" : words[next]; }
    std::string take(const std::string& what);
    bool takeIf(const std::string& word);
    void expect(const std::string& word, const std::string& usage);
    std::string expression(const std::string& what); // A word, or several with signs between them.
    void skipRest() { next = words.size(); }
    void end() const;

    const Entry& entry;

private:
    std::vector<std::string> words;
    size_t next = 0;
};

bool isSign(const std::string& word);
bool isSum(const std::string& expression);

}
