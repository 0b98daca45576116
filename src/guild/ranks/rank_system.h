// The leaderboards: it asks the server for the four lists, and keeps the rank tab's page until a level begins.
#pragma once

#include "src/guild/system/team_activity.h"

#include <memory>

namespace guild {

class DataManager;
class NetWorkCenter;
class RankViewUI;

class RankSystem : public Leaderboards {
public:
    RankSystem(DataManager& data, NetWorkCenter& centre);
    ~RankSystem() override;

    std::set<std::string> getImageRes() override;
    void loadRankData() override { updateRankInfo(); }
    void updateRankInfo() override; // The answers go to the store, from which an open page reloads its lists.
    void addRankView(const RankViewNodes& nodes) override; // Does nothing if the page is there already.
    void removeRankView() override;

private:
    DataManager& data;
    NetWorkCenter& centre;
    std::unique_ptr<RankViewUI> rankView;
};

}
