/*
 * Moves whole protobuf messages to and from files. A file that parses but differs from its last
 * save is logged and still used.
 */
#include "src/kiv_core/formats/protobuf_file.h"

#include "platform/base/log.h"
#include "platform/engine/file/file_utils.h"
#include "src/kiv_core/storage/saved_file.h"

#include <google/protobuf/message_lite.h>

namespace kivutils {

namespace {

std::string pathOf(const std::string& name) { return vestra::FileUtils::getInstance()->getWritablePath() + "/" + name; }

}

bool protobufLoad(const std::string& name, google::protobuf::MessageLite* message)
{
    auto* files = vestra::FileUtils::getInstance();
    const bool exists = files->isFileExist(pathOf(name));
    const std::string bytes = exists ? files->getStringFromFile(pathOf(name)) : "";
    // A missing file is checked too, as empty bytes, which lets the log below report its absence.
    const bool isUnchanged = kivcore::isAsSaved(pathOf(name), bytes);
    if (exists && !message->ParseFromString(bytes)) {
        os::log(os::LogError, "protobuf", name + " is damaged");
        // A failed parse can leave the message half filled, so it is emptied.
        message->Clear();
        return false;
    }
    if (!isUnchanged)
        os::log(os::LogError, "protobuf", name + (exists ? " is not as it was last saved" : " is missing"));
    // Without a file the message stays as the caller passed it.
    return exists;
}

bool protobufSave(const std::string& name, google::protobuf::MessageLite* message)
{
    return kivcore::writeSavedFile(pathOf(name), message->SerializeAsString());
}

}
