// The least that an activity can be, made of the kit's example scenes.
#pragma once

#include "platform/base/json.h"
#include "src/activity_lib/framework/base_system.h"
#include "src/activity_lib/pages/base_detail_page.h"

namespace sample {

// Writes the number of collected resources into the scene when the page sets itself up.
class DetailPage : public actlib::ALBaseDetailPage {
    void initZappetVars() override { scene.set("P-数量", runtime->userData->getCntResourcesGot()); }
};

class Runtime : public actlib::ALBaseRuntime {
public:
    void showDetailPage(actlib::Done closed) override { actlib::ALBaseDetailPage::show<DetailPage>(this, std::move(closed)); }
    // Counts the timeouts, so that a test can tell whether a round ended and how often.
    void roundTimeout() override { timeouts++; }

    int timeouts = 0;
};

// Pairs the system with the runtime above. It is built from a configuration file, so the text made
// below has to be written to one first.
class System : public actlib::ALBaseSystem {
public:
    static System* create(const std::string& path) { return assemble<System, Runtime>(path); }
};

// The text of its configuration, with these changes to the sheet "global".
inline std::string configuration(json11::Json::object global)
{
    // insert() leaves keys that are already there untouched, so the caller's values win over these
    // defaults: a "durationRound" of "2h" stays "2h".
    global.insert({ { "name", "sample" }, { "activeLv", "10" }, { "res2collect", "leaf" }, { "durationRound", "1h" },
        { "durationCycle", "1d" } });
    const json11::Json::object resources { { "entry", "example_activity_entry" }, { "tokenAnim", "example_activity_token" },
        { "guidePage", "example_activity_start" }, { "detailPage", "example_activity_page" },
        { "entryRewardsAnim", "common_奖励_领取" } };
    return json11::Json(json11::Json::object { { "global", global }, { "resources", resources } }).dump();
}

}
