// The ranking on a race's page. Its rows slide in, and the player's own stays at the lower edge while its place is out of view.
#pragma once

#include "src/activity_lib/pages/prepared_list.h"
#include "src/activity_lib/race/ranking.h"

namespace actlib {

// Keep it as a member of its page. To show another ranking, make a new one.
class CtlListView4Bots {
public:
    CtlListView4Bots(vestra::Node* container, ALBaseRuntime* runtime) : container(container), runtime(runtime) { }
    ~CtlListView4Bots();

    void initBots(const std::vector<Racer>& racers, bool alwaysShowMe);
    void whenTouched(Done callback);
    CtlTableViewTip& tips() const { return list.tips(); }

private:
    void updatePinnedRow();

    vestra::Weak<vestra::Node> container;
    ALBaseRuntime* runtime; // The page keeps it.
    PreparedList list;
    vestra::Weak<vestra::Node> myRow, myCell;
    float heightBelowMyCell = 0;
};

}
