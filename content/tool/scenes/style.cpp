/*
 * Reads the style's YAML files into maps from name to value and evaluates formulas over them. The
 * constructor fills the maps in a fixed order, because later entries are worked out with names
 * stored by earlier ones. A formula goes through a recursive descent parser, sum over product over
 * factor, whose result keeps fixed points and the parent's share apart. Look-ups by name share one
 * helper that fails on the asking entry when the name is unknown.
 */
#include "content/tool/scenes/style.h"

#include <cstdlib>

namespace content {

namespace {

// Names may hold a minus themselves, so the longest one that fits counts.
class Formula {
public:
    Formula(const Entry& entry, const std::string& text, const std::map<std::string, float>& names)
        : entry(entry)
        , text(text)
        , names(names)
    {
    }

    Length whole()
    {
        const Length result = sum();
        // Whatever no rule has used up is an error, such as the bracket in "2)". Trailing spaces
        // are gone by now, since take() skips them even when it finds no sign.
        if (at != text.size())
            fail();
        return result;
    }

private:
    Length sum()
    {
        Length result = product();
        for (bool plus; (plus = take('+')) || take('-');) {
            const Length other = scaled(product(), plus ? 1 : -1);
            result = { result.points + other.points, result.share + other.share };
        }
        return result;
    }

    Length product()
    {
        Length result = factor();
        for (bool times; (times = take('*')) || take('/');) {
            const Length other = factor();
            // A product may hold one share at most: 2*50% scales the right side and gives a share
            // of 1, while 50%*50% fails, as does dividing by a share or by zero.
            if (times && other.share != 0 && result.share == 0)
                result = scaled(other, result.points);
            else if (other.share != 0 || (!times && other.points == 0))
                fail();
            else
                result = scaled(result, times ? other.points : 1 / other.points);
        }
        return result;
    }

    Length factor()
    {
        if (take('-'))
            return scaled(factor(), -1);
        if (take('(')) {
            const Length inner = sum();
            if (!take(')'))
                fail();
            return inner;
        }
        if (std::isdigit(static_cast<unsigned char>(text[at])) || text[at] == '.') {
            char* end = nullptr;
            const float number = std::strtof(text.c_str() + at, &end);
            at = end - text.c_str();
            return take('%') ? Length { 0, number / 100 } : Length { number };
        }
        // Tries the whole rest first and drops one character at a time, so
        // "panel-height.large-2*margin" is cut back to "panel-height.large" if no longer name
        // fits. At the end of the text the loop does not run and the formula fails.
        for (size_t size = text.size() - at; size > 0; --size) {
            if (const auto found = names.find(text.substr(at, size)); found != names.end()) {
                at += size;
                return { found->second };
            }
        }
        fail();
    }

    bool take(char sign)
    {
        // At the end text[at] is the string's terminating zero, which matches no sign, so no check
        // of the bounds is needed.
        while (text[at] == ' ')
            ++at;
        const bool found = text[at] == sign;
        at += found;
        return found;
    }

    static Length scaled(Length length, float factor) { return { length.points * factor, length.share * factor }; }
    [[noreturn]] void fail() const { entry.fail("not a number, nor a size or duration of the style: " + text); }

    const Entry& entry;
    const std::string& text;
    const std::map<std::string, float>& names;
    size_t at = 0;
};

template <typename Value>
const Value& namedIn(const std::map<std::string, Value>& values, const Entry& entry, const std::string& name, const char* kind)
{
    const auto found = values.find(name);
    if (found == values.end())
        entry.fail(std::string("the style has no ") + kind + " " + name);
    return found->second;
}

}

SceneStyle::SceneStyle(const Content& content)
{
    auto read = [&](const char* name) { return readEntries(content, sources.emplace_back(content.folder / "style" / name)); };
    for (const Entry& color : read("colors.yaml").children) {
        if (color.value.size() != 7 || color.value[0] != '#')
            color.fail("not a colour: " + color.value);
        colors[color.key] = static_cast<uint32_t>(std::strtoul(color.value.c_str() + 1, nullptr, 16));
    }
    for (const Entry& size : read("sizes.yaml").children) {
        // A formula sees only the names stored so far, so an entry can build on those above it.
        // Choices get dotted names, such as "panel-height.large".
        if (size.children.empty())
            numbers[size.key] = number(size, size.value);
        for (const Entry& choice : size.children)
            numbers[size.key + "." + choice.key] = number(choice, choice.value);
    }

    Entry motion = read("motion.yaml");
    for (const Entry& duration : motion.all("durations"))
        numbers[duration.key] = number(duration, duration.value);
    for (const Entry& ease : motion.all("eases"))
        eases[ease.key] = ease.value;
    tapSound = motion.text("tap-sound");
    tables = motion.member("functions");

    const Entry texts = read("texts.yaml");
    // Text sizes stay in a map of their own, so formulas cannot name them. Fractions are cut off:
    // 17.9 gives 17.
    std::map<std::string, int> sizes;
    for (const Entry& size : texts.all("sizes"))
        sizes[size.key] = static_cast<int>(plainNumber(size, size.value));
    for (const Entry& look : texts.all("styles")) {
        textStyles[look.key] = { namedIn(sizes, look, look.text("size"), "text size"), color(look, look.text("color")),
            plainNumber(look, look.text("opacity", "1")), plainNumber(look, look.text("shadow", "0")) };
    }
    systemFont = texts.all("files").empty() ? "" : texts.all("files").front().key;
    commonTexts = texts.text("common");
    rootClasses = read("classes.yaml");
}

Length SceneStyle::length(const Entry& entry, const std::string& formula) const
{
    return Formula(entry, formula, numbers).whole();
}

// Taking the side as 1 folds the share into the points: 50%+120 gives 0.5 + 120 = 120.5.
float SceneStyle::number(const Entry& entry, const std::string& formula) const { return length(entry, formula).within(1).points; }

uint32_t SceneStyle::color(const Entry& entry, const std::string& name) const { return namedIn(colors, entry, name, "colour"); }

std::string SceneStyle::ease(const Entry& entry, const std::string& name) const { return namedIn(eases, entry, name, "ease"); }

const SceneStyle::TextStyle& SceneStyle::textStyle(const Entry& entry, const std::string& name) const
{
    return namedIn(textStyles, entry, name, "text style");
}

}
