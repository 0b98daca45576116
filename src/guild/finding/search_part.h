// The search for guilds by name, with its results. Both the guild tab and the search popup have one.
#pragma once

#include "src/guild/finding/guild_list.h"
#include "src/guild/input/social_edit_box_delegate.h"

namespace guild {

inline constexpr int guildsPerRequest = 50;

class SearchPart {
public:
    SearchPart(PageHost& host, GuildList::Place place) : results(host, host.model.searchGuilds, place), host(host) { }

    void _editSearchGuildCompo(vestra::Node* root); // The root of the embedded scene.
    void clearField();

    GuildList results;

private:
    void clear();
    void search();
    void _editScrollSearchAreaProcess(const std::string& name);
    void showInvitation(bool shown) const;

    PageHost& host;
    ScriptScene scene;
    SocialEditBoxDelegate field;
    bool isShowAllSearch = false;
};

}
