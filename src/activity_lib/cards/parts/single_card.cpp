/*
 * Draws single cards and recycles their nodes. CardAlbumLoader writes the player's state of a card
 * into a scene and plays its timelines; MergeSingleCard is a node that owns such a scene and adds
 * tapping and selection. MergeCardCache lends these nodes out, and takes them back through
 * releaseAllBelow(), which walks a whole tree. A lent node still has the state of its last use, so
 * showCard() resets it before handing it over.
 */
#include "src/activity_lib/cards/parts/single_card.h"

#include "src/activity_lib/cards/parts/group_cell.h"
#include "src/activity_lib/pages/effects.h"
#include "src/quendo/script/zappet_kiv_manager.h"
#include "src/quendo/timeline/animation_manager.h"

using vestra::Control;
using vestra::Node;

namespace actlib {

// --- The face ---------------------------------------------------------------------------------------------------------

CardAlbumLoader::CardAlbumLoader(
    const ScriptScene& slot, const MergeCard& card, const MergeCardUserData& userData, const CardLook& look)
    : scene(slot)
{
    const bool isOwned = userData.getCardIsUnlocked(card.groupId, card.id);
    const int copies = userData.getCardCount(card.groupId, card.id);
    scene.set("P-卡牌名字", card.name);
    scene.set("P-是否解锁", look.unlocked || isOwned);
    // A given count is shown even if it is 0 or 1; without one, the number appears from the second
    // copy on.
    scene.set("P-显示数字", !look.hidesCount && (look.givenCount || copies > 1));
    // Counts the duplicates, not the copies: three copies show 2. With no copies this gives -1,
    // but the line above then keeps the number hidden.
    scene.set("P-卡牌数量", look.givenCount.value_or(std::max(copies, 0) - 1));
    scene.set("P-星星数量", card.stars);
    scene.set("P-显示新标签", look.newTag.value_or(isOwned && userData.getIsCardNew(card.groupId, card.id)));
    scene.set("P-数量底色Plist", card.countSheet);
    scene.set("P-卡牌图片", card.picture);
    scene.set("P-数量底色png", card.countBackground);
    scene.set("P-底色", card.background);
    scene.set("P-完成卡组", look.completedTag);
    scene.run("刷新卡牌");
}

void CardAlbumLoader::refreshNewTag(bool show) const
{
    scene.set("P-显示新标签", show);
    scene.run("刷新标签");
}

void CardAlbumLoader::obtainPremiunmCard(Done afterwards) const
{
    constexpr float pause = 0.1F;
    // The length of the timeline sets the delay, so `afterwards` runs a moment after the card has
    // arrived.
    runAfter(scene.node(), play("接收") + pause, std::move(afterwards));
}

float CardAlbumLoader::play(const std::string& timeline) const
{
    // A loader made by default has no scene; it plays nothing and reports a length of 0.
    if (!scene)
        return 0;
    quendo::KIVAnimationManager* timelines = scene.scripts()->getKIVAnimationManager();
    timelines->runAnimationsForSequenceNamed(timeline);
    return timelines->getSequenceDuration(timeline);
}

// --- A card by itself -------------------------------------------------------------------------------------------------

MergeSingleCard* MergeSingleCard::create()
{
    MergeSingleCard* view = vestra::createWith<MergeSingleCard>(&MergeSingleCard::init);
    view->setCascadeOpacityEnabled(true);
    view->scene = ScriptScene::open(view, "mc_卡牌状态.quendo", { { "获取查看卡牌控制按钮", &view->button } });
    centreOn(view->scene.node(), {});
    view->scene.run("初始化");
    onTapWithoutScrolling(view->button.get(), view, [view] { view->onTap(); });
    return view;
}

void MergeSingleCard::resetCard(const MergeCard& shown, const MergeCardUserData& userData, const CardLook& look)
{
    // The card is stored by value, so getCard() and the click callback do not depend on the list
    // that supplied it.
    card = shown;
    face = { scene, card, userData, look };
}

void MergeSingleCard::setCardChooseDisable(bool enabled)
{
    if (button)
        button->setEnabled(enabled);
}

void MergeSingleCard::select()
{
    selected = true;
    face.play("选中");
}

void MergeSingleCard::ResumeCardsState(bool isSelected)
{
    selected = isSelected;
    face.play("已解锁");
}

void MergeSingleCard::onTap()
{
    // The first tap finds the flag false and selects. The next one clears the flag but plays
    // nothing, so the callback has to bring back the unselected look, as CardChoice::choose() does
    // with ResumeCardsState().
    if (!std::exchange(selected, false))
        select();
    // Calls a copy, since the callback may clear or replace the member while it is still running.
    if (const auto callback = cardClickCallback)
        callback(this, card);
}

// --- The pool ---------------------------------------------------------------------------------------------------------

MergeSingleCard* MergeCardCache::showCard(Node* place, const MergeCard& card, const CardLook& look)
{
    if (!place)
        return nullptr;
    // This reference keeps the view alive between leaving the pool and getting its new parent. A
    // view just created is not in the pool, so the erase below does nothing for it.
    const vestra::RefPtr<MergeSingleCard> view = spare.empty() ? MergeSingleCard::create() : spare.back().get();
    std::erase(spare, view);
    place->addChild(view);
    view->setPosition({});
    view->resetCard(card, userData, look);
    view->setCardChooseDisable(false);
    view->ResumeCardsState(false);
    return view;
}

GroupCell* MergeCardCache::showGroupCell(Node* place, size_t lines)
{
    // The extracted entry holds the cell until the function ends, by which time the place has it
    // as a child.
    const auto kept = groupCellCachePool.extract(lines);
    GroupCell* cell = kept ? static_cast<GroupCell*>(kept.mapped().get()) : GroupCell::create(lines);
    place->addChild(cell);
    return cell;
}

void MergeCardCache::releaseAllBelow(Node* node)
{
    if (auto* view = dynamic_cast<MergeSingleCard*>(node)) {
        view->cardClickCallback = nullptr;
        view->setScale(1);
        // The pool takes its reference first; removing the view from its parent could otherwise
        // destroy it.
        spare.push_back(view);
        view->removeFromParentAndCleanup(false); // Its scene goes on following its variables.
    } else if (node) {
        // Walks a copy of the children, because releasing a child takes it out of the original
        // list. Children go before their parent, so a group cell has given up its cards by the
        // time it is pooled.
        for (const auto& child : vestra::RefVector<Node>(node->getChildren()))
            releaseAllBelow(child);
        // If a cell with this number of lines is already waiting, emplace() fails and this one
        // stays with its parent.
        if (auto* cell = dynamic_cast<GroupCell*>(node); cell && groupCellCachePool.emplace(cell->getLines(), cell).second)
            cell->removeFromParentAndCleanup(false);
    }
}

void MergeCardCache::clear()
{
    spare.clear();
    groupCellCachePool.clear();
}

void onTapWithoutScrolling(Node* button, vestra::Ref* owner, Done tap)
{
    constexpr float leastScroll = 10;
    auto* control = dynamic_cast<Control*>(button);
    if (!control)
        return;
    // What is compared is the button's own place on the screen, not the finger's: a button moved
    // by 9 units still counts as tapped, one moved by 10 does not. The starting place is shared,
    // so that the touch and the release see the same value even if the handler is copied.
    const auto handle = [control, tap = std::move(tap), atTouch = std::make_shared<vestra::Vec2>()](vestra::Ref*, int event) {
        const vestra::Vec2 place = worldPlaceOf(control);
        if (event == Control::TouchDown)
            *atTouch = place;
        else if (place.distance(*atTouch) < leastScroll)
            tap();
    };
    control->setControlSwallowTouches(false);
    control->addTarget(owner, handle, Control::TouchDown | Control::TouchUpInside | Control::TouchUpOutside);
}

}
