/*
 * Gives the player a test group at the first start, keeps it in the user defaults and hands its
 * settings to the sound and the game config loader. The first getInstance call runs
 * initializeUserGroup, so VersionConfig::current() must be changed before it. Later starts read
 * the stored group, which checkAndUpdateGroupId may then move. A move out of a retired group
 * leaves a number in pendingCustomInt13 for sendCustomInt13 to pass on.
 */
#include "src/marbo_game/ab_test/kiv_ab_test.h"

#include "platform/base/random.h"
#include "platform/base/singleton.h"
#include "platform/engine/file/user_defaults.h"
#include "src/audio/kiv_wise.h"
#include "src/kiv_core/log.h"
#include "src/tullo/config/game_config_loader.h"

#include <utility>

namespace z5 {

namespace {

constexpr const char* currentGroupKey = "abtest_now_group_id";
constexpr const char* firstGroupKey = "abtest_first_group_id";

constexpr std::pair<int, int> remappedGroups[] { { 1, 11 } };

// Whoever began in one of these groups goes on in the main group.
constexpr int mainGroup = 90;
constexpr struct {
    int firstGroup, report;
} retiredGroups[] { { 38, 2 }, { 11, 4 } };

int drawGroup(const std::map<int, double>& weights)
{
    // The factor is 2 to the power of -32, which brings a 32-bit number into the range from 0 to
    // 1.
    const float draw = static_cast<float>(os::randomEngine()()) * 0x1p-32F;
    double sum = 0;
    for (const auto& [group, weight] : weights) {
        sum += weight;
        // With weights of 0.25 for group 1 and 0.75 for group 2, a draw of 0.6 is above the first
        // sum, 0.25, but not above the second, 1.0, so group 2 is given.
        if (sum >= draw)
            return group;
    }
    // Reached when the weights add up to less than the draw, so the first group also takes what is
    // missing. The map must not be empty, which the caller has checked.
    return weights.begin()->first;
}

}

VersionConfig& VersionConfig::current()
{
    static VersionConfig config;
    return config;
}

VersionConfig VersionConfig::only(int group) { return { { { group, 1.0 } }, { "用户分组" + std::to_string(group) } }; }

KivABTest* KivABTest::getInstance()
{
    // The constructor does the start-up work, so the shared object has its group as soon as it
    // exists. A KivABTest built directly leaves the user defaults alone.
    struct Initialized : KivABTest {
        Initialized() { initializeUserGroup(); }
    };
    return os::singleton<Initialized>();
}

bool KivABTest::initializeUserGroup()
{
    vestra::UserDefaults* defaults = vestra::UserDefaults::getInstance();
    group = defaults->getIntegerForKey(currentGroupKey, noGroup);
    const bool isFirstStart = group == noGroup;
    if (isFirstStart) {
        const auto& weights = VersionConfig::current().groupWeights;
        // Nothing has been stored at this point, so a later call can still draw.
        if (weights.empty())
            return false;
        // The current group is stored last, since it is what marks the first start as done.
        const int drawn = drawGroup(weights);
        defaults->setIntegerForKey(firstGroupKey, drawn);
        moveTo(drawn);
    }

    KivWise* sound = KivWise::getInstance();
    // A group that was just drawn is not checked for a move until the next start. Only a new group
    // sets both sound switches; otherwise the player's own choice stays, except that vibration is
    // turned off where the group has none.
    if (isFirstStart || checkAndUpdateGroupId()) {
        sound->setBGMEnable(isMusicEnabled());
        sound->setVibrateEnable(isClickVibration());
    } else if (!isClickVibration()) {
        sound->setVibrateEnable(false);
    }
    updateCoreGameConfigWhenGroupChanged();
    return true;
}

bool KivABTest::checkAndUpdateGroupId()
{
    const int before = group;
    for (const auto& [from, to] : remappedGroups) {
        // Comparing with the group at entry keeps one move from leading into another within this
        // table.
        if (before == from)
            moveTo(to);
    }
    for (const auto& [firstGroup, report] : retiredGroups) {
        // The first group decides here, not the current one. A player who began in 38 moves to 90
        // with report 2, and is passed over at the next start because the group is 90 by then.
        if (getInitialGroup() != firstGroup || group == mainGroup)
            continue;
        pendingCustomInt13 = report;
        kivcore::log(kivcore::LogLevel::Info, "KivABTest", "[{}] 分组{}老用户重新分配到分组90", firstGroup);
        moveTo(mainGroup);
    }
    return group != before;
}

void KivABTest::moveTo(int newGroup)
{
    group = newGroup;
    vestra::UserDefaults::getInstance()->setIntegerForKey(currentGroupKey, group);
    vestra::UserDefaults::getInstance()->flush();
}

void KivABTest::updateCoreGameConfigWhenGroupChanged() const
{
    // Designated initializers must follow the order in which the receiving struct declares its
    // fields, so a new setting has to go in at the matching place.
    tullo::GameConfigLoader::getInstance().onChangePlayMode({
        .playMode = static_cast<tullo::GameConfigLoader::PlayMode>(getPlayMode()),
        .bannerADEnabled = isBannerADEnabled(),
        .uiVersion = getUIVersion(),
        .levelConfigDirectory = getLevelConfigDirectory(),
        .colorConfigFileName = getColorConfigFileName(),
        .waterConfigFileName = getWaterConfigFileName(),
        .tutorialConfigFileName = getTutorialConfigFileName(),
        .useReliveBoard = isUseReliveBoard(),
        .enterAnimationVersion = enterAnimationVersion(),
        .notMatchUp = isNotMatchUp(),
        .sevenByFourAddStrategy = isSevenByFourAddStrategy(),
        .pourOptimize = isPourOptimize(),
        .howToEnterNextLevel = getHowToEnterNextLevel(),
        .templateType = getTemplateType(),
        .succeedPageADEnable = isSucceedPageADEnable(),
        .newADBottleClickArea = isNewADBottleClickArea(),
        .packageBagConfigFileName = getPackageBagConfigFileName(),
        .coinBottleEnabled = isCoinBottleEnabled(),
    });
}

void KivABTest::sendCustomInt13(const std::function<void(int index, int value)>& setCustomInt)
{
    if (pendingCustomInt13 == 0)
        return;
    kivcore::log(kivcore::LogLevel::Info, "KivABTest", "[{}] 发送CustomInt13: {}", pendingCustomInt13);
    // The number is set back to 0 before the callback runs, so a further call sends nothing.
    setCustomInt(13, std::exchange(pendingCustomInt13, 0));
}

int KivABTest::getInitialGroup() const { return vestra::UserDefaults::getInstance()->getIntegerForKey(firstGroupKey, noGroup); }

std::string KivABTest::getGroupName(int groupId) const
{
    const VersionConfig& config = VersionConfig::current();
    const auto found = config.groupWeights.find(groupId);
    const size_t position = std::distance(config.groupWeights.begin(), found);
    // Names belong to the weights by position. With weights for 3, 7 and 90 but only two names, 7
    // gets the second name and 90 gets the fallback.
    const bool isNamed = found != config.groupWeights.end() && position < config.groupNames.size();
    return isNamed ? config.groupNames[position] : "Unknown Group";
}

std::vector<int> KivABTest::getAllGroupIds() const
{
    std::vector<int> groups;
    for (const auto& [id, weight] : VersionConfig::current().groupWeights)
        groups.push_back(id);
    return groups;
}

}
