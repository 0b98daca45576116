/*
 * Splits a step's text into words and hands them out from left to right. Taking a word moves one
 * shared position, so a caller must ask in the order in which the step is written; a missing or
 * surplus word fails on the entry.
 */
#include "content/tool/scenes/words.h"

#include <algorithm>

namespace content {

Words::Words(const Entry& entry, const std::string& text) : entry(entry), words(splitOutside(text, ' '))
{
    auto count = [&](char c) { return std::ranges::count(text, c); };
    if (count('"') % 2 != 0 || count('{') != count('}'))
        entry.fail("a quote or brace is left open: " + text);
}

std::string Words::take(const std::string& what)
{
    if (done())
        entry.fail("the step lacks " + what);
    return words[next++];
}

bool Words::takeIf(const std::string& word)
{
    const bool found = !done() && words[next] == word;
    next += found;
    return found;
}

void Words::expect(const std::string& word, const std::string& usage)
{
    if (!takeIf(word))
        entry.fail(usage);
}

// Takes a sign and the operand after it in pairs, so "{a} + 2 is" stops before "is", and a sign at
// the end fails for lack of an operand.
std::string Words::expression(const std::string& what)
{
    std::string text = take(what);
    while (isSign(peek())) {
        text += " " + take(what);
        text += " " + take(what);
    }
    return text;
}

void Words::end() const
{
    if (!done())
        entry.fail("too many words, from \"" + words[next] + "\"");
}

bool isSign(const std::string& word) { return word == "+" || word == "-" || word == "*" || word == "/"; }

bool isSum(const std::string& expression)
{
    const std::vector<std::string> words = splitOutside(expression, ' ');
    return words.size() >= 3 && isSign(words[1]);
}

}
