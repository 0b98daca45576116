#include "src/activity_lib/framework/saving/message_file.h"

#include "platform/engine/file/file_utils.h"
#include "platform/engine/file/user_defaults.h"
#include "platform/store/batch.h"
#include "src/kiv_core/formats/protobuf_file.h"
#include "src/kiv_core/storage/saved_file.h"

#include <google/protobuf/message_lite.h>

namespace actlib {

namespace {

// A file cannot be part of a batch, so its new content joins the batch in the user defaults, and waits there until it is
// written. The content follows one extra byte, since an empty message would look like no entry.
std::string waitingContentKey(const std::string& fileName) { return fileName + ".waiting"; }

vestra::Data waitingContent(const std::string& fileName)
{
    return vestra::UserDefaults::getInstance()->getDataForKey(waitingContentKey(fileName));
}

// False when it goes on waiting, because the disk is full.
bool writeWaitingContent(const std::string& fileName)
{
    const vestra::Data waiting = waitingContent(fileName);
    if (waiting.text().empty())
        return true;
    const std::string path = vestra::FileUtils::getInstance()->getWritablePath() + fileName;
    if (!kivcore::writeSavedFile(path, std::string(waiting.text().substr(1))))
        return false;
    vestra::UserDefaults::getInstance()->deleteValueForKey(waitingContentKey(fileName));
    return true;
}

}

MessageFile::MessageFile(std::string fileName, google::protobuf::MessageLite* message)
    : name(std::move(fileName))
    , message(message)
{
    if (!writeWaitingContent(name)) {
        message->ParseFromString(std::string(waitingContent(name).text().substr(1)));
        return;
    }
    vestra::FileUtils* files = vestra::FileUtils::getInstance();
    const std::string path = files->getWritablePath() + name;
    if (!kivutils::protobufLoad(name, message) && files->isFileExist(path))
        files->renameFile(path, path + ".damaged");
}

void MessageFile::save()
{
    if (openChanges > 0)
        return;
    if (!kv::Batch::isOpen()) {
        if (kivutils::protobufSave(name, message))
            vestra::UserDefaults::getInstance()->deleteValueForKey(waitingContentKey(name)); // it would be older
        return;
    }
    const std::string content = '+' + message->SerializeAsString();
    vestra::UserDefaults::getInstance()->setDataForKey(waitingContentKey(name), { content.data(), content.size() });
    kv::Batch::whenStored([name = name] { writeWaitingContent(name); });
}

void MessageFile::change(const std::function<void()>& changes)
{
    ++openChanges;
    changes();
    --openChanges;
    save();
}

}
