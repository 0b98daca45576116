/*
 * Loads and saves protobuf messages whose bytes are combined by XOR with a repeating key from the
 * settings.
 */
#include "src/activity_lib/dig/dig_utils.h"

#include "platform/base/file.h"
#include "platform/base/json.h"
#include "platform/engine/file/file_utils.h"
#include "src/activity_lib/dig/level_format.h"
#include "src/kiv_core/json/json_values.h"

#include <google/protobuf/message_lite.h>

namespace actlib::DigUtils {

namespace {

std::string levelKey() { return kivcore::readJsonFile(digSettingsFile)["levelKey"].string_value(); }

}

bool protobufLoad(const std::string& path, google::protobuf::MessageLite* message)
{
    vestra::FileUtils* files = vestra::FileUtils::getInstance();
    // A missing file leaves the message untouched, but a failed parse may leave it partly filled,
    // so callers must check the result.
    return files->isFileExist(path) && message->ParseFromString(scrambled(files->getStringFromFile(path), levelKey()));
}

void protobufSave(const std::string& path, google::protobuf::MessageLite* message)
{
    // Loading must use the same key, since XOR undoes only itself.
    os::replaceFile(path, scrambled(message->SerializeAsString(), levelKey()));
}

}
