// The two pages that most activities have besides their detail page. A runtime whose pages differ a little overrides
// showStartupPage() or showInfoPage() with one of these, set up in its own way.
#pragma once

#include "platform/engine/object/callbacks.h"
#include "src/activity_lib/framework/base_runtime.h"
#include "src/activity_lib/pages/activity_page.h"

namespace actlib {

// Where the player starts a round, goes to play a level, or declines.
class StartupPage : public ActivityPage {
public:
    StartupPage(ALBaseRuntime* owner, Outcome whenDone) : runtime(owner), done(std::move(whenDone)) { }

    // These may be changed before show().
    ScriptTable ownRows; // They answer before "点击start", "点击play", "点击关闭" and "绑定倒计时".
    std::string exitFunction = "退出";
    float closeDelay = 0.2F;
    CallBackType outcomeOfPlay = CallBackType::entered;
    std::function<void(Outcome done)> afterStart; // In place of the entry rewards and the detail page.

    void show();

    // What the three buttons do. The first that is taken counts.
    void start(); // With bots it waits for the network's time first.
    void play();
    void decline();

private:
    void waitForNetworkTime();
    void startRound();
    bool decide();

    vestra::RefPtr<ALBaseRuntime> runtime;
    vestra::Once<void(CallBackType)> done;
    bool isDecided = false;
};

// The rules of the activity.
class RulesPage : public ActivityPage {
public:
    ScriptTable ownRows; // They answer before "点击关闭".
    std::string openFunction = "初始化";

    void show(ALBaseRuntime* runtime);
};

// A page that only waits for "点击关闭", and calls back when it has gone.
void showUntilClosed(vestra::Node* parent, const std::string& file, const ScriptTable& rows, float wayOut, const Done& done);

void showNoNetworkHint(vestra::Node* parent);

}
