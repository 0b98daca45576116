// The adapter of an activity whose system derives from actlib::ALBaseSystem. Many need no more than this:
//
//     class SocksAdapter : public AdapterOf<actlib::SocksSystem>, public actlib::SocksDelegate {
//     public:
//         using AdapterOf::AdapterOf;
//         void onRewardEnd() override { removeEntryUnlessActive(); }
//     };
#pragma once

#include "src/activity_lib/framework/base_system.h"
#include "src/marbo_proj/activities/base_adapter.h"

namespace z5 {

class FrameworkAdapter : public ActBaseDelegateImpl {
public:
    using ActBaseDelegateImpl::ActBaseDelegateImpl;

    bool setUp() override;
    void check() override;
    void settle(const ActivitySettleParam& result) override;
    void collect(Done done) override;
    void popup(Outcome done) override;

    bool isActive() override { return baseSystem->isActive(); }
    bool participated() override { return baseSystem->participated(); }
    bool hasRunningRound() override { return isOnItsDays() && baseSystem->runtime->roundIsValid(); }

protected:
    virtual actlib::ALBaseSystem* createSystem(const std::string& file) = 0;
    virtual int tokensOf(const ActivitySettleParam&) { return numberSetting("perLevel"); } // Before the multiplier.
    virtual bool keepsRoundOffItsDays() const { return false; } // Its entry stays until the player has closed the round.
    virtual bool followsCardState() const { return true; } // Otherwise its file is chosen once a run.
    void removeEntryUnlessActive();

    vestra::RefPtr<actlib::ALBaseSystem> baseSystem;

private:
    void endRoundOfEarlierDays();

    std::string loadedFile;
};

template <typename System> class AdapterOf : public FrameworkAdapter {
public:
    using FrameworkAdapter::FrameworkAdapter;

    bool hasRewardUnlock(const ActivitySettleParam& result) override
    {
        if constexpr (requires { system().hasRewardUnlock(result.levelId); })
            return isActive() && isOnItsDays() && static_cast<int>(system().hasRewardUnlock(result.levelId)) == 1;
        return false;
    }

protected:
    actlib::ALBaseSystem* createSystem(const std::string& file) override { return System::create(file.c_str()); }
    System& system() const { return static_cast<System&>(*baseSystem); }
};

}
