// The page of the rank tab. Its scenes switch between the four lists by themselves, and tell which one was chosen.
#pragma once

#include "src/guild/ranks/rank_list_view.h"

namespace guild {

class RankViewUI {
public:
    RankViewUI(vestra::Node* parent, RankListView::Surroundings given, const std::string& region);

private:
    // The sub-page of the players, or that of the teams.
    struct SubPage {
        SubPage(const RankListView::Surroundings& surroundings, RankKind kind);

        void setUp(vestra::Node* node, const char* worldVariable, const std::string& regionTitle);
        void open();

        RankListView world, region;
        ScriptScene scene;
    };

    RankListView::Surroundings surroundings;
    SubPage players { surroundings, RankKind::Players }, teams { surroundings, RankKind::Teams };
    Page rankPageLayer; // It is the last member, so its nodes go before the lists that they call.
};

}
