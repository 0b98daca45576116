// Vivo Dozudovo, the lava race. Each won level is a jump to the next pillar, and a lost one is a fall. The crowd of bots thins
// out on the way, and those who reach the last pillar share the prize.
#pragma once

#include "src/activity_lib/framework/base_system.h"

#include <span>

namespace actlib {

inline constexpr int mostLavaPillars = 7;

class LavaDelegate : public virtual ALBaseDelegate { };

class LavaUserData : public ALBaseUserData {
public:
    using ALBaseUserData::ALBaseUserData;

    int getCurrentStage() const { return currentStage; } // The levels finished in this round.
    void setCurrentStage(int stage) { currentStage.set(stage); }
    int getTS4LastProgress() const { return lastProgress; }
    void setTS4LastProgress(int stamp) { lastProgress.set(stamp); }

    // --- What the pages have shown ------------------------------------------------------------------------------------
    bool isFindingPageShowed() const { return findingPageShown; }
    void setFindingPageShowed() { findingPageShown.set(true); }
    int getProgressUpdated() const { return shownStage; }
    void setProgressUpdated(int stage) { shownStage.set(stage); }
    int getBotsShowedLastTime() const { return shownFigures > 0 ? shownFigures.get() : 15; }
    void setBotsShowedLastTime(int count) { shownFigures.set(count); }
    bool alreadyAppeared() const { return appeared; }
    void setAlreayAppeared() { appeared.set(true); }

private:
    Stored<int> currentStage = roundField(".currentStage", 0).within(0, mostLavaPillars);
    Stored<int> lastProgress = roundField(".ts4LastProgress", 0);
    Stored<bool> findingPageShown = roundField(".findingPageShowed", false);
    Stored<int> shownStage = roundField(".progressUpdated", 0).within(0, mostLavaPillars);
    Stored<int> shownFigures = roundField(".cntBotsShowed", 0);
    Stored<bool> appeared = roundField(".appeared", false);
};

class LavaCtlRuntime : public ALBaseRuntime {
public:
    bool isDecided() const { return userData->isWon() || userData->isFailed(); }
    void updateBots2NextStage();
    std::span<ALBotData> racers() const; // A bot's score is its stage. Those still in the race come first.
    int botsThatReached(int stage) const;
    void endRound(Stamp stamp) override; // Both also remove the entry.
    void endCycle(Stamp stamp) override;

    void showStartupPage(Outcome done) override;
    void showCooldown4Failure(Done done);
    void showDetailPage(Done closed) override; // The first time in a round, the search for opponents comes first.

    LavaUserData& saved() const { return static_cast<LavaUserData&>(*userData); }

private:
    void showUserFindingPage(Done done);
};

class LavaSystem : public ALBaseSystem {
public:
    static LavaSystem* create(const char* path); // Null, with a line in the log, when the file is of no use.

    void init(bool entryOnLeft) override;
    void levelFinished(int levelId, bool won, bool doubled, const Collected& collected) override;
    bool hasRewardUnlock(int levelId); // Whether the next win ends the race.

    LavaCtlRuntime& lava() const { return static_cast<LavaCtlRuntime&>(*runtime); }

private:
    void wantDetailPage();
};

}
