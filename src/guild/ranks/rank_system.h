// The leaderboards: it asks the server for the four lists, and keeps the rank tab's page until a level begins.
#pragma once

#include "src/guild/core/result_listeners.h"
#include "src/guild/core/team_activity.h"

#include <memory>

namespace guild {

class DataManager;
class NetWorkCenter;
class RankViewUI;

class RankSystem : public Leaderboards {
public:
    RankSystem(DataManager& data, NetWorkCenter& centre, GuildPages& guildPages);
    ~RankSystem() override;

    std::set<std::string> getImageRes() override;
    void loadRankData() override;
    void updateRankInfo() override; // The answers go to the store, from which an open page reloads its lists.
    void addRankView(const RankViewNodes& nodes) override; // A page that is there already stays.
    void removeRankView() override;

private:
    void initGuildListener();
    void askAgainIfUnanswered();

    DataManager& data;
    NetWorkCenter& centre;
    GuildPages& guildPages;
    std::unique_ptr<RankViewUI> rankView;
    std::set<std::string> unanswered; // The results of the last requests that have not succeeded.
    ResultListeners listeners;
};

}
