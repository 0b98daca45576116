// Script steps that compute with texts and numbers.

#include "platform/base/device.h"
#include "platform/engine/object/log.h"
#include "src/quendo/script/kiv_tressil_tree.h"

#include <cmath>
#include <cstdlib>

using vestra::format;

namespace kiv {

namespace {

// The position in the table is the operation number that numberOperator receives, so entries must
// keep their places and new ones belong at the end. For example, 3 is the square root and 10 the
// natural logarithm. Angles are in radians, and an argument outside a function's domain, such as
// the root of -1, gives NaN without a report.
constexpr float (*numberOperators[])(float) = {
    [](float x) { return std::fabs(x); },
    [](float x) { return std::floor(x); },
    [](float x) { return std::ceil(x); },
    [](float x) { return std::sqrt(x); },
    [](float x) { return std::sin(x); },
    [](float x) { return std::cos(x); },
    [](float x) { return std::tan(x); },
    [](float x) { return std::asin(x); },
    [](float x) { return std::acos(x); },
    [](float x) { return std::atan(x); },
    [](float x) { return std::log(x); },
    [](float x) { return std::log10(x); },
    [](float x) { return std::exp(x); },
    [](float x) { return static_cast<float>(std::pow(10.0, x)); },
};

}

// --- Texts ------------------------------------------------------------------------------------------------------------

bool KivTressilTree::stringEqual(const Text& aVar, const Text& bVar)
{
    // The first text is read in its own statement, since the operands of == may be evaluated in
    // either order. This keeps reports of missing variables in the order of the parameters.
    const Text a = getLocalTreeString(aVar);
    return a == getLocalTreeString(bVar);
}

// Counts bytes, not characters: a Chinese character in UTF-8 counts as 3.
float KivTressilTree::stringLen(const Text& textVar) { return static_cast<float>(getLocalTreeString(textVar).size()); }

Text KivTressilTree::stringLink(const Text& aVar, const Text& bVar)
{
    const Text a = getLocalTreeString(aVar);
    return a + getLocalTreeString(bVar);
}

Text KivTressilTree::stringLinkMoreOperator(
    const Text& aVar, const Text& bVar, const Text& cVar, const Text& dVar, const Text& eVar)
{
    Text joined;
    // Joined strictly in the order of the parameters; a name whose text is empty adds nothing.
    for (const Text* name : { &aVar, &bVar, &cVar, &dVar, &eVar })
        joined += getLocalTreeString(*name);
    return joined;
}

bool KivTressilTree::findSubString(const Text& textVar, const Text& soughtVar)
{
    const Text text = getLocalTreeString(textVar);
    // An empty sought text counts as found in any text.
    return text.find(getLocalTreeString(soughtVar)) != Text::npos;
}

// The format gives six decimals, so 0.5 becomes "0.500000".
Text KivTressilTree::floatToString(float value) { return format("%f", value); }

Text KivTressilTree::floatFormat(float value, int decimals)
{
    // Works on the text of floatToString, so decimals are cut and not rounded: 2.999 becomes
    // "2.999000", and with two decimals "2.99".
    Text text = floatToString(value);
    const size_t point = text.find('.');
    if (decimals <= 0)
        return text.substr(0, point);
    if (point == Text::npos)
        return text + "." + Text(decimals, '0');
    // The length is the whole part, the point and the decimals. If more than six decimals are
    // asked for, the text grows and is filled up with zeros.
    text.resize(point + 1 + decimals, '0');
    return text;
}

// --- Numbers ----------------------------------------------------------------------------------------------------------

float KivTressilTree::stringToFloat(const Text& text) { return quendo::leadingNumber(text); }

float KivTressilTree::numberOperator(const Text& numberVar, int operation)
{
    const float number = getLocalTreeFloat(numberVar);
    // Both bounds are checked because the number comes from outside and is used as an index. An
    // unknown one is reported and gives 0.
    if (operation >= 0 && operation < static_cast<int>(std::size(numberOperators)))
        return numberOperators[operation](number);
    processError("", { ZappetErrorInfo::MissingVariable, format("数学处理类型[%d]，我不认识", operation) });
    return 0;
}

float KivTressilTree::numModOperator(const Text& dividendVar, const Text& divisorVar)
{
    const float divisor = getLocalTreeFloat(divisorVar);
    // The divisor is read and checked first, so with a divisor of 0 the dividend is not looked up
    // at all. The result of fmod has the sign of the dividend: -7 and 3 give -1.
    if (divisor != 0)
        return std::fmod(getLocalTreeFloat(dividendVar), divisor);
    processError("", { ZappetErrorInfo::MissingVariable, "被除数不能是0，亲" });
    return 0;
}

Text KivTressilTree::numRandOperator(const Text& numberVar)
{
    // Adding a half before the conversion rounds up from the middle: 2.6 becomes 3.1 and then "3".
    return std::to_string(os::toInt(getLocalTreeFloat(numberVar) + 0.5));
}

float KivTressilTree::randOperator(const Text& aVar, const Text& bVar)
{
    const float a = getLocalTreeFloat(aVar), b = getLocalTreeFloat(bVar);
    // The bounds may come in either order. With 10 and 4, low is 4 and high is 10, and a random
    // fraction of 0.5 gives 0.5 * 6 + 4 = 7.
    const float low = b < a ? b : a, high = b < a ? a : b;
    return static_cast<float>(std::fma(std::rand() / 2147483647.0, static_cast<double>(high - low), low));
}

}
