// The simulated competitors of a race. Each gets its whole future when it is made, so a restart changes nothing.
#pragma once

#include "platform/engine/object/ref.h"

#include <string>
#include <utility>
#include <vector>

namespace actlib {

class ALBaseRuntime;

struct ALBotData {
    using Track = std::vector<std::pair<int, int>>; // Seconds since the bots were made, and the score from then on.

    std::string name;
    int pictureId = 0;
    int score = 0;
    Track track {};
    bool flag = false; // For the activity's own use. Neither flag is saved.
    bool reached = false; // Its track arrives at the target of initBots4SpaceLike().

    bool operator==(const ALBotData&) const = default;
};

class ALCtlBots : public vestra::Ref {
public:
    static ALCtlBots* create(ALBaseRuntime* runtime, int count);
    void init(ALBaseRuntime* owner, int count); // Takes the saved bots, or makes and saves new ones.

    void createBots(int count); // With tracks when the configuration has a "resStrategy".
    void initBots4SpaceLike(int playersCount, int target, int stage); // Adds single steps until three bots have arrived.
    void setBotsStrategy(int) { }

    void updateBotsData(int elapsedSeconds); // Reads the scores off the tracks.
    void saveBots();
    std::vector<ALBotData>& getBotsData() { return bots; }

private:
    void makeTracks();
    ALBotData::Track makeTrack(const std::vector<int>& pauseChances, int secondsPerChance) const;

    std::vector<ALBotData> bots;
    ALBaseRuntime* runtime = nullptr; // The owner.
};

class BotNamePool {
public:
    static BotNamePool* getInstance();
    BotNamePool();

    int size() const { return static_cast<int>(names.size()); }
    void getBotName(int count, std::vector<std::string>& out); // Each from another entry; none when there are too few.

private:
    std::vector<std::string> names;
};

}
