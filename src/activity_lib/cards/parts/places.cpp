/*
 * Helpers that fill the places a card scene has reported: reward icons, the progress bar and
 * fraction texts. The places are weak pointers that the scene sets through the rows given to it,
 * so the code allows for a place or a bar that was not reported.
 */
#include "src/activity_lib/cards/parts/places.h"

#include "src/activity_lib/pages/effects.h"
#include "src/kivutils/node_helpers.h"

#include <sstream>

namespace actlib {

void MergeCardRewardIcon::show(vestra::Node* place, MergeCardDelegate& delegate, const MergeCardReward& reward)
{
    // The reward is copied into the handler, because a tap comes long after this call has
    // returned.
    const auto explain = [&delegate, reward] {
        if (reward.showsTips)
            delegate.showRewardInfo(reward.name);
    };
    ScriptScene icon = ScriptScene::open(place, "mc_通用_奖励图标.quendo", { { "点击", explain } });
    const auto [sheet, picture] = delegate.getPropPlistAndPic(reward.name);
    icon.set("P-plist", sheet);
    icon.set("P-png", picture);
    icon.set("P-数量", reward.count);
    icon.set("P-显示数字", reward.showsNumber);
    icon.run("初始化");
    centreOn(icon.node(), {});
    icon.detach();
}

void RewardPlaces::show(MergeCardDelegate& delegate, const MergeCardRewards& rewards) const
{
    // Goes through the places, not the rewards, so that places left over are emptied: with two
    // rewards, the third and fourth show nothing.
    for (size_t i = 0; i < size(); ++i) {
        vestra::Node* place = at(i).get();
        if (place)
            place->removeAllChildren();
        if (place && i < rewards.size())
            MergeCardRewardIcon::show(place, delegate, rewards[i]);
    }
}

ScriptTable GroupProgress::rows(const std::string& barName, const std::string& labelName)
{
    return labels.toldAs(labelName) + ScriptTable { { barName, &bar } };
}

void GroupProgress::show(int unlocked, int total) const
{
    writeFraction(labels, unlocked, total);
    // Integer division gives whole percents: 4 of 9 is 44. An empty group shows 0 instead of
    // dividing by zero.
    if (bar)
        bar->setPercentage(total > 0 ? static_cast<float>(unlocked * 100 / total) : 0);
}

void writeFraction(const Places<2>& labels, int part, int whole)
{
    for (const auto& label : labels)
        kivutils::setKivLabelOrLabelString(label.get(), std::to_string(part) + '/' + std::to_string(whole));
}

vestra::Size sizeInText(const std::string& text)
{
    vestra::Size size;
    char bar = 0;
    // "720|312.5" gives 720 by 312.5, while "720x312" fails on the separator and gives a zero
    // size.
    return std::istringstream(text) >> size.width >> bar >> size.height && bar == '|' ? size : vestra::Size();
}

}
