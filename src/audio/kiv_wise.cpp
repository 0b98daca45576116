/*
 * Runs the sound engine for the game as a single object that lives from the first getInstance() to
 * clearAndReset(). A post by name passes the optional rename table, finds the event in the known
 * banks, has its bank cached and picks a game object by the event's volume. The playing ID that
 * comes back is kept in events until the end notice reaches ended(), and the stop, pause and
 * resume calls work from that record. Each frame update() drives the emitters and the engine.
 */
#include "src/audio/kiv_wise.h"

#include "platform/base/device.h"
#include "platform/engine/object/log.h"
#include "platform/engine/scene/director.h"
#include "src/audio/audio_protocol_wise.h"
#include "src/audio/button_wwise.h"

namespace {

KivWise* instance = nullptr;

int milliseconds(float seconds) { return os::toInt(seconds * 1000); }

}

KivWise* KivWise::getInstance()
{
    if (!instance) {
        // The pointer is set before init() runs, so a getInstance() call made during start-up gets
        // this object instead of making a second one.
        instance = new KivWise;
        instance->init();
    }
    return instance;
}

// The order matters: the engine starts first, the default object is registered before anything is
// posted on it, and the bank tables are read before loadSwitches(), which posts mute and unmute
// events by name and finds them only in those tables.
void KivWise::init()
{
    ButtonWwise::GetInstance()->Initialize(getDirForVestraIO("Init.bnk"));
    vestra::Director::getInstance()->getScheduler()->schedulePerFrame(this, vestra::Scheduler::firstPriority, false);
    sound::registerGameObj(defaultObject);
    readBankInfo();
    loadSwitches();
    kivprotocol::KivAudio::getInstance()->setAudioImpl(std::make_shared<AudioProtocolWise>());
}

// Deletes the object it is called on, so pointers from earlier getInstance() calls dangle
// afterwards. The return value reads no member, which is why it may follow the delete. Rename
// settings go too: setUp() has to be called again on the next manager.
RWReturn KivWise::clearAndReset()
{
    sound::unregisterGameObj(defaultObject);
    vestra::Director::getInstance()->getScheduler()->unscheduleUpdate(this);
    events.clear();
    emitters.clear();
    loadedBanks.clear();
    banks.clear();
    volumes.clear();
    applicationWillTerminate();
    instance = nullptr;
    delete this;
    return {};
}

// With enable off no table is read, and one from an earlier call stays in place; the posting
// methods look at the flag before they ask for a new name.
void KivWise::setUp(const KivWiseParams& params)
{
    renaming = params;
    if (!params.enable)
        return;
    renameTable = rw::LibCsv::create();
    renameTable->setUp({ false, params.renameTable });
    renameTable->read();
}

// Column 1 is the second one, as columns count from 0. A name without a row, or with an empty
// second cell, comes back unchanged, and so does every name while no table is loaded.
std::string KivWise::getNewName(const std::string& eventName) const
{
    std::string newName = renameTable ? renameTable->getString(eventName, 1) : std::string();
    return newName.empty() ? eventName : newName;
}

// An unknown event gives a default result and a line in the error log; callers that want the text
// in their result move it there themselves. onEnd is then dropped without being called.
RWReturn KivWise::postEvent(const std::string& givenName, bool isForce, EndCallback onEnd)
{
    const std::string eventName = renaming.enable ? getNewName(givenName) : givenName;
    const RWEventInfo* event = findEvent(eventName);
    if (!event) {
        logs.error(vestra::format("Error:事件`%s`不存在", eventName.c_str()));
        return {};
    }
    loadedBanks.cacheBank(event->bankName);
    // The event's own volume, set by setEventVolume(), takes effect here through the choice of
    // game object.
    RWReturn result = postEvent(event->id, volumes.getGameObjectID(event->volume), isForce, std::move(onEnd));
    // Set for any event that was found, even one held back because it still sounds; the code tells
    // these cases apart.
    result.posted = true;
    if (result.code == RWReturn::PostedWithForce)
        logs.warn(vestra::format(
            "Tip:%s(Event)成功强制生效,但可能导致多个该事件叠加活动,%u(EventID)", eventName.c_str(), result.eventID));
    else if (result.code == RWReturn::StillPlaying)
        logs.warn(vestra::format("Tip:%s(Event)未生效,因为事件参数`isForce`不允许叠加", eventName.c_str()));
    return result;
}

// Works on IDs alone and loads no bank, so the caller must have seen to that. When the event is
// held back or refused, onEnd is never called.
RWReturn KivWise::postEvent(uint32_t eventID, uint64_t gameObject, bool isForce, EndCallback onEnd)
{
    RWReturn result;
    if (!isForce && events.isPlaying(eventID)) {
        result.code = RWReturn::StillPlaying;
        return result;
    }
    // The lambda holds a bare this, so it goes through the guard of life and not straight to the
    // sound engine.
    auto onNotice = life.guardOnEngineThread([this](const sound::Notice& notice) { ended(notice.event, notice.playing); });
    result.code = isForce ? RWReturn::PostedWithForce : RWReturn::Posted;
    result.eventID = eventID;
    result.playingID = sound::postEvent(eventID, gameObject, sound::EndOfEvent, onNotice);
    if (result.playingID) // a refused one never ends, and would block the event for good
        events.addPlayInfoOfEvent(eventID, result.playingID, { std::move(onEnd) });
    return result;
}

// The entry is removed only after the callback has run, so an unforced post of the same event from
// inside the callback may still be answered with StillPlaying.
void KivWise::ended(uint32_t eventID, uint32_t playingID)
{
    auto stillHere = life.watch();
    events.excuteEndOfEventCallback(eventID, playingID);
    if (!stillHere.expired()) // the callback may have reset everything
        events.removePlayInfoOfEvent(eventID, playingID);
}

RWReturn KivWise::postEventByBnk(const std::string& bankFile, const std::string& eventName)
{
    return postEventByBnk(bankFile, eventName, {}, true);
}

// The bank file only makes its events known; the event itself is then searched in all known banks.
// The log is emptied first so that the result carries the messages of this call alone.
RWReturn KivWise::postEventByBnk(
    const std::string& bankFile, const std::string& eventName, const std::vector<RWQuendoParam>& params, bool isForce)
{
    logs.clear();
    RWReturn result;
    if (makeBankKnown(bankFile)) {
        result = postEvent(eventName, isForce);
        // Parameters go to playing instances, so they follow the post. setParameterByEvent() does
        // no renaming and needs the new name. If the post was held back, the values still reach
        // the instances that already sound.
        const std::string newName = renaming.enable ? getNewName(eventName) : eventName;
        for (const RWQuendoParam& param : params)
            setParameterByEvent(newName, param.name, param.value);
    }
    logs.moveTo(result);
    return result;
}

// The instance is handed to emitters and not entered in events here. The name is used without
// renaming, and the return value is 1 even for an unknown event.
int KivWise::post3DEvent(const std::string& eventName, vestra::Node* node, EndCallback onEnd)
{
    if (const RWEventInfo* event = findEvent(eventName)) {
        loadedBanks.cacheBank(event->bankName);
        emitters.post(eventName, node, std::move(onEnd));
    }
    return 1;
}

// Looks the name up as given, without the rename table. An unknown event is ignored silently.
void KivWise::stop(const std::string& eventName)
{
    const RWEventInfo* event = findEvent(eventName);
    if (!event)
        return;
    for (uint32_t playingID : events.getPlayIDsByEvent(event->id)) {
        if (playingID != noInstance)
            sound::stopPlayingID(playingID, 0, sound::Linear);
    }
}

void KivWise::stop(const RWReturn& posted, int fadeMilliseconds, sound::Curve curve)
{
    sound::stopPlayingID(posted.playingID, fadeMilliseconds, curve);
}

// A fade of 0.5 becomes 500 milliseconds and is applied to each recorded playing ID. Zero needs no
// record and goes to the default object in one call.
void KivWise::stopAllEvent(float fadeSeconds)
{
    int fade = milliseconds(fadeSeconds);
    if (fade == 0) {
        sound::stopAll(defaultObject);
        return;
    }
    for (uint32_t eventID : events.getEvents()) {
        for (uint32_t playingID : events.getPlayIDsByEvent(eventID))
            sound::stopPlayingID(playingID, fade, sound::Linear);
    }
}

// Acts once per event ID on the default object, not per playing ID; resumeAllEvent() is its
// counterpart.
void KivWise::pauseAllEvent(float fadeSeconds)
{
    for (uint32_t eventID : events.getEvents())
        sound::executeActionOnEvent(eventID, sound::Pause, defaultObject, milliseconds(fadeSeconds), sound::Linear);
}

void KivWise::resumeAllEvent(float fadeSeconds)
{
    for (uint32_t eventID : events.getEvents())
        sound::executeActionOnEvent(eventID, sound::Resume, defaultObject, milliseconds(fadeSeconds), sound::Linear);
}

void KivWise::update(float)
{
    // Emitters go first, so the engine update that follows works with their state of this frame
    // and not of the last.
    emitters.update();
    ButtonWwise::GetInstance()->UpdateWwise();
}

void KivWise::applicationDidEnterBackground()
{
    // The setters only change the values in memory through switches.set(), and the system may end
    // a background process without notice, so they are saved now.
    switches.saveData();
    sound::suspend();
}

void KivWise::applicationWillEnterForeground() { sound::wakeupFromSuspend(); }

void KivWise::applicationWillTerminate()
{
    // Ended before the engine shuts down, so that whatever watches life already sees the manager
    // as gone.
    life.end();
    terminateWwise();
}

void KivWise::terminateWwise() { ButtonWwise::TerminateWwise(); }

int KivWise::setApplicationName(const std::string& name)
{
    // Starts from the current settings so that only the name changes. Names are cut to 63 bytes:
    // one of 70 loses its last 7.
    sound::ProfilerSettings settings = sound::profiler::currentSettings();
    settings.applicationName = name.substr(0, 63);
    return sound::profiler::init(settings) ? 8 : 9;
}
