#include "src/kiv_core/formats/protobuf_file.h"

#include "platform/base/file.h"
#include "platform/base/log.h"
#include "platform/engine/file/file_utils.h"

#include <google/protobuf/message_lite.h>

namespace kivutils {

namespace {

std::string pathOf(const std::string& name) { return vestra::FileUtils::getInstance()->getWritablePath() + "/" + name; }

}

bool protobufLoad(const std::string& name, google::protobuf::MessageLite* message)
{
    auto* files = vestra::FileUtils::getInstance();
    if (!files->isFileExist(pathOf(name)))
        return false;
    if (message->ParseFromString(files->getStringFromFile(pathOf(name))))
        return true;
    os::log(os::LogError, "protobuf", name + " is damaged");
    message->Clear();
    return false;
}

void protobufSave(const std::string& name, google::protobuf::MessageLite* message)
{
    os::replaceFile(pathOf(name), message->SerializeAsString());
}

}
