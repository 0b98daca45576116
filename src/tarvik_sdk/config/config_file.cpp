/*
 * Loads a JSON configuration file and gives its content only if the whole of it parses.
 */
#include "src/tarvik_sdk/config/config_file.h"

#include "platform/base/log.h"
#include "platform/base/singleton.h"
#include "platform/engine/file/file_utils.h"

#include <set>

namespace tarvik {

namespace {

// Some files are read several times in a run.
struct ReportedDamage : std::set<std::string> { };

}

std::optional<json11::Json> readConfigFile(const std::string& name, const std::string& complaint)
{
    const vestra::FileUtils* files = vestra::FileUtils::getInstance();
    if (!files->isFileExist(name))
        return {};
    std::string error;
    json11::Json content = json11::Json::parse(files->getStringFromFile(name), error);
    if (error.empty())
        return content;
    // The set remembers the name together with the parser's error, so a repeated read stays quiet,
    // while a different error in the same file is logged again.
    if (os::singleton<ReportedDamage>()->insert(name + error).second)
        os::log(os::LogError, "TarvikSdk", name + " " + complaint + " (" + error + ")");
    return {};
}

}
