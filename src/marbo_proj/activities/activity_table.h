// Every activity of the game, and what its adapter is given. docs/activities.md tells how to add one.
#pragma once

#include "src/kiv_core/base_conf.h"
#include "src/marbo_proj/activities/activity_data.h"
#include "src/marbo_proj/activities/entry_slots.h"

#include <optional>
#include <span>

namespace z5 {

class ActBaseDelegateImpl;

struct ActivityManagerNodes {
    vestra::Weak<vestra::Node> popups, activityScenes, propFlightLayer, goldSheetProgress, testPage;
    EntrySlots::Anchors leftColumn, rightColumn;
};

// What all adapters share.
struct ActivityContext {
    ActivityManagerDelegate* host = nullptr;
    bool areActivitiesOn = true; // Otherwise there are no entries and no tasks.
    std::optional<kivutils::BaseConf> actConf, appConf;
    ActivityData data;
    EntrySlots entries;
    ActivityManagerNodes nodes;
};

struct ActivityRow {
    ActivityType type;
    const char* name; // Also its sheet in "actConf.json".
    vestra::RefPtr<ActBaseDelegateImpl> (*makeAdapter)(const ActivityRow&, ActivityContext&);
    const char* token = ""; // What a won level brings; "perLevel" in its sheet says how many.
    const char* file = "";
    const char* fileWithCards = ""; // In place of that one while the card collection is open.
};

std::span<const ActivityRow> activityTable(); // In the order in which they are checked and settled.

}
