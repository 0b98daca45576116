// The icon of an activity on the home page. It shows the time that is left, opens the activity's pages, and takes the tokens
// that fly in after a level.
#pragma once

#include "src/activity_lib/framework/base_runtime.h"
#include "src/activity_lib/pages/activity_page.h"

namespace actlib {

class ALBaseEntry : public vestra::Ref {
public:
    ~ALBaseEntry() override;

    virtual void init(ALBaseRuntime* owner); // The scene starts when the host puts node() on stage.
    vestra::Node* node() const { return layer; } // The scene is centred on its origin.
    virtual void refresh();
    virtual void doAfterDetailClosed() { }
    virtual void exit(); // The host removes the node. Tokens that are still flying count as arrived.

    virtual void showCollectAnim(int count, bool isDouble, Done done); // At most ten tokens fly.
    virtual void skipCollecting(); // Its `done` is not called.

protected:
    virtual ScriptTable answers() { return {}; } // The activity's own rows; what they leave goes to the next two.
    virtual void onNotifyDevelopment(const ScriptCall& call);
    virtual void onSubNotifyDevelopment(const std::string& /*name*/, const ScriptScene& /*embedded*/) { }
    virtual void setZappetVars();
    virtual void doWhileDisplayed() { }
    virtual void doBeforeExit();

    virtual void onTapped();
    virtual int secondsLeftToPlay() { return runtime->secondsLeftInRound(); } // Asked while a round runs.
    virtual int showTimeLeft(vestra::Node* label); // Gives the seconds to show; or -1, after it has put a word there.

    ALBaseRuntime* runtime = nullptr; // The owner.
    vestra::RefPtr<vestra::Node> layer;
    ScriptScene scene;
    Done collectDone;

private:
    struct Collecting {
        int count = 0; // As it was collected, before doubling.
        bool showsDouble = false;
        bool isDoublePending = false;
        int toLaunch = 0, toArrive = 0;
        int ticksToLaunch = 0, launchInterval = 0;
    };

    int rank() const;
    void tickCollecting();
    void launchToken();
    void showDoubleEffect(vestra::Vec2 place);
    void onTokenArrived();
    void finishCollecting();

    Collecting collecting;
};

}
