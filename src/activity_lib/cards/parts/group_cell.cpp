/*
 * Builds a cell for one card group from a scene file chosen by its number of lines, then fills in
 * the group's title, picture and rewards.
 */
#include "src/activity_lib/cards/parts/group_cell.h"

#include "src/activity_lib/pages/effects.h"

namespace actlib {

GroupCell* GroupCell::create(size_t lines)
{
    GroupCell* cell = vestra::createWith<GroupCell>(&GroupCell::init);
    cell->lines = lines;
    cell->setCascadeOpacityEnabled(true);
    cell->scene = ScriptScene::open(cell, "mc_万能卡_选择界面_单组合集" + std::to_string(lines) + ".quendo",
        cell->rewardPlaces.rows() + cell->cardPlaces.toldAs("获取卡牌位置"));
    centreOn(cell->scene.node(), {});
    return cell;
}

void GroupCell::show(CardContext& cards, const MergeCardGroup& group)
{
    // The values are set before "初始化" runs, so the script finds them in place.
    scene.set("P-卡组标题", cards.nameOf(group));
    scene.set("P-卡组头像plist", group.exchangeSheet);
    scene.set("P-卡组头像", group.exchangeAvatar);
    scene.set("P-奖励数量", group.rewards.size());
    scene.run("初始化");
    rewardPlaces.show(cards.delegate, group.rewards);
}

}
