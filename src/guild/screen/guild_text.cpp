/*
 * Looks up a key in the guild's language table and passes the text with both arguments to
 * DorlFunc::replaceTwo.
 */
#include "src/guild/screen/guild_text.h"

#include "src/engine_ext/text/localization_mgr_v2.h"
#include "src/guild/core/dorl_func.h"

namespace guild {

std::string guildText(const std::string& key, const std::string& first, const std::string& second)
{
    return DorlFunc::replaceTwo(LocalizationMgrV2::getInstance()->getString(key, "公会多语言_基础.lan"), first, second);
}

}
