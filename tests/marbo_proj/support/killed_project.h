// The whole game, killed in every frame of something that the player does.
//
// That is played through once, and what is saved is noted in every frame. The game is then launched from each of the
// different states, which stands for a kill in any of the frames that have it.
#pragma once

#include "platform/engine/action/scheduler.h"
#include "platform/engine/file/file_utils.h"
#include "platform/engine/file/memory_space.h"
#include "src/marbo_proj/activities/activity_manager.h"
#include "src/marbo_proj/purchase/purchase_tool.h"
#include "tests/marbo_proj/support/played_project.h"

#include <fstream>
#include <mutex>
#include <variant>

namespace z5 {

// User defaults whose values can be copied and compared.
class CopiedSpace : public vestra::KeyValueSpace {
public:
    using Key = const std::string&;
    using Values = std::map<std::string, std::variant<bool, int32_t, int64_t, float, double, std::string>>;

    // Returns a copy made under the lock, so later writes do not change a state that has been
    // noted.
    Values copy()
    {
        const std::lock_guard lock(mutex);
        return values;
    }

    void restore(const Values& earlier)
    {
        const std::lock_guard lock(mutex);
        values = earlier;
    }

    bool getBoolForKey(Key key, bool fallback, bool* found) override { return get(key, fallback, found); }
    int32_t getIntegerForKey(Key key, int32_t fallback, bool* found) override { return get(key, fallback, found); }
    int64_t getInt64ForKey(Key key, int64_t fallback, bool* found) override { return get(key, fallback, found); }
    float getFloatForKey(Key key, float fallback, bool* found) override { return get(key, fallback, found); }
    double getDoubleForKey(Key key, double fallback, bool* found) override { return get(key, fallback, found); }
    std::string getStringForKey(Key key, Key fallback, bool* found) override { return get(key, fallback, found); }
    bool setBoolForKey(Key key, bool value) override { return set(key, value); }
    bool setIntegerForKey(Key key, int32_t value) override { return set(key, value); }
    bool setInt64ForKey(Key key, int64_t value) override { return set(key, value); }
    bool setFloatForKey(Key key, float value) override { return set(key, value); }
    bool setDoubleForKey(Key key, double value) override { return set(key, value); }
    bool setStringForKey(Key key, Key value) override { return set(key, value); }

    void removeKey(Key key) override
    {
        const std::lock_guard lock(mutex);
        values.erase(key);
    }

private:
    // The type has to be the one that was stored: an int32_t read as a float counts as not found
    // and gives the fallback. Asking contains() first keeps values[key] from adding an empty
    // entry, which would make two equal states look different.
    template <typename T> T get(Key key, T fallback, bool* found)
    {
        const std::lock_guard lock(mutex);
        const T* value = values.contains(key) ? std::get_if<T>(&values[key]) : nullptr;
        if (found)
            *found = value;
        return value ? *value : fallback;
    }

    // Replaces the type along with the value, so the key can then be read by the getter of the new
    // type alone.
    template <typename T> bool set(Key key, T value)
    {
        const std::lock_guard lock(mutex);
        values[key] = value;
        return true;
    }

    std::mutex mutex;
    Values values;
};

// Each payment succeeds at once, inside the call. It is counted before the game hears of it, so
// the count is right even while the goods are being handed over.
struct CountingStore : Registered<IBillingService> {
    void purchase(const std::string&, std::function<void(bool)> done) override { payments++, done(true); }

    int payments = 0;
};

// The base is virtual so that a test can join this class with another one that derives from
// PlayedProject in the same way, and both then drive the same game.
class KilledInEveryFrame : public virtual PlayedProject {
protected:
    using Step = std::function<void()>;

    KilledInEveryFrame()
    {
        // Takes the place of the hook that ProjectFixture has set. The lambda holds its own share
        // of the space, which therefore lives as long as the hook does.
        vestra::UserDefaults::setSpaceHook([space = space] { return space.get(); });
        setDay(6); // A Friday.
    }

    static void setDay(int dayOfMarch)
    {
        // The years of std::tm count from 1900 and its months from 0, so this is March 2026.
        std::tm noon {};
        noon.tm_year = 126, noon.tm_mon = 2, noon.tm_mday = dayOfMarch, noon.tm_hour = 12;
        os::clock::freeze(static_cast<double>(os::clock::fromLocalTime(noon)));
    }

    // Only this activity has a place on the home page.
    void launchOnly(const std::string& activity, int level)
    {
        // Otherwise launch() would call keepOffersAway(), which takes the listed offers out of the
        // file that is written here.
        allowsOffers = true;
        std::string error;
        const auto sheets = json11::Json::parse(vestra::FileUtils::getInstance()->getStringFromFile("actConf.json"), error);
        replaceFile("actConf.json", json11::Json(json11::Json::object { { activity, sheets[activity] } }).dump());
        launch(level);
        // The latest one registered is the one that is found, so the store enters again after the
        // launch.
        store.enter();
        pass(1);
    }

    // After every kill the player does what is still to be done; `check` then sees the same end each time.
    void killThroughout(const Step& play, const Step& check)
    {
        // Everything pending is written first, so the first moment is a complete state and later
        // differences come from `play`.
        feature<IGamePlayFeature>().saveNow();
        z5DataCenter::getInstance()->saveDataNoDelay();
        coinsAtFirst = z5DataCenter::getInstance()->getCoin();
        std::vector<Moment> moments { now() };
        // A state is compared with the one before it, not with all: frames with A, A, B, A give
        // the moments A, B, A.
        const auto note = [&](float) {
            if (Moment moment = now(); moment != moments.back())
                moments.push_back(std::move(moment));
        };
        // An interval of 0 means every frame. The lambda refers to local variables, so it has to
        // be unscheduled before this method returns.
        director->getScheduler()->schedule(note, this, 0, false, "note");
        play();
        director->getScheduler()->unschedule("note", this);
        ASSERT_GT(moments.size(), 1U);

        // Moment 0 is the state before `play` did anything, so the launches begin with the first
        // change.
        for (size_t i = 1; i < moments.size(); i++) {
            SCOPED_TRACE("state " + std::to_string(i) + " of " + std::to_string(moments.size() - 1));
            // The kill comes before the restoring, because the fixture's kill() shields its own
            // storage but not this space: what the game writes while it goes would spoil the
            // restored state.
            kill();
            space->restore(moments[i].values);
            restoreSaveFiles(moments[i].files);
            // The payments go back too, so `check` sees a purchase that is paid for twice as one
            // payment too many.
            store.payments = moments[i].payments;
            launch();
            store.enter();
            pass(1);
            check();
        }
    }

    void pressAll(std::initializer_list<const char*> names)
    {
        for (const char* name : names) {
            press(name);
            pressIfThere({ name });
        }
        pass(3);
    }

    // There may be nothing to take, since in some of the states the reward has been taken before
    // the kill.
    void takeWhatWaits()
    {
        pass(3);
        if (pressIfThere({ "reward_take" }))
            pass(3);
    }

    // Reports the wins straight to the activities; no level is played, and the level number is the
    // same for all.
    void win(int levels, int stars)
    {
        for (int level = 0; level < levels; level++)
            ActivityManager::getInstance()->onLevelFinished({ .levelId = 30, .won = true, .stars = stars });
    }

    // Counted from the start of killThroughout() and not from each launch, so that the same end
    // gives the same number after any kill. It is negative if more was spent than won.
    int gained() const { return z5DataCenter::getInstance()->getCoin() - coinsAtFirst; }

    CountingStore store;

private:
    using Files = std::map<std::filesystem::path, std::string>;

    // The payments are part of the comparison: a frame in which something was paid but not yet
    // saved is a state of its own, and the one where goods are lost most easily.
    struct Moment {
        CopiedSpace::Values values;
        Files files;
        int payments = 0;

        bool operator==(const Moment&) const = default;
    };

    static Files saveFiles()
    {
        Files files;
        for (const auto& entry : std::filesystem::directory_iterator(vestra::FileUtils::getInstance()->getWritablePath())) {
            if (entry.path().extension() != ".dat")
                continue;
            std::ifstream file(entry.path());
            files[entry.path()] = { std::istreambuf_iterator(file), {} };
        }
        return files;
    }

    // Removes the present files first, since one that was created after the noted moment must not
    // be there at the launch.
    static void restoreSaveFiles(const Files& earlier)
    {
        for (const auto& [path, content] : saveFiles())
            std::filesystem::remove(path);
        for (const auto& [path, content] : earlier)
            std::ofstream(path) << content;
    }

    Moment now() const { return { space->copy(), saveFiles(), store.payments }; }

    const std::shared_ptr<CopiedSpace> space = std::make_shared<CopiedSpace>();
    int coinsAtFirst = 0;
};

}
