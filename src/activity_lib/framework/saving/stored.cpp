/*
 * Brings saved numbers back within their limits and times the saving of JSON documents. Immediate,
 * delayed and background saves all end in saveDataNoDelay.
 */
#include "src/activity_lib/framework/saving/stored.h"

#include "platform/engine/action/scheduler.h"
#include "platform/engine/scene/director.h"
#include "src/kiv_core/log.h"

#include <algorithm>

namespace actlib {

int mendSavedNumber(const std::string& name, int saved, int lowest, int highest)
{
    // std::clamp needs lowest to be no higher than highest. With limits of 1 and 1000, a saved 0
    // becomes 1.
    const int sound = std::clamp(saved, lowest, highest);
    if (sound != saved)
        kivcore::log(kivcore::LogLevel::Warn, "Activity", "[{}] The saved {} is damaged: {} becomes {}", name, saved, sound);
    return sound;
}

SavedDocument::SavedDocument(const std::string& key) : saveKey(key)
{
    setMainDataKey(key);
    setBackEvent("appEnterBackground");
}

// The timer's callback holds a bare `this`, so it must not outlive the document.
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
    // The fields must be in the document before it is flushed, or the old content would be stored.
    writeData();
    flush();
}

}
