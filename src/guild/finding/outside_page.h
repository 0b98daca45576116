// The guild tab of a player without a guild: guilds to join, the search, and the form for founding one.
#pragma once

#include "src/guild/finding/search_part.h"
#include "src/guild/forms/create_form.h"

namespace guild {

class OutsidePage {
public:
    explicit OutsidePage(PageHost& host);

    void open();
    void reloadLists() const;
    void hide() const { page.setVisible(false); }
    void dismiss() const { page.dismiss(); }
    void close() { page.close(); }

private:
    void _editScrollJoinAreaProcess();

    PageHost& host;
    GuildList joinList { host, host.model.joinGuilds, GuildList::Place::Page };
    SearchPart search { host, GuildList::Place::Page };
    CreateForm form { host };
    Page page;
};

}
