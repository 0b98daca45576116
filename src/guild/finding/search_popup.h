// The search for another guild, which the settings open.
#pragma once

#include "src/guild/finding/search_part.h"

namespace guild {

class SearchPopup {
public:
    explicit SearchPopup(PageHost& host) : host(host) { }

    void open();
    void reloadList() const { search.results.rows.reload(); }
    void dismiss() const { popup.dismiss(); }

private:
    PageHost& host;
    SearchPart search { host, GuildList::Place::Popup };
    Page popup;
};

}
