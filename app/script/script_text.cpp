/*
 * Cuts script text into numbered, indented lines, then walks them from the top and appends each
 * plain line as a step. A "to" line stores its indented body under a name, a "repeat" line writes
 * its body out several times, and a line that matches a stored name gives way to that body. Bodies
 * are spans over the one vector of lines, so that vector must outlive the writer. A name counts
 * only for lines reached after its "to" line.
 */
#include "app/script/script_text.h"

#include <algorithm>
#include <optional>
#include <span>
#include <sstream>

namespace {

constexpr int deepestBlock = 20;
constexpr float mostRepeats = 100'000;

struct Line {
    int number;
    size_t indent;
    std::string words; // with single spaces between them
};
using Lines = std::span<const Line>;

// A comment begins with a "#" at the start of a word.
std::vector<Line> linesIn(std::istream& text)
{
    std::vector<Line> lines;
    std::string written;
    // Blank lines and comments are dropped but still counted, so a place names the line as it
    // stands in the file.
    for (int number = 1; std::getline(text, written); ++number) {
        Line line { number, written.find_first_not_of(" \t"), {} };
        std::istringstream words(written);
        for (std::string word; words >> word && word[0] != '#';)
            line.words += (line.words.empty() ? "" : " ") + word;
        if (!line.words.empty())
            lines.push_back(line);
    }
    return lines;
}

ScriptStep stepIn(const std::string& words, const std::string& place)
{
    const size_t space = words.find(' ');
    ScriptStep step { place, words.substr(0, space), space == words.npos ? "" : words.substr(space + 1), {} };
    std::istringstream numbers(step.text);
    // Stops at the first word that is no number: "10 20 slow 30" gives 10 and 20.
    for (float number; numbers >> number;)
        step.numbers.push_back(number);
    return step;
}

// The name of "to win {count} levels:" is "win " before and " levels" after its blank "{count}".
struct NamedBlock {
    std::string before, blank, after;
    Lines body;

    static NamedBlock named(const std::string& name, Lines body)
    {
        const size_t open = name.find('{'), close = name.find('}', open);
        if (close == name.npos)
            return { name, {}, {}, body };
        return { name.substr(0, open), name.substr(open, close + 1 - open), name.substr(close + 1), body };
    }

    // What these words put into the blank, or nothing when they are not this block's name.
    std::optional<std::string> fillingIn(const std::string& words) const
    {
        const size_t fixed = before.size() + after.size();
        // The length test keeps both ends from sharing characters: "win levels" starts with "win "
        // and ends with " levels", but its 10 characters do not exceed the fixed 11. "win 3
        // levels" has 12, which leaves "3".
        if (!words.starts_with(before) || !words.ends_with(after) || (blank.empty() ? words != before : words.size() <= fixed))
            return {};
        return words.substr(before.size(), words.size() - fixed);
    }
};

// How the lines at hand were reached.
struct Call {
    std::string place; // stands before their line numbers
    std::string blank, filling;
    int depth = 0;

    std::string filled(std::string words) const
    {
        // Goes on after the inserted text, so a filling that contains the blank is not filled
        // again without end.
        for (size_t at = 0; !blank.empty() && (at = words.find(blank, at)) != words.npos; at += filling.size())
            words.replace(at, blank.size(), filling);
        return words;
    }
};

class BlockWriter {
public:
    void writeOut(Lines lines, const Call& call)
    {
        while (!lines.empty()) {
            const Line& line = lines.front();
            lines = lines.subspan(1);
            // Filled in before the line is sorted, so a blank may also stand in the head of an
            // inner block, as in "repeat {count}:".
            const std::string words = call.filled(line.words), place = call.place + std::to_string(line.number);
            if (!words.ends_with(':') || !(words.starts_with("to ") || words.starts_with("repeat "))) {
                writeLine(words, place, call.depth);
                continue;
            }
            // The body runs up to the first line indented no deeper than its head. A tab counts as
            // one character, like a space.
            const Lines body(lines.begin(), std::ranges::find_if(lines, [&](auto& next) { return next.indent <= line.indent; }));
            lines = lines.subspan(body.size());
            writeBlock(stepIn(words.substr(0, words.size() - 1), place), body, call);
        }
    }

    std::vector<ScriptStep> steps;

private:
    void writeBlock(const ScriptStep& head, Lines body, const Call& call)
    {
        if (body.empty())
            throw ScriptError(head.place, "no indented steps follow");
        if (head.verb == "to")
            return blocks.push_back(NamedBlock::named(head.text, body));
        // The limit also keeps the cast to int in range. Fractions are cut off, and zero or less
        // writes nothing.
        if (head.numbers.size() != 1 || head.numbers[0] > mostRepeats)
            throw ScriptError(head.place, "repeat takes a number");
        for (int left = static_cast<int>(head.numbers[0]); left > 0; --left)
            writeOut(body, call);
    }

    void writeLine(const std::string& words, const std::string& place, int depth)
    {
        // The first block that fits wins, so an earlier name goes before a later one that fits the
        // same words.
        const auto found = std::ranges::find_if(blocks, [&](const auto& block) { return block.fillingIn(words).has_value(); });
        if (found == blocks.end())
            return steps.push_back(stepIn(words, place));
        // Counts nested calls of named blocks; a "repeat" hands its depth on unchanged.
        if (depth == deepestBlock)
            throw ScriptError(place, "a block calls itself");
        // Body, blank and filling are copied for the call, because a "to" inside the body may grow
        // `blocks` and move its elements.
        writeOut(found->body, { place + " > ", found->blank, *found->fillingIn(words), depth + 1 });
    }

    std::vector<NamedBlock> blocks;
};

}

std::vector<ScriptStep> readSteps(std::istream& text, const std::string& fileName)
{
    const std::vector<Line> lines = linesIn(text);
    BlockWriter writer;
    writer.writeOut(lines, { .place = fileName + ":", .blank = {}, .filling = {} });
    return writer.steps;
}
