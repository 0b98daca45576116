/*
 * Saves a JSON document at once or after a delay, with both ways ending in saveDataNoDelay.
 */
#include "src/activity_lib/framework/stored.h"

#include "platform/engine/action/scheduler.h"
#include "platform/engine/scene/director.h"

namespace actlib {

SavedDocument::SavedDocument(const std::string& key) : saveKey(key)
{
    setMainDataKey(key);
    setBackEvent("appEnterBackground");
}

// A delayed save still waiting is dropped here. The fields it would write belong to the derived
// class, which is already destroyed.
SavedDocument::~SavedDocument() { vestra::Director::getInstance()->getScheduler()->unscheduleAll(this); }

void SavedDocument::saveDataDelay(float seconds)
{
    if (seconds <= 0)
        return saveDataNoDelay();
    const auto save = [this](float) { saveDataNoDelay(); };
    vestra::Director::getInstance()->getScheduler()->schedule(save, this, 0, 0, seconds, false, saveKey);
}

void SavedDocument::saveDataNoDelay()
{
    writeData();
    flush();
}

}
