// One card on the screen: as a slot of another scene, or as a node of its own, which lists take from a pool.
#pragma once

#include "platform/engine/widget/control.h"
#include "src/activity_lib/cards/model/merge_card_data_model.h"
#include "src/activity_lib/pages/activity_page.h"

#include <optional>

namespace actlib {

class GroupCell;

struct CardLook {
    bool unlocked = false; // Also when the player lacks the card.
    std::optional<int> givenCount; // Otherwise the number of duplicates, if there are any.
    bool hidesCount = false;
    std::optional<bool> newTag; // Otherwise whether the player has not yet looked at it.
    bool completedTag = false;
};

// Writes a card into the scene "mc_卡牌状态.quendo".
class CardAlbumLoader {
public:
    CardAlbumLoader() = default;
    CardAlbumLoader(const ScriptScene& slot, const MergeCard& card, const MergeCardUserData& userData, const CardLook& look);

    void refreshNewTag(bool show) const;
    void showCardBlinkAnim() const { scene.run("展示动画"); }
    void showCardEnlargeAnim() const { scene.run("放大"); }
    void showCardReduceAnim() const { scene.run("缩小"); }
    void obtainPremiunmCard(Done afterwards) const;
    float play(const std::string& timeline) const; // Gives its length.

private:
    ScriptScene scene;
};

// Its origin is the middle of the card.
class MergeSingleCard : public vestra::Node {
public:
    static MergeSingleCard* create();

    void resetCard(const MergeCard& shown, const MergeCardUserData& userData, const CardLook& look);
    const MergeCard& getCard() const { return card; }
    void setCardChooseDisable(bool enabled); // True lets it take taps, despite the name.
    void select();
    void ResumeCardsState(bool isSelected); // It looks unselected in either case.

    std::function<void(MergeSingleCard*, const MergeCard&)> cardClickCallback;

private:
    void onTap();

    ScriptScene scene;
    CardAlbumLoader face;
    MergeCard card;
    vestra::Weak<vestra::Control> button;
    bool selected = false;
};

class MergeCardCache {
public:
    explicit MergeCardCache(const MergeCardUserData& userData) : userData(userData) { }

    MergeSingleCard* showCard(vestra::Node* place, const MergeCard& card, const CardLook& look); // It takes no taps yet.
    GroupCell* showGroupCell(vestra::Node* place, size_t lines);
    // Returns all cards below the node to the pool, without their callback and scale, and one group cell of each size.
    void releaseAllBelow(vestra::Node* node);
    void clear();

private:
    const MergeCardUserData& userData;
    vestra::RefVector<MergeSingleCard> spare;
    std::map<size_t, vestra::RefPtr<vestra::Node>> groupCellCachePool; // By the number of lines.
};

// Calls `tap` when the button is let go, unless a list or a page has moved it meanwhile. The button lets touches through.
void onTapWithoutScrolling(vestra::Node* button, vestra::Ref* owner, Done tap);

}
