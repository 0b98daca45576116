/*
 * Holds the parts of the saved state that take more than one plain store: starting cycles and
 * rounds, shifting stamps, and packing the bots into one text and back. Values are written through
 * the Stored members, so they are meant to outlive the process.
 */
#include "src/activity_lib/framework/base_user_data.h"

#include "platform/store/batch.h"
#include "src/activity_lib/bots/bots.h"
#include "src/kiv_core/log.h"
#include "src/kiv_core/text.h"
#include "src/kiv_core/value_lists.h"

#include <fmt/core.h>

namespace actlib {

void ALBaseUserData::reset()
{
    for (const Done& resetField : roundResets)
        resetField();
}

void ALBaseUserData::cycleStarted(Stamp stamp)
{
    cycleStart.set(static_cast<int>(stamp));
    roundsInCycle.reset();
}

// This does not clear the values of the last round; that is the work of reset().
void ALBaseUserData::activate(Stamp stamp)
{
    roundStart.set(static_cast<int>(stamp));
    roundsInCycle.add(1);
}

// A stamp that the network's clock has given to the bots was right all the time.
void ALBaseUserData::moveStampsBack(Stamp seconds)
{
    const kv::Batch together;
    for (const Stored<int>* stamp : { &cycleStart, &cycleEnd, &roundStart, &roundEnd, &botsStamp }) {
        const bool isRight = stamp == &botsStamp && botsStampFromNetwork;
        // Moving back by 100 turns 1000 into 900. A stamp of 80 stays as it is, since it would
        // fall below 0.
        if (*stamp > seconds && !isRight) // 0 stands for never.
            stamp->set(static_cast<int>(*stamp - seconds));
    }
}

// A bot is written as "name:picture:score:time:value:time:value:,".
void ALBaseUserData::saveBotsData(const std::vector<ALBotData>& list)
{
    std::string text;
    for (const ALBotData& bot : list) {
        // A bot "Ann" with picture 3, score 5 and one step of 2 at time 10 becomes
        // "Ann:3:5:10:2:,". The name must contain neither separator.
        text += fmt::format("{}:{}:{}:", bot.name, bot.pictureId, bot.score);
        for (const auto& [time, value] : bot.track)
            text += fmt::format("{}:{}:", time, value);
        text += ',';
    }
    bots.set(text);
}

void ALBaseUserData::getBotsData(std::vector<ALBotData>& list) const
{
    using kivcore::leadingInt;
    list.clear();
    bool isDamaged = false;
    for (const std::string& piece : kivcore::split(bots.get(), ",")) {
        const std::vector<std::string> parts = kivcore::split(piece, ":");
        if (parts.size() < 3) {
            // The closing comma may leave an empty piece behind, which is no damage.
            isDamaged |= !piece.empty();
            continue;
        }
        ALBotData& bot = list.emplace_back(ALBotData { parts[0], leadingInt(parts[1]), leadingInt(parts[2]) });
        // Times and values are read in pairs, so a lone part at the end, such as the one after the
        // last colon, is passed over.
        for (size_t i = 3; i + 1 < parts.size(); i += 2) {
            if (!parts[i].empty())
                bot.track.emplace_back(leadingInt(parts[i]), leadingInt(parts[i + 1]));
        }
    }
    if (isDamaged)
        kivcore::log(kivcore::LogLevel::Warn, "Activity", "[{}] The saved bots are damaged: {} are left", prefix, list.size());
}

void ALBaseUserData::setTSBotsCreated(Stamp stamp, bool fromNetwork)
{
    botsStamp.set(static_cast<int>(stamp));
    botsStampFromNetwork.set(fromNetwork);
}

ALRewardItem ALBaseUserData::getRewardData() const
{
    const std::string pairs = waitingRewards;
    return { "box", "box", "1", pairs.empty() ? RewardPairs() : kivutils::parseAsPairStringList(pairs) };
}

}
