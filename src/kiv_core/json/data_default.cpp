/*
 * Keeps a JSON document in step with its stored text, either in the user defaults or in a file.
 * Choosing a key reads the text into the inherited document; setters mark it as changed, and flush
 * writes it back only then. The file mode and folder must be settled before the first read, as
 * both decide where it looks.
 */
#include "src/kiv_core/json/data_default.h"

#include "platform/engine/file/file_utils.h"
#include "platform/engine/file/user_defaults.h"
#include "platform/engine/input/event_dispatcher.h"
#include "platform/engine/scene/director.h"
#include "src/kiv_core/log.h"
#include "src/kiv_core/storage/saved_file.h"

#include <limits>

using vestra::FileUtils;
using vestra::UserDefaults;

namespace kivcore {

DataDefault::DataDefault() = default;

DataDefault::~DataDefault()
{
    // The listener's callback holds this object, so it has to go first.
    if (backListener)
        vestra::Director::getInstance()->getEventDispatcher()->removeEventListener(backListener.get());
    // The virtual fileFolder() is this class's own by now.
    flush();
}

void DataDefault::setMainDataKey(const std::string& key, bool)
{
    changed = false;
    // The current key, "dat" at the start, is not read again; readJsonData does that on request.
    if (key == mainDataKey)
        return;
    mainDataKey = key;
    readJsonData();
}

void DataDefault::setBackEvent(const std::string& eventName)
{
    if (backListener)
        return;
    backListener = vestra::CustomEventListener::create(eventName, [this](vestra::CustomEvent*) { toBackground(); });
    vestra::Director::getInstance()->getEventDispatcher()->addListener(backListener.get(), std::numeric_limits<int>::max());
}

void DataDefault::readJsonData()
{
    const std::string text = fileMode ? FileUtils::getInstance()->getStringFromFile(filePath())
                                      : UserDefaults::getInstance()->getStringForKey(mainDataKey);
    // Only files have a record of their last save to compare with.
    const bool isUnchanged = !fileMode || isAsSaved(filePath(), text);
    if (!text.empty() && !initWithString(text))
        log(LogLevel::Warn, "DataDefault", "[{}] The document {} is damaged and starts afresh.", mainDataKey);
    else if (!isUnchanged)
        log(LogLevel::Warn, "DataDefault", "[{}] The document {} is missing or not as it was last saved.", mainDataKey);
}

void DataDefault::flush()
{
    // A failed write leaves the mark set, so the next flush tries again.
    if (changed && store(dumpString()))
        changed = false;
}

bool DataDefault::store(const std::string& text) const
{
    if (fileMode)
        return writeSavedFile(filePath(), text);
    UserDefaults::getInstance()->setStringForKey(mainDataKey, text);
    return UserDefaults::getInstance()->getStringForKey(mainDataKey) == text; // not so when the disk is full
}

void DataDefault::clearData()
{
    document.clear();
    // Keeps the next flush from writing the emptied document over the stored one.
    changed = false;
}

std::string DataDefault::fileFolder() const { return FileUtils::getInstance()->getWritablePath(); }

}

std::string mtp::DataDefault::fileFolder() const { return vestra::FileUtils::getInstance()->getInsyncPath() + "mergeTexture/"; }
