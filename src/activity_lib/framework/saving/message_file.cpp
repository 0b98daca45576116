#include "src/activity_lib/framework/saving/message_file.h"

#include "platform/engine/file/file_utils.h"
#include "src/kiv_core/formats/protobuf_file.h"

namespace actlib {

MessageFile::MessageFile(std::string fileName, google::protobuf::MessageLite* message)
    : name(std::move(fileName))
    , message(message)
{
    vestra::FileUtils* files = vestra::FileUtils::getInstance();
    const std::string path = files->getWritablePath() + name;
    if (!kivutils::protobufLoad(name, message) && files->isFileExist(path))
        files->renameFile(path, path + ".damaged");
}

void MessageFile::save()
{
    if (openChanges == 0)
        kivutils::protobufSave(name, message);
}

void MessageFile::change(const std::function<void()>& changes)
{
    ++openChanges;
    changes();
    --openChanges;
    save();
}

}
