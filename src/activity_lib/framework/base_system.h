// The face of a timed activity towards its host, which initialises it, reports levels, and lets it do its pending work.
#pragma once

#include "src/activity_lib/framework/base_runtime.h"

#include <map>

namespace actlib {

class ALBaseSystem : public vestra::Ref {
public:
    using Collected = std::map<std::string, int>; // What a level has brought, by the token's name.

    ~ALBaseSystem() override;

    // The body of an activity's create(). Null, with a line in the log, when the file is missing or damaged.
    template <typename System, typename Runtime, typename Conf = ALBaseConf, typename UserData = ALBaseUserData>
    static System* assemble(const std::string& path);

    virtual void setDelegate(ALBaseDelegate* delegate) { runtime->delegate = delegate; }
    virtual void init(bool entryOnLeft); // Called again at every check of the activity.
    virtual bool updateCfg(const std::string& path); // Refused while a round runs.
    virtual bool updateCfgInRound(const std::string& path);
    virtual void levelFinished(int levelId, bool won, bool doubled, const Collected& collected);

    // --- Pending work: the startup page, flying tokens, entry rewards and the detail page, one after another ------------
    // Each calls back exactly once. The last two begin only with their own kind of work, and then go on with all.
    virtual void update(Done done);
    virtual void update(Outcome done); // It ends early when the player enters from the startup page.
    virtual void updateForPopUp(Outcome done);
    virtual void updateForCollect(Done done);
    virtual void doAfterResCollected(Done done) { callIfSet(done); } // After the tokens have flown.
    virtual void skipCollectingRes();
    virtual void showDetailPage(Done closed) { runtime->showDetailPage(std::move(closed)); }

    virtual void removeEntry();
    virtual void endRound(); // Also removes the entry.

    virtual std::string getName() { return runtime->conf->getKey4UserData(); }
    virtual std::vector<std::string> getIAPIds() { return {}; }
    virtual bool isActive() { return runtime->active; }
    virtual bool participated() { return runtime->userData->getTSCycleEnded() < getTSActivated(); } // In this cycle.
    virtual bool hasFinished() { return runtime->userData->getTSEndedLastTime() > getTSActivated(); }
    virtual Stamp getTSActivated() { return runtime->userData->getTSActivated(); }

    // Whether a win of this level would bring tokens. It is the first condition of an activity's hasRewardUnlock().
    bool wouldCountLevel(int levelId);

    vestra::RefPtr<ALBaseRuntime> runtime;

protected:
    bool placeEntry(); // Makes one unless there is one. False when the host refuses it, which makes the activity inactive.

private:
    void wantStartupPageIfDue();
    void startRoundByWin();
    void countTokens(int count, bool doubled);
    bool isRoundTakingTokens() const;

    // Each answers whether it had work; only then does it call back.
    bool showWantedStartupPage(const char* key, const Outcome& next);
    bool flyPendingTokens(const Done& next);
    bool givePendingEntryRewards(const char* key, const Done& next);
    bool showWantedDetailPage(const Done& next);
    Outcome stopWhenEntered(const Outcome& done);
    void continueSoon(const char* key, const Done& next);
};

template <typename System, typename Runtime, typename Conf, typename UserData>
System* ALBaseSystem::assemble(const std::string& path)
{
    ALBaseConf::Document document = ALBaseConf::load(path);
    if (!document)
        return nullptr;
    const auto system = vestra::makeRef<System>();
    const vestra::RefPtr<ALBaseRuntime> made = vestra::makeRef<Runtime>();
    made->system = system;
    made->conf = vestra::makeRef<Conf>(std::move(document));
    made->userData = vestra::makeRef<UserData>(made->conf->getKey4UserData());
    system->ALBaseSystem::runtime = made;
    return vestra::keepForFrame(system);
}

}
