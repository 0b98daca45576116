// The entry of the team gift offer on the home page: the guild's badge and the time that is left.
#pragma once

#include "src/guild/screen/page.h"

namespace guild {

class TeamGiftController;

class TeamGiftIconView {
public:
    explicit TeamGiftIconView(TeamGiftController& offer) : offer(offer) { }

    void _createZappet(vestra::Node* parent, const std::function<void()>& onTap); // It starts hidden.
    void show(bool isShown); // Showing also brings badge and time up to date.

private:
    TeamGiftController& offer;
    Page root;
};

}
