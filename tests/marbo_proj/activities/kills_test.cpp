// A reward is given once, never twice and never lost, in whichever frame of its claim or purchase the game is killed.
//
// Each case is played through once, and what is saved is noted in every frame. The game is then launched from each of the
// different states, which stands for a kill in any of the frames that have it.
#include "platform/base/random.h"
#include "platform/engine/action/scheduler.h"
#include "platform/engine/file/file_utils.h"
#include "platform/engine/file/memory_space.h"
#include "src/activity_lib/endless_energy/endless_energy_model.h"
#include "src/activity_lib/ruzi_fortune/ruzi_data.h"
#include "src/activity_lib/tile_pass/tile_pass_data.h"
#include "src/marbo_proj/activities/activity_manager.h"
#include "src/marbo_proj/features/shielded_chain.h"
#include "src/marbo_proj/purchase/purchase_tool.h"
#include "tests/marbo_proj/support/played_project.h"

#include <fstream>
#include <mutex>
#include <variant>

using namespace z5;

namespace {

// User defaults whose values can be copied and compared.
class CopiedSpace : public vestra::KeyValueSpace {
public:
    using Key = const std::string&;
    using Values = std::map<std::string, std::variant<bool, int32_t, int64_t, float, double, std::string>>;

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
    template <typename T> T get(Key key, T fallback, bool* found)
    {
        const std::lock_guard lock(mutex);
        const T* value = values.contains(key) ? std::get_if<T>(&values[key]) : nullptr;
        if (found)
            *found = value;
        return value ? *value : fallback;
    }

    template <typename T> bool set(Key key, T value)
    {
        const std::lock_guard lock(mutex);
        values[key] = value;
        return true;
    }

    std::mutex mutex;
    Values values;
};

struct CountingStore : Registered<IBillingService> {
    void purchase(const std::string&, std::function<void(bool)> done) override { payments++, done(true); }

    int payments = 0;
};

class KilledInEveryFrame : public PlayedProject {
protected:
    using Step = std::function<void()>;

    KilledInEveryFrame()
    {
        vestra::UserDefaults::setSpaceHook([space = space] { return space.get(); });
        setDay(6); // A Friday.
    }

    static void setDay(int dayOfMarch)
    {
        std::tm noon {};
        noon.tm_year = 126, noon.tm_mon = 2, noon.tm_mday = dayOfMarch, noon.tm_hour = 12;
        os::clock::freeze(static_cast<double>(os::clock::fromLocalTime(noon)));
    }

    // Only this activity has a place on the home page.
    void launchOnly(const std::string& activity, int level)
    {
        allowsOffers = true;
        std::string error;
        const auto sheets = json11::Json::parse(vestra::FileUtils::getInstance()->getStringFromFile("actConf.json"), error);
        replaceFile("actConf.json", json11::Json(json11::Json::object { { activity, sheets[activity] } }).dump());
        launch(level);
        store.enter();
        pass(1);
    }

    // After every kill the player does what is still to be done; `check` then sees the same end each time.
    void killThroughout(const Step& play, const Step& check)
    {
        feature<IGamePlayFeature>().saveNow();
        z5DataCenter::getInstance()->saveDataNoDelay();
        coinsAtFirst = z5DataCenter::getInstance()->getCoin();
        std::vector<Moment> moments { now() };
        const auto note = [&](float) {
            if (Moment moment = now(); moment != moments.back())
                moments.push_back(std::move(moment));
        };
        director->getScheduler()->schedule(note, this, 0, false, "note");
        play();
        director->getScheduler()->unschedule("note", this);
        ASSERT_GT(moments.size(), 1U);

        for (size_t i = 1; i < moments.size(); i++) {
            SCOPED_TRACE("state " + std::to_string(i) + " of " + std::to_string(moments.size() - 1));
            kill();
            space->restore(moments[i].values);
            std::ofstream(ladderPath()) << moments[i].ladderFile;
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

    void takeWhatWaits()
    {
        pass(3);
        if (pressIfThere({ "reward_take" }))
            pass(3);
    }

    void win(int levels, int stars)
    {
        for (int level = 0; level < levels; level++)
            ActivityManager::getInstance()->onLevelFinished({ .levelId = 30, .won = true, .stars = stars });
    }

    int gained() const { return z5DataCenter::getInstance()->getCoin() - coinsAtFirst; }

    CountingStore store;

private:
    struct Moment {
        CopiedSpace::Values values;
        std::string ladderFile;
        int payments = 0;

        bool operator==(const Moment&) const = default;
    };

    static std::string ladderPath()
    {
        return vestra::FileUtils::getInstance()->getWritablePath() + "endless_energy_userdata.dat";
    }

    Moment now() const
    {
        std::ifstream file(ladderPath());
        return { space->copy(), { std::istreambuf_iterator(file), {} }, store.payments };
    }

    const std::shared_ptr<CopiedSpace> space = std::make_shared<CopiedSpace>();
    int coinsAtFirst = 0;
};

// --- Claims -----------------------------------------------------------------------------------------------------------

TEST_F(KilledInEveryFrame, theDailyTasksAndTheirChest)
{
    joinGroup(67); // Its tasks are not drawn.
    launchOnly("DailyTaskNew", 12);
    for (const int id : { 4, 5, 12 })
        feature<IActvityFeature>().sendEventForDailyTask(z5GameTaskEventID { id }, 1000);
    pass(1.1F);
    const auto takeAll = [this] {
        if (!pressIfThere({ "unlocked" }))
            return;
        pass(0.6F);
        while (pressIfThere({ "btn_get_reward" }))
            pass(2.5F);
        press("btn_big_reward");
        takeWhatWaits();
    };
    std::optional<int> withoutKill;
    killThroughout([&] { takeAll(), withoutKill = gained(); },
        [&] {
            takeAll();
            EXPECT_EQ(gained(), withoutKill);
        });
    EXPECT_GT(withoutKill, 50);
}

TEST_F(KilledInEveryFrame, theStarChest)
{
    launchOnly("StarChest", 12);
    win(15, 8);
    const auto comeHome = [this] {
        settlementChain.run(ActivityManager::getInstance()->getGameOverTaskList({}), [] {});
        pass(2);
        takeWhatWaits();
    };
    killThroughout(comeHome, [this] {
        takeWhatWaits();
        EXPECT_EQ(gained(), 50);
        EXPECT_TRUE(shows("20/150"));
    });
}

TEST_F(KilledInEveryFrame, aSpinOfTheWheel)
{
    launchOnly("Roulette", 8);
    const auto spinsToday = [] { return stored().getIntegerForKey("RouletteLastOpenDayOpenTimes"); };
    const auto spin = [&] {
        pressAll({ "wheel_free_spin" });
        EXPECT_EQ(spinsToday(), 1) << "it counts while the wheel is still turning";
        pressAll({ "reward_take" });
    };
    killThroughout(spin, [&] { EXPECT_EQ(gained(), 150 * spinsToday()); });
}

TEST_F(KilledInEveryFrame, aSpinThatFillsAStepOfBones)
{
    actlib::RuziUserData saved("RuziFortune");
    saved.setIsNewUser(false);
    launchOnly("RuziFortune", 43);
    pressAll({ "点击start" });
    saved.setCurBoneCnt(14);
    os::seedRandom(3);
    const auto spin = [this] { pressAll({ "转动按钮" }), pass(3); };
    killThroughout(spin, [&] { EXPECT_EQ(gained(), saved.getCntResourcesGot() < 5 ? 20 : 0); });
    EXPECT_EQ(gained(), 20);
}

TEST_F(KilledInEveryFrame, theEndOfASeason)
{
    actlib::TPUserData("TilePass").setTutorialFinished();
    launchOnly("TilePass", 26);
    setDay(32);
    pass(1.5F);
    const auto settle = [this] {
        if (!pressIfThere({ "Finished" }))
            return;
        pass(1);
        pressAll({ "关闭按钮", "reward_take" });
    };
    killThroughout(settle, [&] {
        settle();
        EXPECT_EQ(gained(), 20);
    });
}

TEST_F(KilledInEveryFrame, aFreeStepOfTheLadder)
{
    launchOnly("EndlessEnergy", 28);
    killThroughout(
        [this] { pressAll({ "buyBtn" }); }, [this] { EXPECT_EQ(gained(), 20 * actlib::EndlessEnergyUserData().getUserLevel()); });
    EXPECT_EQ(gained(), 20);
}

// --- Purchases: the goods are there from the frame in which the store has taken the money -----------------------------------

TEST_F(KilledInEveryFrame, thePiggyBank)
{
    launchOnly("PiggyBank", 25);
    win(15, 0);
    killThroughout(
        [this] {
            pressAll({ "点击", "点击购买", "purchase_continue" });
        },
        [this] {
            EXPECT_EQ(gained(), 1500 * store.payments);
            EXPECT_EQ(stored().getIntegerForKey("piggyBank.coins"), 1500 - gained());
        });
    EXPECT_EQ(store.payments, 1);
}

TEST_F(KilledInEveryFrame, theGoldOffer)
{
    launchOnly("GoldPurchase", 22);
    killThroughout(
        [this] {
            pressAll({ "showBtn", "buyBtn", "purchase_continue" });
        },
        [this] { EXPECT_EQ(gained(), 6000 * store.payments); });
    EXPECT_EQ(store.payments, 1);
}

TEST_F(KilledInEveryFrame, theRemovalOfAds)
{
    launchOnly("SimpleNoAds", 20);
    killThroughout(
        [this] {
            pressAll({ "点击永久免广告购买", "点击继续按钮" });
        },
        [this] {
            EXPECT_EQ(gained(), 800 * store.payments);
            EXPECT_EQ(feature<IActvityFeature>().isNoADs(), store.payments == 1);
        });
    EXPECT_EQ(store.payments, 1);
}

TEST_F(KilledInEveryFrame, thePremiumPass)
{
    actlib::TPUserData("TilePass").setTutorialFinished();
    launchOnly("TilePass", 26);
    killThroughout(
        [this] {
            pressAll({ "点击", "点击激活", "点击购买", "purchase_continue" });
        },
        [this] { EXPECT_EQ(feature<IActvityFeature>().isTilePassActivated(), store.payments == 1); });
    EXPECT_EQ(store.payments, 1);
}

}
