// The rules of the lucky wheel: its eight slots, two spins a day, and where a spin lands.
#pragma once

#include "src/activity_lib/framework/saving/stored.h"

#include <array>
#include <optional>

// An activity whose coins the slots also give while the player takes part in it.
enum class RouletteCollectionActType { ruziFortune = 1, magicCauldron, hiddenTemple };

struct RouletteConf {
    static constexpr int slotCount = 8;

    struct Slot {
        int probability = 0;
        std::string prop; // The name under which the game pays it: "coin" or a booster.
        int count = 0;
        std::string timeline; // Shows its picture.
        bool isJackPot = false;
        std::array<int, 3> partnerCounts {};

        int getActCollectCount(RouletteCollectionActType kind) const { return partnerCounts[static_cast<size_t>(kind) - 1]; }
    };

    static std::optional<RouletteConf> load(const std::string& path); // Nothing, with a line in the log, for a bad file.

    int maxTimesToJackPot = 0; // Every so many spins have a jackpot for certain.
    std::array<Slot, slotCount> slots;
};

class RouletteModule {
public:
    static constexpr int spinsPerDay = 2;

    explicit RouletteModule(RouletteConf conf) : conf(std::move(conf)) { }

    bool isReady(); // Whether a spin is left. It also begins a new day.
    int getTodayOpenTimes() const { return spinsToday; }

    int getReward(); // Draws the slot of the next spin.
    const RouletteConf::Slot& result() const { return conf.slots[getResultRewardIndex()]; }
    void playOnceRoulette(); // Counts the spin that was drawn last.

    const RouletteConf conf;

private:
    int getResultRewardIndex() const { return resultSlot; }

    actlib::Stored<bool> isFirstTime { "RouletteFirstTime", true };
    actlib::Stored<int> spinsSinceJackPot = actlib::Stored<int>("RouletteRotateTimesToJackPot").within(0);
    actlib::Stored<int> resultSlot = actlib::Stored<int>("RouletteGetIndex").within(0, RouletteConf::slotCount - 1);
    actlib::Stored<int> lastDayOfYear { "RouletteLastOpenYearDay" };
    actlib::Stored<int> spinsToday = actlib::Stored<int>("RouletteLastOpenDayOpenTimes").within(0);
};
