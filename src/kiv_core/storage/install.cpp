#include "src/kiv_core/storage/data_save.h"

#include "platform/engine/file/file_utils.h"
#include "platform/engine/input/event_dispatcher.h"
#include "platform/engine/scene/director.h"
#include "src/kiv_core/storage/big_file.h"

void DataSave::install()
{
    vestra::FileUtils::getInstance()->setWritablePaths([] { return getInstance()->SyncSpace()->getWritablePath(); },
        [] { return getInstance()->InsyncSpace()->getWritablePath(); });
    vestra::UserDefaults::setSpaceHook([] { return getInstance()->SyncSpace(); });
    vestra::Director::getInstance()->getEventDispatcher()->addCustomEventListener(
        "appDataSaved", [](vestra::CustomEvent*) { getInstance()->backupSpaces(); });
    BigFile::getInstance(); // the configuration of the spaces may be packed
    getInstance(); // files in the spaces can be found from now on
}
