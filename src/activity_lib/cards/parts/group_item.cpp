/*
 * Builds the small picture of a card group as a node around a scripted scene. create() fills in
 * the parts that stay the same and runs the first script, then refreshCardList() writes the parts
 * that depend on the player's progress. The latter can be called again whenever that progress
 * changes.
 */
#include "src/activity_lib/cards/parts/group_item.h"

#include "src/activity_lib/pages/effects.h"

#include <algorithm>

namespace actlib {

MergerCardListItem* MergerCardListItem::create(CardContext& cards, const MergeCardGroup& group, Done onTap)
{
    const auto item = vestra::makeRef<MergerCardListItem>(cards, group);
    // The local reference ends with this function and the caller gets a bare pointer, so the item
    // must be kept until it has a parent.
    vestra::keepForFrame(item.get());
    item->setCascadeOpacityEnabled(true);
    // Set before refreshCardList(), which reads it to decide on the tag.
    item->takesTaps = static_cast<bool>(onTap);
    ScriptScene& scene = item->scene;
    scene = ScriptScene::open(item, "mc_卡牌界面_卡组信息.quendo",
        item->progress.rows("绑定进度条", "绑定进度值") + ScriptTable { { "获取控制按钮", &item->button } });
    centreOn(scene.node(), {});
    scene.set("P-卡组名字", cards.nameOf(group));
    scene.set("P-卡组plist", group.sheet);
    scene.set("P-图片名", group.avatar);
    scene.set("P-卡组标题图片", group.nameFont);
    scene.set("P-卡组标题图片Plist", group.namePlateSheet);
    scene.set("P-卡组标题图片png", group.namePlate);
    scene.run("初始化");
    item->refreshCardList();
    if (item->button)
        item->button->setEnabled(item->takesTaps);
    if (onTap)
        onTapWithoutScrolling(item->button.get(), item, std::move(onTap));
    return item;
}

void MergerCardListItem::refreshCardList()
{
    const int unlocked = cards.model.getCardGroupUnlockedCounts(group.id);
    const auto isFresh = [this](const MergeCard& card) { return cards.model.isFresh(card); };
    scene.set("P-显示新标签", takesTaps && std::ranges::any_of(group.cards, isFresh));
    scene.set("P-卡组完成", unlocked == group.cardTotal);
    scene.run("刷新卡组状态");
    scene.run("刷新标签");
    progress.show(unlocked, group.cardTotal);
}

}
