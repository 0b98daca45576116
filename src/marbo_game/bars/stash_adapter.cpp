/*
 * Opens the four collection bars when a level starts, sends each collected element to its bar and
 * closes the bars when the level quits. The type given to collect() picks the bar, and stars also
 * take along the current combo count. The counts can be read back through getElemNums().
 */
#include "src/marbo_game/bars/stash_adapter.h"

#include "platform/engine/scene/node.h"
#include "src/marbo_game/ab_test/kiv_ab_test.h"
#include "src/marbo_game/common/game_protocol.h"
#include "src/zaroz/tools/lib_texture.h"

#include <algorithm>

namespace z5 {

void z5GameStashAdapter::onStart(const z5GameStartParams& start)
{
    using enum z5GameCollectType;
    const auto isGoldSheet = [](z5GameCollectType type) { return type >= goldSheet && type <= lastGoldSheet; };
    // The count becomes a bool, so two card packs in the list ask for the bar just as one does.
    const bool wantsCardPacks = std::ranges::count(start.collectTypes, cardPack);
    const bool wantsGoldSheets = std::ranges::any_of(start.collectTypes, isGoldSheet);
    const bool hasStars = KivABTest::getInstance()->getTemplateType() == 0;

    cardPacks.createNode(nodes.cardPackBar.get(), nodes.flyLayer.get(), wantsCardPacks);
    goldSheets.createNode(nodes.goldSheetBar.get(), nodes.flyLayer.get(), wantsGoldSheets);
    combos.createNode(nodes.comboBar.get(), nodes.flyLayer.get(), true);

    const DoubleCollectInfo bonus = host().getDoubleCollectInfo();
    const bool isDoubled = protocol().isPrePropContain(z5GameAssetType::preDoubleStar);
    // The two factors stay apart. With the booster in use and an active bonus of 3 this is
    // setFactors(2, 3), while getStarFactor() hands out only the booster's part.
    stars.setFactors(isDoubled ? 2 : 1, bonus.isActive ? bonus.multiple : 1);
    stars.createNode(nodes.starBar.get(), nodes.starFlyLayer.get(), hasStars);
}

void z5GameStashAdapter::onQuit()
{
    _LibTexture.removeTexture("JRQ_收集栏模块_图片资源.plist", true);
    for (Stash* bar : std::initializer_list<Stash*> { &cardPacks, &goldSheets, &combos, &stars })
        bar->destoryNode();
}

void z5GameStashAdapter::collect(StashElemType type, int tileId, vestra::Vec2 position, int count)
{
    switch (type) {
    case StashElemType::goldSheet: return goldSheets.collect();
    // Only card packs read tileId, to find the picture of the tile. The other types may pass 0.
    case StashElemType::cardPack: return cardPacks.collect(protocol().getTileInfoByID(tileId).pictureName, position);
    case StashElemType::star: return stars.collect(position, count, combos.getCount());
    case StashElemType::combo: return combos.collect(position);
    }
}

void z5GameStashAdapter::clearTEST()
{
    collect(StashElemType::star, 0, { 100, 100 }, 1);
    collect(StashElemType::combo, 0, { 100, 100 }, 1);
}

CollectedElements z5GameStashAdapter::getElemNums() const
{
    return {
        { StashElemType::goldSheet, goldSheets.getCount() },
        { StashElemType::star, stars.getCount() },
        { StashElemType::combo, combos.getCount() },
    };
}

vestra::Vec2 z5GameStashAdapter::getStarLabelPos() const
{
    // The empty vector stands for the node's own origin. Without a star bar the result is a
    // default Vec2.
    return nodes.starBar ? nodes.starBar->convertToWorldSpace({}) : vestra::Vec2();
}

}
