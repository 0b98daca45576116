// The pages that stand between the player and the guild: no connection, too low a level, the first visit, and the hint
// that points at the guild tab.
#pragma once

#include "src/guild/pages/page_host.h"

namespace guild {

class GuidancePages {
public:
    explicit GuidancePages(PageHost& host) : host(host) { }

    void openHint(vestra::Node* parent, PageHost::Action onTabPressed);
    void closeHint() { hint.close(); }
    void openLostConnection();
    void openLocked();
    void openWelcome(PageHost::Action onFinished);

    void hide() const; // The locked page and the welcome.
    void _deleteGuildGuidancePage() const; // The locked page and the one without a connection.

private:
    PageHost& host;
    Page hint, lostConnection, locked, welcome;
};

}
