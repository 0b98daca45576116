/*
 * Turns the ids given by the rules into layers and requests them in that order, until a success or
 * the end of the list. Both endings go through finish, which closes the round and sends one
 * analytics event. With no usable id there is nothing to request, so such a round ends without an
 * event.
 */
#include "src/tarvik_sdk/ads/strategies/grouping_strategy.h"

#include "platform/base/clock.h"
#include "src/kiv_core/text.h"

#include <fmt/format.h>

void PreloadStrategyGroupping::start(float)
{
    _startTime = os::clock::milliseconds();
    ad::rules().updateGroup();
    const auto setPiece = ad::rules().getSetPieceResult(pool.showType);
    // A set piece takes precedence over the user's group; with neither, the list is empty.
    _groupIds = setPiece ? *setPiece : ad::rules().getUserGroupResult(pool.showType).value_or(ad::AdGroup()).adIds;

    groupLayers.clear();
    for (const std::string& id : _groupIds) {
        // Ids count from 1: in a pool of 5, id 3 becomes layer 2, while 0 and 6 are skipped.
        if (const int position = kivcore::leadingInt(id); position > 0 && position <= pool.size())
            groupLayers.push_back(position - 1);
    }
    _groupIdx = 0;
    layer = groupLayers.empty() ? std::nullopt : std::optional(groupLayers.front());
}

void PreloadStrategyGroupping::onAdPreloadFailed()
{
    if (_groupIdx + 1 < groupLayers.size())
        moveTo(groupLayers[++_groupIdx]);
    else
        finish(false);
}

void PreloadStrategyGroupping::finish(bool success)
{
    layer.reset();
    std::vector<std::string> triedKeys;
    // _groupIdx is the position of the last request, so it is included. finish runs only after a
    // result, so triedKeys holds at least one key for the back() below.
    for (size_t i = 0; i <= _groupIdx; ++i)
        triedKeys.push_back(pool.adKeys[groupLayers[i]]);
    const auto triedIdsEnd = success ? _groupIds.begin() + std::ssize(triedKeys) : _groupIds.end();
    const auto group = ad::rules().getUserGroupResult(pool.showType);

    ad::AdWorth& worth = ad::worth();
    ad::AdReports::Texts texts = roundProperties(_startTime);
    texts.insert({
        { "involved_layers", fmt::to_string(fmt::join(_groupIds.begin(), triedIdsEnd, ",")) },
        { "involved_ad_keys", fmt::to_string(fmt::join(triedKeys, ",")) },
        { "top_three_max_ecpm", std::to_string(worth.getMaxPriceOfBeginAdShow(pool.showType, 3)) },
        { "history_max_ecpm", std::to_string(worth.getHistoryMaxPriceOfAdShow(pool.showType)) },
        { "user_group", group ? group->name : "null" },
        { "request_result", success ? "success" : "failed" },
        { "active_day", std::to_string(worth.queryAdShowDays()) },
        { "last_request_real_ecpm", std::to_string(worth.getRealEcpmForAdKey(triedKeys.back())) },
    });
    ad::reports().customTextEvent("Ad_Request_Analytics_Grouping", texts);
}
