/*
 * Turns the public calls into work on the running engine. What posting reads, such as switches,
 * states and listeners, changes at once under the engine's lock. Volumes, positions, stops and
 * pauses are queued as closures and reach the mixer at the next `renderAudio`, in the order of the
 * calls. Suspending goes past that queue. While the engine is stopped, work is dropped and results
 * are false or 0.
 */
#include "platform/sound/sound.h"

#include "platform/sound/engine.h"

#include <algorithm>

namespace sound {

namespace {

// Does nothing while the engine is stopped.
template <typename Work> void locked(Work work)
{
    if (Engine* engine = Engine::running()) {
        std::lock_guard guard(engine->lock);
        // The work must not call `load`, `unload` or `post`: they take the same mutex, which can't
        // be locked twice by one thread.
        work(*engine);
    }
}

void change(std::string what, Engine::Change change)
{
    locked([&](Engine& engine) { engine.change(std::move(what), std::move(change)); });
}

std::string shortText(float value)
{
    char text[32];
    std::snprintf(text, sizeof text, " %g", value);
    return text;
}

auto from(ObjectId object)
{
    // The id is captured by value, since the test runs only when the mixer applies the change,
    // after the caller has returned.
    return [object](const Instance& instance) { return instance.notice.object == object; };
}

auto is(PlayingId playing)
{
    return [playing](const Instance& instance) { return instance.notice.playing == playing; };
}

}

Id getIDFromString(std::string_view name)
{
    Id hash = 2166136261u; // FNV-1a
    for (char c : name) {
        // Only ASCII letters are folded; other bytes count as they are. The cast keeps bytes from
        // 128 up from being sign-extended, which would change the hash where `char` is signed.
        hash ^= static_cast<unsigned char>(c >= 'A' && c <= 'Z' ? c - 'A' + 'a' : c);
        hash *= 16777619u;
    }
    // 0 is given up to mean "none", so a hash of 0 shares the id 1.
    return hash ? hash : 1;
}

bool loadBank(const std::string& file, Id& bank)
{
    // Set before anything can fail, so the caller has the id even when the result is false.
    bank = bankId(file);
    return Engine::running() && Engine::running()->load(file, files::find(file));
}

void loadBank(const std::string& file, BankCallback callback, Id& bank)
{
    bank = bankId(file);
    if (Engine* engine = Engine::running()) {
        // The path is looked up here, on the calling thread, because the list of base paths has no
        // lock. With the engine stopped, the callback is never called.
        engine->worker.post(
            [=, id = bank, path = files::find(file), callback = std::move(callback)] { callback(id, engine->load(file, path)); });
    }
}

bool unloadBank(const std::string& file) { return Engine::running() && Engine::running()->unload(file); }

void unloadBank(const std::string& file, BankCallback callback)
{
    if (Engine* engine = Engine::running())
        engine->worker.post([=, callback = std::move(callback)] { callback(bankId(file), engine->unload(file)); });
}

bool registerGameObj(ObjectId object, const std::string&)
{
    locked([&](Engine& engine) {
        // Registering an object again keeps the listeners it already has.
        engine.objects.try_emplace(object);
        engine.updateHeard();
    });
    return Engine::running();
}

void unregisterGameObj(ObjectId object)
{
    locked([&](Engine& engine) {
        engine.objects.erase(object);
        std::erase_if(engine.switches, [&](const auto& item) { return item.first.first == object; });
        // Posts queued earlier for this object are stopped too, as changes run in order. Such an
        // instance has not risen from 0 yet, so it ends in the next block without being heard.
        engine.change({}, [=](Mixer& mixer) {
            mixer.stop(from(object), 0);
            mixer.forgetEmitter(object);
        });
    });
}

void setDefaultListeners(const ObjectId* listeners, size_t count)
{
    locked([&](Engine& engine) {
        engine.defaultListeners = { listeners, listeners + count };
        engine.updateHeard();
    });
}

void addListener(ObjectId object, ObjectId listener)
{
    locked([&](Engine& engine) {
        if (auto known = engine.objects.find(object); known != engine.objects.end())
            known->second.insert(listener);
        // `heard` is worked out afresh for all objects and queued, so the listener counts from the
        // next `renderAudio`.
        engine.updateHeard();
    });
}

void removeListener(ObjectId object, ObjectId listener)
{
    locked([&](Engine& engine) {
        if (auto known = engine.objects.find(object); known != engine.objects.end())
            known->second.erase(listener);
        engine.updateHeard();
    });
}

void setGameObjectOutputBusVolume(ObjectId object, float volume)
{
    change("volume " + std::to_string(object) + shortText(volume),
        [=](Mixer& mixer) { mixer.emitter(object).volume = std::max(0.f, volume); });
}

void setPosition(ObjectId object, const Transform& transform)
{
    locked([&](Engine& engine) {
        // Only x counts. With a half width of 200, x = -50 gives a pan of -0.25: the left stays at
        // 1 and the right drops to 0.75. The half width is never below 1, so the division holds,
        // and a later change of it doesn't move objects already placed.
        float pan = std::clamp(transform.position.x / engine.halfWidth, -1.f, 1.f);
        engine.change({}, [=](Mixer& mixer) { mixer.emitter(object).pan = pan; });
    });
}

void setHalfWidth(float x)
{
    locked([&](Engine& engine) { engine.halfWidth = std::max(1.f, x); });
}

PlayingId postEvent(Id event, ObjectId object, uint32_t flags, NoticeCallback callback)
{
    Engine* engine = Engine::running();
    // Without the `EndOfEvent` flag the callback is dropped, and the sound ends without a notice.
    return engine ? engine->post(event, object, flags & EndOfEvent ? std::move(callback) : NoticeCallback {}) : 0;
}

PlayingId postEvent(const std::string& event, ObjectId object, uint32_t flags, NoticeCallback callback)
{
    return postEvent(getIDFromString(event), object, flags, std::move(callback));
}

void stopPlayingID(PlayingId playing, int fadeMilliseconds, Curve)
{
    if (playing)
        change("stop " + std::to_string(playing), [=](Mixer& mixer) { mixer.stop(is(playing), fadeMilliseconds); });
}

void stopAll(ObjectId object)
{
    change("stop all", [=](Mixer& mixer) { mixer.stop(from(object), 0); });
}

void executeActionOnEvent(Id event, Action action, ObjectId object, int fadeMilliseconds, Curve, PlayingId playing)
{
    auto meant = [=](const Instance& instance) {
        const Notice& notice = instance.notice;
        return notice.event == event && notice.object == object && (playing == 0 || notice.playing == playing);
    };
    // Any action other than `Pause` resumes. Instances that are already stopping are left alone by
    // `Mixer::pause`.
    change(action == Pause ? "pause" : "resume", [=](Mixer& mixer) { mixer.pause(meant, action == Pause, fadeMilliseconds); });
}

void setRTPCValue(const std::string& parameter, float value, ObjectId object)
{
    change("parameter " + parameter + shortText(value),
        [=, id = getIDFromString(parameter)](Mixer& mixer) { mixer.emitter(object).parameters[id] = value; });
}

void setRTPCValueByPlayingID(const std::string& parameter, float value, PlayingId playing)
{
    change("parameter " + parameter + shortText(value), [=, id = getIDFromString(parameter)](Mixer& mixer) {
        // A value set right after `postEvent` finds its instance, since the queued post runs
        // first. An instance that has ended is skipped.
        if (Instance* instance = mixer.find(playing))
            instance->parameters[id] = value;
    });
}

void setSwitch(const std::string& group, const std::string& value, ObjectId object)
{
    locked([&](Engine& engine) {
        // Read when an event is posted, so it holds for the next `postEvent` without waiting for
        // `renderAudio`. Sounds that already play keep their clips.
        engine.switches[{ object, getIDFromString(group) }] = getIDFromString(value);
        engine.record("switch " + group + " " + value);
    });
}

void setState(const std::string& group, const std::string& value)
{
    locked([&](Engine& engine) {
        engine.states[getIDFromString(group)] = getIDFromString(value);
        engine.record("state " + group + " " + value);
    });
}

void renderAudio()
{
    if (Engine* engine = Engine::running())
        engine->applyChanges();
}

void suspend()
{
    if (Engine* engine = Engine::running())
        engine->suspend(true);
}

void wakeupFromSuspend()
{
    if (Engine* engine = Engine::running())
        engine->suspend(false);
}

}
