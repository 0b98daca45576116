/*
 * Translates reward kinds into the words the prize scenes understand, and keeps rewards that are
 * taken but not yet paid out. fill() opens a scene, lets describe() set its variables and only
 * then runs its label. HeldRewards keeps its list in step with the owed notes: add() writes them
 * and take() removes them.
 */
#include "src/activity_lib/race/race_prizes.h"

#include "src/activity_lib/pages/effects.h"

#include <algorithm>
#include <map>

namespace actlib {

namespace {

const std::map<std::string, std::string> packGrades { { "1星卡包", "低级" }, { "2星卡包", "中级" }, { "3星卡包", "高级" },
    { "4星卡包", "超级" } };
constexpr std::string_view wildCard = "万能卡";
constexpr std::string_view propKinds[] { "时间增加", "星星翻倍", "锤子", "锤子4消", "奖励翻倍", "魔棒", "时间冻结", "刷新" };

}

std::string PrizeWords::typeOf(const std::string& kind) const
{
    if (isCoins(kind) || kind == "Coin")
        return "金币";
    if (packGrades.contains(kind) || kind == wildCard)
        return "卡包";
    if (kind == "life" || kind == "生命")
        return typeOfLives;
    return std::ranges::count(propKinds, kind) > 0 ? "道具" : typeOfUnknown;
}

std::string PrizeWords::gradeOf(const std::string& kind) const
{
    const auto pack = packGrades.find(kind);
    // "2星卡包" gives "中级". The wild card counts as a card pack in typeOf() but has no row in the
    // table, so its grade comes from the race's own words.
    return pack != packGrades.end() ? pack->second : kind == wildCard ? gradeOfWildCard : gradeOfOthers;
}

void PrizeWords::describe(
    const ScriptScene& scene, const ALBaseConf& conf, const std::string& kind, const std::string& count) const
{
    scene.set("P-奖励物类型", typeOf(kind));
    scene.set("P-卡包等级", gradeOf(kind));
    // A kind without a picture leaves both picture variables as they were.
    if (const std::string& picture = conf.getRewardResPng(kind); !picture.empty()) {
        scene.set("P-道具图Plist名", conf.getRewardResPlist(kind));
        scene.set("P-道具图名", picture);
    }
    // The count goes into all four variables, so that no choice by type is needed here.
    for (const char* variable : { "P-金币数", "P-卡牌数", "P-道具数", "P-生命时间" })
        scene.set(variable, count);
}

ScriptScene PrizeWords::fill(
    vestra::Node* slot, const std::string& file, const ALBaseConf& conf, const RewardPairs::value_type& prize) const
{
    if (slot)
        slot->removeAllChildren();
    const ScriptScene scene = ScriptScene::open(slot, file);
    centreInParent(scene.node());
    describe(scene, conf, prize.first, prize.second);
    scene.run("初始化奖励物");
    return scene;
}

void HeldRewards::add(const RewardPairs& more)
{
    PicturedRewards items;
    // The two picture fields stay empty, since take() gives back only the kind and the count.
    // Equal kinds are not merged.
    for (const auto& [kind, count] : more)
        items.push_back({ kind, "", "", count });
    owed::add(items);
    rewards.insert(rewards.end(), items.begin(), items.end());
}

RewardPairs HeldRewards::take()
{
    RewardPairs pairs;
    // From here on nothing but the caller's batch protects these rewards from a kill. The list is
    // emptied below, so a second call gives nothing.
    owed::remove(rewards);
    for (const PicturedReward& item : std::exchange(rewards, {}))
        pairs.emplace_back(item.reward, item.cnt);
    return pairs;
}

}
