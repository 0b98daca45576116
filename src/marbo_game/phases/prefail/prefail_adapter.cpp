/*
 * Translates the way a level ended into the offer that the revive windows show, and carries out
 * the system's requests for videos. setPrefailParams has to run before the tasks, since it fills
 * the offer and the overType by which placement labels coins and videos.
 */
#include "src/marbo_game/phases/prefail/prefail_adapter.h"

#include "platform/base/random.h"
#include "src/tullo/config/game_config_loader.h"

namespace z5 {

void z5GamePrefailAdapter::setPrefailParams(z5GameOverType type, int reviveOptions)
{
    overType = type;
    system.offer.reviveMask = reviveOptions;
    if (type == z5GameOverType::outOfTime)
        system.offer.failReason = FailReason::noTime;
    else if (type == z5GameOverType::noMove)
        system.offer.failReason = protocol().isMarBoDropMode() ? FailReason::noSpaceInDropMode : FailReason::noSpace;
}

void z5GamePrefailAdapter::onANAEventPush(int byType, int reliveType)
{
    host().onANAEventPush(
        z5GameGAGameType::relive, { { "level_id", getLevelID() }, { "by_type", byType }, { "relive_type", reliveType } });
}

bool z5GamePrefailAdapter::getRandomBool(float probability)
{
    constexpr int steps = 10'000;
    // A probability of 0.25 is true for draws below 2500. The test is strict, so 0 stays false
    // even for a draw of 0.
    return probability * steps > static_cast<float>(os::randomInt(0, steps));
}

bool z5GamePrefailAdapter::isPlainMode()
{
    return tullo::GameConfigLoader::getInstance().getPlayMode() == tullo::GameConfigLoader::PlayMode::PLAIN;
}

void z5GamePrefailAdapter::tryShowVideoAD(ReliveVideo kind, Done onReward)
{
    // The placement and the level are fixed when the video is requested, so a late reward is still
    // reported under them.
    auto reward = [this, where = placement(getFailCounts()), level = getLevelID(), onReward = std::move(onReward)] {
        host().sendPropItemInfo(where, z5GameEventItem::video, -1, level, {});
        onReward();
    };
    const z5GameADType type = kind == ReliveVideo::noTime ? z5GameADType::reliveTime : z5GameADType::reliveRefresh;
    protocol().tryShowVideoAD(popupLayer(), type, lifetime.guard(reward), {}, {});
}

z5GameEventPlacement z5GamePrefailAdapter::placement(int earlierTimes) const
{
    using enum z5GameEventPlacement;
    // Coins pass the earlier revives here, videos the fails. With 0 the label is that of a first
    // time. An end other than outOfTime or noMove gets spaceRevive whatever the count.
    if (overType == z5GameOverType::outOfTime)
        return earlierTimes > 0 ? timeReviveAgain : timeRevive;
    return overType == z5GameOverType::noMove && earlierTimes > 0 ? spaceReviveAgain : spaceRevive;
}

}
