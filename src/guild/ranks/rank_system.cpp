#include "src/guild/ranks/rank_system.h"

#include "src/guild/data/data_manager.h"
#include "src/guild/model/guild_config.h"
#include "src/guild/network/net_work_center.h"
#include "src/guild/ranks/rank_view_ui.h"

namespace guild {

namespace {

constexpr int ranksAskedFor = 1000;

}

RankSystem::RankSystem(DataManager& data, NetWorkCenter& centre) : data(data), centre(centre) { }

RankSystem::~RankSystem() = default;

std::set<std::string> RankSystem::getImageRes() { return { GuildConfig::publicPlist }; }

void RankSystem::updateRankInfo()
{
    centre.getGlobalUserRank(ranksAskedFor);
    centre.getRegionalUserRank(ranksAskedFor);
    centre.getGlobalGuildRank(ranksAskedFor);
    centre.getRegionalGuildRank(ranksAskedFor);
}

void RankSystem::addRankView(const RankViewNodes& nodes)
{
    if (rankView || !nodes.parent)
        return;
    rankView = std::make_unique<RankViewUI>(nodes.parent.get(),
        RankListView::Surroundings { .store = *data.rankMgr(), .popupNode = nodes.popupNode, .bottomEdge = nodes.listBottomNode },
        regionName(data.getSelfData()->country));
}

void RankSystem::removeRankView() { rankView.reset(); }

}
