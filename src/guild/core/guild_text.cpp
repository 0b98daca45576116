#include "src/guild/core/guild_text.h"

#include "src/engine_ext/text/localization_mgr_v2.h"
#include "src/guild/core/dorl_func.h"

#include <algorithm>

namespace guild {

// A line break in a name would push the rest of the sentence out of its label.
static std::string onOneLine(std::string value)
{
    std::ranges::replace_if(
        value, [](char byte) { return byte == '\n' || byte == '\r'; }, ' ');
    return value;
}

std::string guildText(const std::string& key, const std::string& first, const std::string& second)
{
    const std::string sentence = LocalizationMgrV2::getInstance()->getString(key, "公会多语言_基础.lan");
    return DorlFunc::replaceTwo(sentence, onOneLine(first), onOneLine(second));
}

std::string failureText(int errorCode) { return errorCode == 0 ? guildText("key120") : DorlFunc::errCodeConv(errorCode); }

}
