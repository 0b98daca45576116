#include "src/guild/ranks/rank_system.h"

#include "platform/engine/action/scheduler.h"
#include "platform/engine/scene/director.h"
#include "src/guild/data/data_manager.h"
#include "src/guild/model/guild_config.h"
#include "src/guild/network/net_work_center.h"
#include "src/guild/ranks/rank_view_ui.h"

namespace guild {

namespace {

constexpr int ranksAskedFor = 1000;
constexpr float secondsBetweenRankRequests = 15;
constexpr const ResultEvent* rankResults[] = { &kEventFor_getGlobalUserRank, &kEventFor_getRegionalUserRank,
    &kEventFor_getGlobalGuildRank, &kEventFor_getRegionalGuildRank };

}

RankSystem::RankSystem(DataManager& data, NetWorkCenter& centre, GuildPages& guildPages)
    : data(data)
    , centre(centre)
    , guildPages(guildPages)
{
}

RankSystem::~RankSystem() { removeRankView(); }

std::set<std::string> RankSystem::getImageRes() { return { GuildConfig::publicPlist }; }

void RankSystem::loadRankData()
{
    initGuildListener();
    updateRankInfo();
}

void RankSystem::updateRankInfo()
{
    for (const ResultEvent* result : rankResults)
        unanswered.insert(*result);
    centre.getGlobalUserRank(ranksAskedFor);
    centre.getRegionalUserRank(ranksAskedFor);
    centre.getGlobalGuildRank(ranksAskedFor);
    centre.getRegionalGuildRank(ranksAskedFor);
}

void RankSystem::addRankView(const RankViewNodes& nodes)
{
    askAgainIfUnanswered();
    if (rankView || !nodes.parent)
        return;
    vestra::Director::getInstance()->getScheduler()->schedule(
        [this](float) { askAgainIfUnanswered(); }, this, secondsBetweenRankRequests, false, "askForRanks");
    rankView = std::make_unique<RankViewUI>(nodes.parent.get(),
        RankListView::Surroundings { .store = *data.rankMgr(),
            .guildPages = guildPages,
            .popupNode = nodes.popupNode,
            .listBottomEdgeNode = nodes.listBottomNode },
        regionName(data.getSelfData()->country));
}

void RankSystem::removeRankView()
{
    vestra::Director::getInstance()->getScheduler()->unscheduleAll(this);
    rankView.reset();
}

void RankSystem::initGuildListener()
{
    listeners.clear();
    for (const ResultEvent* result : rankResults)
        listeners.onSuccess(*result, [this, result] { unanswered.erase(*result); });
}

// The lists are otherwise fetched only at the start and after a level. A player who was offline then, or had no account yet,
// would see none until the next level ends.
void RankSystem::askAgainIfUnanswered()
{
    if (!unanswered.empty())
        updateRankInfo();
}

}
