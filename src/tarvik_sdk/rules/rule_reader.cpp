/*
 * Checks and reports the values of one rule object, and lets reading go on with whatever is there.
 */
#include "src/tarvik_sdk/rules/rule_reader.h"

#include "src/tarvik_sdk/bridge/sdk_assert.h"

namespace ad {

bool RuleReader::expect(bool isRight, Text complaint) const
{
    if (!isRight)
        SDK_ASSERT(false, std::string(owner) + " config error, " + complaint);
    return isRight;
}

const json11::Json& RuleReader::member(Text key, Text label, Json::Type type, const char* typeName) const
{
    // A missing key gives a null value, so it fails this check too.
    expect(object[key].type() == type, (label.empty() ? key : label) + " is not " + typeName);
    return object[key];
}

}
