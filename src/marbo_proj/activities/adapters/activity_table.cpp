#include "src/marbo_proj/activities/activity_table.h"

#include "src/marbo_proj/activities/adapters/cauldron_adapter.h"
#include "src/marbo_proj/activities/adapters/clover_adapter.h"
#include "src/marbo_proj/activities/adapters/daily_task_adapter.h"
#include "src/marbo_proj/activities/adapters/island_adapter.h"
#include "src/marbo_proj/activities/adapters/lava_adapter.h"
#include "src/marbo_proj/activities/adapters/offers/endless_energy_adapter.h"
#include "src/marbo_proj/activities/adapters/offers/gold_purchase_adapter.h"
#include "src/marbo_proj/activities/adapters/offers/no_ads_adapter.h"
#include "src/marbo_proj/activities/adapters/offers/piggy_bank_adapter.h"
#include "src/marbo_proj/activities/adapters/offers/roulette_adapter.h"
#include "src/marbo_proj/activities/adapters/race_adapters.h"
#include "src/marbo_proj/activities/adapters/ruzi_fortune_adapter.h"
#include "src/marbo_proj/activities/adapters/star_chest_adapter.h"
#include "src/marbo_proj/activities/adapters/temple_adapter.h"
#include "src/marbo_proj/activities/adapters/tile_pass_adapter.h"

namespace z5 {

namespace {

template <typename Adapter> vestra::RefPtr<ActBaseDelegateImpl> adapter(const ActivityRow& row, ActivityContext& context)
{
    return vestra::makeRef<Adapter>(row, context);
}

using enum ActivityType;

constexpr ActivityRow activityRows[] {
    // A track of rewards that gold sheets fill.
    { cloverTreasure, "CloverTreasure", adapter<CloverTreasureAdapter>, "goldSheet", "cloverTreasure.json" },
    // Seven wins in a row, against a crowd that thins out.
    { lavaTreasure, "LavaTreasure", adapter<LavaTreasureAdapter>, "lava", "lavaTreasure.json" },
    // Four tasks a day, and a chest for all of them.
    { dailyTaskNew, "DailyTaskNew", adapter<DailyTaskNewAdapter> },
    // A chest that stars open.
    { starChest, "StarChest", adapter<StarChestAdapter> },
    // A wheel of prizes.
    { roulette, "Roulette", adapter<RouletteAdapter>, "", "rouletteConfig.json" },
    // A race for the most stars.
    { starsRush, "StarsRush", adapter<StarsRushAdapter>, "star", "stars_rush-v1nocard.json", "stars_rush-v1card.json" },
    // A race to a number of wins.
    { shoppingCartRush, "ShoppingCartRush", adapter<ShoppingCartRushAdapter>, "", "ShoppingCartRush_nocard.json",
        "ShoppingCartRush_card.json" },
    // A race in which a streak multiplies the tokens.
    { socks, "Socks", adapter<SocksAdapter>, "sock", "socks-v2_nocard.json", "socks-v2_card.json" },
    // A guessing game, played with magic coins.
    { magicCauldron, "MagicCauldron", adapter<MagicCauldronAdapter>, "magicCoin", "magicCauldron_card.json" },
    // A spinner, played with dog coins.
    { ruziFortune, "RuziFortune", adapter<RuziFortuneAdapter>, "dogCoin", "ruziFortune_card.json" },
    // Digging for gems with pickaxes.
    { hiddenTemple, "HiddenTemple", adapter<HiddenTempleAdapter>, "", "hiddenTemple.json" },
    // Coins that wins save up, for sale.
    { piggyBank, "PiggyBank", adapter<PiggyBankAdapter>, "coin", "piggyBank.json" },
    // An offer for a limited time.
    { goldPurchase, "GoldPurchase", adapter<GoldPurchaseAdapter>, "", "gold_purchase_activity.json" },
    // The offer to remove the ads.
    { simpleNoAds, "SimpleNoAds", adapter<SimpleNoAdsAdapter> },
    // A ladder of free and paid rewards, early in the week.
    { islandTreasure, "IslandTreasure", adapter<IslandTreasureAdapter>, "", "islandTreasure.json" },
    // Another such ladder, at the weekend.
    { endlessEnergy, "EndlessEnergy", adapter<EndlessEnergyAdapter>, "", "无尽宝藏2卡牌未开启时配置.yaml",
        "无尽宝藏2卡牌开启时配置.yaml" },
    // The pass of the month.
    { tilePass, "TilePass", adapter<TilePassAdapter>, "keys", "TilePass_nocard.json", "TilePass_card.json" },
};

}

std::span<const ActivityRow> activityTable() { return activityRows; }

}
