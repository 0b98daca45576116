// A list of guilds to join or of search results. A tap on a row opens that guild's page.
#pragma once

#include "src/guild/pages/page_host.h"
#include "src/guild/screen/row_list.h"

namespace guild {

class GuildList {
public:
    enum class Place { Page, Popup }; // The rows in a popup are smaller.

    GuildList(PageHost& host, const std::vector<GuildConfig>& guilds, Place place) : host(host), guilds(guilds), place(place) { }

    void show();
    void clear();

    RowList rows;

private:
    void fillRow(vestra::Node* cell, const GuildConfig& guild);
    void refreshTabIfMember() const;

    PageHost& host;
    const std::vector<GuildConfig>& guilds;
    const Place place;
    bool isShown = false;
};

}
