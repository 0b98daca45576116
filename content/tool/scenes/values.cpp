// The values and conditions of steps, and the XML in which trees are written.
#include "content/tool/scenes/steps/step_writer.h"

#include <algorithm>

namespace content {

// --- XML --------------------------------------------------------------------------------------------------------------

Xml xml::value(const std::string& text)
{
    // Escapes one character at a time, so an ampersand that an escape has written is not escaped
    // again. A raw line break in an attribute would be read back as a space, hence the numeric
    // reference.
    Xml result = "<value v=\"";
    for (char c : text) {
        switch (c) {
        case '&': result += "&amp;"; break;
        case '<': result += "&lt;"; break;
        case '"': result += "&quot;"; break;
        case '\n': result += "&#10;"; break;
        default: result += c;
        }
    }
    return result + "\"/>";
}

// The arguments must be finished XML already, since neither they nor the name are escaped here.
Xml xml::method(const std::string& name, const std::vector<Xml>& arguments)
{
    Xml result = "<method name=\"" + name + "\">";
    for (const Xml& argument : arguments)
        result += argument;
    return result + "</method>";
}

Xml xml::call(const std::string& name, const std::vector<Xml>& arguments)
{
    return "<call>" + method(name, arguments) + "</call>";
}

Xml xml::check(const char* comparison, const Xml& left, const Xml& right)
{
    return "<check op=\"" + std::string(comparison) + "\">" + left + right + "</check>";
}

// No steps become a plain true, so a branch with an empty body still has a node in that place.
Xml xml::sequence(const Xml& steps) { return steps.empty() ? "<true/>" : "<sequence>" + steps + "</sequence>"; }

Xml xml::branch(const Xml& condition, const Xml& then, const Xml& otherwise)
{
    return "<if>" + condition + sequence(then) + (otherwise.empty() ? "" : sequence(otherwise)) + "</if>";
}

using xml::method;
using xml::value;

// --- Conditions -------------------------------------------------------------------------------------------------------

Xml StepWriter::conditionOf(Words& words)
{
    // An "or" is used up inside comparisonOf, so it binds more tightly than "and": "{a} is x or y
    // and {b} above 2" gives one selector for x and y and a second one for {b}, both in one
    // sequence.
    Xml all = comparisonOf(words);
    while (words.takeIf("and"))
        all += comparisonOf(words);
    return xml::sequence(all);
}

Xml StepWriter::comparisonOf(Words& words)
{
    const Entry& entry = words.entry;
    bool negated = words.takeIf("not");
    const std::string left = words.expression("a value");
    Xml any;
    if (const bool below = words.takeIf("below"); below || words.takeIf("above")) {
        // The left side is turned into XML by itself first: look-ups emit steps and count up
        // locals, and the order in which a call's arguments are evaluated is not fixed.
        const Xml number = numberOf(entry, left);
        any = xml::check(below ? "lt" : "gt", number, numberOf(entry, words.expression("a value")));
    } else if (const Xml text = textOf(entry, left); words.takeIf("is")) {
        // A "not" in front and one after "is" cancel each other. The negation covers the whole
        // list, so "is not x or y" means neither of them.
        negated ^= words.takeIf("not");
        do
            any += xml::check("eq", text, textOf(entry, words.expression("a value")));
        while (words.takeIf("or"));
    } else {
        // Without a comparison the value itself decides: it holds when it equals one of these four
        // words.
        for (const char* yes : { "是", "true", "1", "yes" })
            any += xml::check("eq", text, value(yes));
    }
    const Xml holds = "<selector>" + any + "</selector>";
    return negated ? "<if>" + holds + "<false/><true/></if>" : holds;
}

// --- Values -----------------------------------------------------------------------------------------------------------

Xml StepWriter::keepText(const Xml& source)
{
    const Xml name = value("t" + std::to_string(++locals));
    emit(xml::call("storageTemporaryVariablesString", { name, source }));
    return name;
}

Xml StepWriter::variable(const std::string& name)
{
    // A parameter hides a scene variable of the same name, and then nothing is added to
    // variablesRead.
    if (std::ranges::count(parameters, name) > 0)
        return method("getFunStringVar", { value(name) });
    scene.variablesRead.insert(name);
    return method("readVariable", { origin, value(name) });
}

Xml StepWriter::textOf(const Entry& entry, const std::string& expression)
{
    if (isSum(expression))
        return method("numberText", { numberOf(entry, expression) });
    const std::string text = expression.starts_with('"') ? expression.substr(1, expression.size() - 2) : expression;
    Xml joined;
    auto add = [&](const Xml& piece) { joined = joined.empty() ? piece : method("joined", { joined, piece }); };
    // Pieces are joined from the left: "Level {n}!" gives "Level " and the variable n joined, and
    // that joined with "!". With no further brace, open and close both become the size, so at
    // passes the end and the loop stops.
    for (size_t at = 0; at < text.size();) {
        const size_t open = std::min(text.find('{', at), text.size()), close = std::min(text.find('}', open), text.size());
        if (open != at)
            add(value(text.substr(at, open - at)));
        if (open < text.size())
            add(variable(text.substr(open + 1, close - open - 1)));
        at = close + 1;
    }
    return joined.empty() ? value("") : joined;
}

// A sum is split at its last sign of the lowest rank.
Xml StepWriter::numberOf(const Entry& entry, const std::string& expression)
{
    const std::vector<std::string> words = splitOutside(expression, ' ');
    auto numberOfWords = [&](size_t from, size_t to) {
        std::string part;
        for (size_t i = from; i < to; ++i)
            part += (i == from ? "" : " ") + words[i];
        return numberOf(entry, part);
    };
    // Going backwards keeps subtraction right: "10 - 4 - 3" splits into "10 - 4" and "3", giving
    // 3. Plus and minus are tried first, so products stay together within the parts. Only signs
    // that are words of their own count; "4-3" goes on to the style as one formula.
    for (const std::string_view rank : { "+-", "*/" }) {
        for (size_t i = words.size(); i-- > 1;) {
            if (isSign(words[i]) && rank.find(words[i]) != rank.npos) {
                const Xml left = numberOfWords(0, i);
                return method("calculate", { left, value(words[i]), numberOfWords(i + 1, words.size()) });
            }
        }
    }

    const size_t bracket = expression.find('(');
    const bool endsInBracket = bracket != std::string::npos && expression.ends_with(')');
    const std::string inside = endsInBracket ? expression.substr(bracket + 1, expression.size() - bracket - 2) : "";
    const bool hasVariables = expression.find('{') != std::string::npos;
    if (endsInBracket && bracket == 0 && hasVariables)
        return numberOf(entry, inside);
    // A letter before the bracket marks a table, as in "name(key)"; in "2*(3)" the sign before it
    // does not.
    if (endsInBracket && bracket > 0 && std::isalpha(static_cast<unsigned char>(expression[bracket - 1])))
        return lookUp(entry, expression.substr(0, bracket), inside);
    // Nothing here depends on the running scene, so the number is worked out now and written as a
    // constant with six decimals, 50% as 0.500000.
    if (!hasVariables)
        return value(std::to_string(style.number(entry, expression)));
    return method("stringToFloat", { textOf(entry, expression) });
}

Xml StepWriter::shareOf(Words& words)
{
    // "30 of 120" becomes 30 / 120, a quarter; without "of" the part counts as the share already.
    const Xml part = numberOf(words.entry, words.expression("a share"));
    if (!words.takeIf("of"))
        return part;
    return method("calculate", { part, value("/"), numberOf(words.entry, words.expression("a whole")) });
}

Xml StepWriter::lookUp(const Entry& entry, const std::string& name, const std::string& arguments)
{
    const Entry* table = style.table(name);
    if (!table)
        entry.fail("the style has no table " + name);
    std::vector<Xml> keys;
    // Each argument is stored once in a local, which the checks of the rows then read instead of
    // repeating its expression.
    for (const std::string& argument : splitOutside(arguments, ','))
        keys.push_back(method("getLocalTreeString", { keepText(textOf(entry, argument)) }));
    const Xml result = value("n" + std::to_string(++locals));
    // The result starts at 0, which is what remains when no row matches.
    emit(xml::call("storageTemporaryVariables", { result, value("0") }) + lookUpIn(*table, keys, result));
    return method("getLocalTreeFloat", { result });
}

// Numbers are compared as numbers: a level may come as "2" or "2.000000".
Xml StepWriter::lookUpIn(const Entry& table, std::span<const Xml> keys, const Xml& result)
{
    // Each level of the table uses up one key, and with none left the entry's own value is the
    // result. For the keys "easy" and "2", the branch for 2 lies inside the one for easy.
    if (keys.empty())
        return xml::call("storageTemporaryVariables", { result, value(std::to_string(style.number(table, table.value))) });
    if (table.children.empty())
        table.fail(table.key + " takes fewer values");
    Xml rows;
    for (const Entry& row : table.children) {
        const Xml key = isPlainNumber(row.key) ? method("stringToFloat", { keys.front() }) : keys.front();
        rows += xml::branch(xml::check("eq", key, value(row.key)), lookUpIn(row, keys.subspan(1), result));
    }
    return rows;
}

}
