/*
 * Stands between the calling threads and the mixer. Posting and loading use the banks, objects and
 * switches under `lock`, and leave what the mixer must do as closures in `changes`. `applyChanges`
 * takes the whole list, frees `lock` and runs the closures under `mixing`, which `mix` also holds
 * while it fills frames, so a batch is heard together. Instances that have ended come back out of
 * the mixer, and their callbacks go to the worker.
 */
#include "platform/sound/engine.h"

#include "platform/base/log.h"

#include <algorithm>
#include <random>

namespace sound {

namespace {

std::unique_ptr<Engine> theEngine;

template <typename... Cases> struct Match : Cases... {
    using Cases::operator()...;
};

// Sounds have a generator of their own. Callers skip an event that still plays, which real time decides, so drawing from the
// game's generator would keep a seed from repeating a run.
Clips::value_type anyOf(const Clips& clips)
{
    thread_local std::minstd_rand generator;
    return clips.empty() ? nullptr : clips[std::uniform_int_distribution<size_t>(0, clips.size() - 1)(generator)];
}

}

Id bankId(const std::string& file)
{
    // Without a slash `rfind` gives `npos`, and `npos` + 1 wraps to 0, so the whole name is kept.
    // A name without a dot also passes whole.
    std::string name = file.substr(file.rfind('/') + 1);
    return getIDFromString(name.substr(0, name.rfind('.')));
}

Engine* Engine::running() { return theEngine.get(); }
void Engine::start(const PlatformSettings& settings) { theEngine = std::make_unique<Engine>(settings); }
void Engine::stop() { theEngine.reset(); }

Engine::Engine(const PlatformSettings& settings) : sampleRate(settings.sampleRate), mixer(settings.sampleRate)
{
    // The output may call `mix` before this constructor returns, so it is made once all else is
    // built. In manual mode there is none, and frames come only from direct calls of `mix`.
    if (!manual)
        output = std::make_unique<Output>(settings, [this](std::span<Frame> out) { mix(out); });
}

bool Engine::load(const std::string& file, const std::string& path)
{
    Id id = bankId(file);
    {
        std::lock_guard guard(lock);
        if (banks.contains(id))
            return true;
    }
    // The file is read without `lock`, so posting goes on meanwhile. If two threads load the same
    // bank, `emplace` keeps the first copy and drops the second, and both return true.
    std::string error;
    auto bank = Bank::load(path, error);
    if (!bank) {
        os::log(os::LogError, "sound", file + ": " + error);
        return false;
    }
    std::lock_guard guard(lock);
    banks.emplace(id, std::move(bank));
    return true;
}

bool Engine::unload(const std::string& file)
{
    std::lock_guard guard(lock);
    auto found = banks.find(bankId(file));
    if (found == banks.end())
        return false;
    // The closure shares ownership of the bank, so a copy loaded again before the change runs has
    // another address and its sounds are not stopped.
    change({},
        [bank = found->second](Mixer& mixer) { mixer.stop([&](const Instance& instance) { return instance.bank == bank; }, 0); });
    banks.erase(found);
    return true;
}

PlayingId Engine::post(Id eventId, ObjectId object, NoticeCallback callback)
{
    std::lock_guard guard(lock);
    auto found = std::ranges::find_if(banks, [&](const auto& bank) { return bank.second->events.contains(eventId); });
    if (found == banks.end() || !objects.contains(object))
        return 0;
    const Event& event = found->second->events.at(eventId);

    constexpr PlayingId reserved = 14; // callers use it for "no instance"
    // Unsigned overflow wraps to 0, so both barred values are stepped over: 13 is followed by 15,
    // and 4294967295 by 1.
    do
        ++lastPlaying;
    while (lastPlaying == 0 || lastPlaying == reserved);

    Instance instance { { EndOfEvent, eventId, lastPlaying, object }, std::move(callback), found->second };
    auto play = [&](const Play& play) {
        if (auto clip = anyOf(clipsOf(play, object)))
            instance.voices.push_back(std::make_shared<Voice>(clip, play));
    };
    auto stop = [&](const Stop& stop) {
        // Queued ahead of the new instance, which comes last in `post`. An event that stops its
        // own id therefore ends earlier instances and not the one being posted.
        change({}, [stop](Mixer& mixer) {
            mixer.stop([&](const Instance& other) { return other.notice.event == stop.event; }, stop.fadeMilliseconds);
        });
    };
    auto mute = [&](const Mute& mute) { change({}, [mute](Mixer& mixer) { mixer.mute(mute.bus, mute.mute); }); };
    for (const auto& action : event.actions)
        std::visit(Match { play, stop, mute }, action);

    change("post " + event.name, [instance = std::move(instance)](Mixer& mixer) { mixer.play(instance); });
    return lastPlaying;
}

const Clips& Engine::clipsOf(const Play& play, ObjectId object)
{
    // `[]` stores and returns 0 for a switch or state that was not set yet. Without a case for the
    // value, the play's general clips serve.
    Id value = play.bySwitch ? switches[{ object, play.group }] : play.byState ? states[play.group] : 0;
    auto found = play.cases.find(value);
    return found == play.cases.end() ? play.clips : found->second;
}

void Engine::change(std::string what, Change change)
{
    changes.push_back(std::move(change));
    if (!what.empty())
        record(std::move(what));
}

void Engine::record(std::string what)
{
    if (manual)
        history.push_back(std::move(what));
}

void Engine::updateHeard()
{
    for (const auto& [object, listeners] : objects) {
        bool heard = !defaultListeners.empty() || !listeners.empty();
        change({}, [=, object = object](Mixer& mixer) { mixer.emitter(object).heard = heard; });
    }
}

void Engine::applyChanges()
{
    std::vector<Change> due;
    {
        std::lock_guard guard(lock);
        due.swap(changes);
    }
    std::lock_guard guard(mixing);
    for (const Change& change : due)
        change(mixer);
}

void Engine::suspend(bool suspend)
{
    std::lock_guard guard(mixing);
    mixer.suspend(suspend);
}

void Engine::mix(std::span<Frame> out)
{
    std::vector<Instance> ended;
    {
        std::lock_guard guard(mixing);
        mixer.mix(out, ended);
    }
    // `mixing` is free again by now, and the callbacks run on the worker, so a slow one doesn't
    // hold up the audio thread.
    for (Instance& instance : ended) {
        if (instance.callback)
            worker.post([callback = std::move(instance.callback), notice = instance.notice] { callback(notice); });
    }
}

}
