// The rounds of the sock race. Each has a round of the box track with it, which is an embedded clover track.
#pragma once

#include "src/activity_lib/clover/clover_system.h"
#include "src/activity_lib/race/race_runtime.h"
#include "src/activity_lib/socks/sock_boxes.h"

namespace actlib {

class SocksCtlRuntime : public PPCtlRuntime {
public:
    static SocksCtlRuntime& of(ALBaseRuntime& runtime) { return static_cast<SocksCtlRuntime&>(runtime); }

    void doAfterInit() override;
    bool startANewRound() override;
    void endRound(Stamp stamp) override;
    void endCycle(Stamp stamp) override;

    ALBaseEntry* createEntry() override;
    void showDetailPage(Done closed) override;

    void addSocksForTrack(int count); // They wait until the page is opened.
    SocksUserData& saved() const { return static_cast<SocksUserData&>(*userData); }

    // Both are null before the first round, and when the track's file is damaged.
    vestra::RefPtr<CloverTreasureSystem> ctSystem;
    vestra::RefPtr<CTSockDelegateImpl> ctDelegate;

private:
    void checkCTSystem();
};

}
