// The running engine, as start.cpp makes it and sound.cpp works on it.
#pragma once

#include "platform/sound/mixer.h"
#include "platform/sound/output.h"
#include "platform/sound/worker.h"

#include <mutex>
#include <set>

namespace sound {

Id bankId(const std::string& file); // from "Common" of "sounds/Common.bnk"

class Engine {
public:
    using Change = std::function<void(Mixer&)>;

    explicit Engine(const PlatformSettings& settings);

    static Engine* running(); // null when stopped
    static void start(const PlatformSettings& settings);
    static void stop();
    static inline bool manualNext = false; // for the next start

    bool load(const std::string& file, const std::string& path); // the bank's name, and where it lies
    bool unload(const std::string& file);
    PlayingId post(Id event, ObjectId object, NoticeCallback callback);
    void applyChanges();
    void suspend(bool suspend); // at once, for no frame may follow
    void mix(std::span<Frame> out);

    // With `lock` held:
    void change(std::string what, Change change); // kept for the next `applyChanges`; the text is for the history
    void record(std::string what);
    void updateHeard();

    // What posting looks at. Banks are also loaded on the worker's thread, so `lock` guards all of it.
    std::mutex lock;
    std::map<Id, std::shared_ptr<const Bank>> banks;
    std::map<ObjectId, std::set<ObjectId>> objects; // registered, with the listeners of their own
    std::set<ObjectId> defaultListeners;
    std::map<std::pair<ObjectId, Id>, Id> switches;
    std::map<Id, Id> states;
    std::vector<Change> changes;
    std::vector<std::string> history; // in manual mode
    PlayingId lastPlaying = 0;
    float halfWidth = 1;

    const int sampleRate;
    const bool manual = manualNext;
    int64_t elapsed = 0; // milliseconds, in manual mode
    Worker worker;

private:
    const Clips& clipsOf(const Play& play, ObjectId object);

    std::mutex mixing; // guards the mixer
    Mixer mixer;
    std::unique_ptr<Output> output; // the last member: it ends first
};

}
