// The sound engine: plays named events out of sound banks.
//
// All calls come from the engine thread. Notices arrive on the sound engine's own notice thread, with no lock held.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

namespace sound {

using Id = uint32_t; // of a name: event, bank, parameter
using PlayingId = uint32_t; // of one sounding event; 0 is none
using ObjectId = uint64_t; // Identifies the source of a sound.

// Never 0; upper and lower case are the same name.
Id getIDFromString(std::string_view name);

// Banks are found through the folders added with `files::addBasePath`; "Init.bnk" comes first.
// With a callback the call returns at once and the result comes as a notice. Unloading stops the bank's sounds.
using BankCallback = std::function<void(Id bank, bool success)>;
bool loadBank(const std::string& file, Id& bank);
void loadBank(const std::string& file, BankCallback callback, Id& bank);
bool unloadBank(const std::string& file);
void unloadBank(const std::string& file, BankCallback callback);

// Sounds come from objects. An object is heard while it has a listener, its own or a default one.
bool registerGameObj(ObjectId object, const std::string& name = {});
void unregisterGameObj(ObjectId object); // stops its sounds
void setDefaultListeners(const ObjectId* listeners, size_t count);
void addListener(ObjectId object, ObjectId listener);
void removeListener(ObjectId object, ObjectId listener);
void setGameObjectOutputBusVolume(ObjectId object, float volume); // 1 is as recorded, more is allowed

struct Vector {
    float x = 0, y = 0, z = 0;
};
struct Transform {
    Vector front, top, position; // the listener sits at the origin
};
void setPosition(ObjectId object, const Transform& transform);
void setHalfWidth(float x); // The distance at which a sound comes from one speaker alone.

// 0 when no loaded bank has the event or the object is unknown. The notice comes once, however the event ends.
enum NoticeType { EndOfEvent = 1 };
struct Notice {
    NoticeType type;
    Id event;
    PlayingId playing;
    ObjectId object;
};
using NoticeCallback = std::function<void(const Notice&)>;
PlayingId postEvent(Id event, ObjectId object, uint32_t flags = 0, NoticeCallback callback = {});
PlayingId postEvent(const std::string& event, ObjectId object, uint32_t flags = 0, NoticeCallback callback = {});

enum Curve { Linear = 4 }; // every other value counts as linear
enum Action { Pause = 1, Resume = 2 };
void stopPlayingID(PlayingId playing, int fadeMilliseconds, Curve curve);
void stopAll(ObjectId object);
void executeActionOnEvent(Id event, Action action, ObjectId object, int fadeMilliseconds, Curve curve, PlayingId playing = 0);

// Names that no bank knows are ignored.
void setRTPCValue(const std::string& parameter, float value, ObjectId object);
void setRTPCValueByPlayingID(const std::string& parameter, float value, PlayingId playing);
void setSwitch(const std::string& group, const std::string& value, ObjectId object);
void setState(const std::string& group, const std::string& value);

// Once a frame: the changes made since the last call take effect together.
void renderAudio();

// Sounds and notices stand still until the wake-up; what is posted meanwhile starts then.
void suspend();
void wakeupFromSuspend();

}
