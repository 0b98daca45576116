// A screen of an activity that looks after itself: it lives as long as its scene, so whoever opens it may forget it.
#pragma once

#include "platform/engine/scene/node.h"
#include "src/activity_lib/framework/activity_utils.h"
#include "src/kivutils/script_scene.h"

namespace actlib {

using kivutils::ScriptCall;
using kivutils::ScriptScene;
using kivutils::ScriptTable;

class ActivityPage : public vestra::Ref {
public:
    static bool isAnyOpenOn(const vestra::Node* parent);

    // The table, and what is given to after(), may use `this`. False when the scene cannot be shown.
    bool open(vestra::Node* parent, const std::string& file, ScriptTable table = {});
    void close(); // The object stays to the end of the frame.
    void closeAfter(float seconds); // It hears nothing more and counts as closed, while its way out plays.

    // The step does not run if the scene has gone by then. A second call with the same key replaces the first.
    void after(float seconds, Done step);
    void after(float seconds, const std::string& key, Done step);

    ScriptScene scene;
};

ScriptTable operator+(ScriptTable first, const ScriptTable& second); // The first row that fits answers.

inline const char* yesOrNo(bool value) { return value ? "Yes" : "No"; } // As the activities' scenes take a flag.
void playSound(const std::string& event);

}
