/*
 * Keeps a win whose rewards are still due in the user defaults, as a JSON record under one key and
 * a chest flag under another. The flag has its own key so that taking the chest can clear it while
 * the win stays pending. At launch the pending win is rebuilt from the record, paid out at its
 * lowest value and announced as settled, in one batch with its removal.
 */
#include "src/marbo_proj/game/unsettled_win.h"

#include "platform/base/json.h"
#include "platform/engine/file/user_defaults.h"
#include "src/kiv_core/json/json_values.h"
#include "src/marbo_game/phases/phase_adapter.h"
#include "src/marbo_game/phases/succeed/succeed_rules.h"
#include "src/marbo_proj/features/events.h"
#include "src/marbo_proj/services/saved_together.h"

using json11::Json;
using vestra::UserDefaults;

namespace z5::unsettledWin {

namespace {

constexpr char winKey[] = "unsettled_win", chestKey[] = "unsettled_win_has_chest";

void grantChestOf(int wonLevel)
{
    // The draw uses the level after the won one, so a win of level 20 draws with 21.
    const ChestReward chest = drawChestReward(wonLevel + 1);
    grant({ z5GameAssetType::coin, chest.coins, z5GameEventPlacement::successChest });
    // A draw without a booster leaves the chest with coins alone.
    if (chest.booster != z5GameAssetType::none)
        grant({ chest.booster, 1, z5GameEventPlacement::successChest });
}

z5GamePlayData winFrom(const Json& record)
{
    const int hardType = record["hardType"].int_value();
    // The fewest coins the success page could have given: the base times outerMultiplier where the
    // player's group multiplies without an ad, else the plain base.
    const int leastMultiplier = variantsOfPlayersGroup().multipliesWithoutAd() ? outerMultiplier : 1;
    return { .levelID = record["level"].int_value(),
        .winStreakCount = record["winStreak"].int_value(),
        .isSucceed = true,
        .hardType = hardType,
        .collectElems = { { StashElemType::goldSheet, record["goldSheets"].int_value() },
            { StashElemType::star, record["stars"].int_value() } },
        .settleCoins = baseCoins(static_cast<z5GameHardType>(hardType)) * leastMultiplier };
}

}

void remember(const z5GamePlayData& win)
{
    const Json record = Json::object {
        { "level", win.levelID },
        { "winStreak", win.winStreakCount },
        { "hardType", win.hardType },
        { "goldSheets", win.collected(StashElemType::goldSheet) },
        { "stars", win.collected(StashElemType::star) },
    };
    UserDefaults::getInstance()->setStringForKey(winKey, record.dump());
    // Written for levels without a chest too, as false, so that a flag from an earlier win cannot
    // carry over.
    UserDefaults::getInstance()->setBoolForKey(chestKey, isChestLevel(win.levelID));
}

void noteChestTaken() { UserDefaults::getInstance()->deleteValueForKey(chestKey); }

void forget()
{
    UserDefaults::getInstance()->deleteValueForKey(winKey);
    noteChestTaken();
}

void settle()
{
    const Json record = kivcore::parseJson(UserDefaults::getInstance()->getStringForKey(winKey));
    // Whatever does not parse to an object counts as no pending win.
    if (!record.is_object())
        return;
    // The win is rebuilt before the batch, because forget() erases the record that it comes from.
    const z5GamePlayData win = winFrom(record);
    saveTogether([&] {
        if (UserDefaults::getInstance()->getBoolForKey(chestKey))
            grantChestOf(win.levelID);
        // The record goes in the same batch as the rewards, so a kill can neither pay them twice
        // nor lose them.
        forget();
        EventBus::getInstance()->trigger(GamePlayEvent::SucceedModuleSettled { win });
    });
}

}
