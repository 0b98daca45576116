/*
 * Ties the life of the embedded box track to the rounds of the race. The track and its delegate
 * are made together by checkCTSystem once a valid round is found, and the round methods call the
 * base class first and then pass the start or end on. Since both may be null, their users test
 * them.
 */
#include "src/activity_lib/socks/socks_runtime.h"

#include "platform/store/batch.h"
#include "src/activity_lib/socks/socks_entry.h"
#include "src/activity_lib/socks/socks_page.h"

namespace actlib {

void SocksCtlRuntime::doAfterInit()
{
    PPCtlRuntime::doAfterInit();
    if (roundIsValid())
        checkCTSystem();
}

bool SocksCtlRuntime::startANewRound()
{
    const kv::Batch together;
    if (!PPCtlRuntime::startANewRound())
        return false;
    if (ctSystem)
        ctSystem->startANewRound();
    return true;
}

void SocksCtlRuntime::endRound(Stamp stamp)
{
    PPCtlRuntime::endRound(stamp);
    if (ctSystem)
        ctSystem->endARound();
    system->removeEntry();
}

void SocksCtlRuntime::endCycle(Stamp stamp)
{
    PPCtlRuntime::endCycle(stamp);
    system->removeEntry();
}

ALBaseEntry* SocksCtlRuntime::createEntry() { return vestra::keepForFrame(vestra::makeRef<SocksCtlEntry>()); }

void SocksCtlRuntime::showDetailPage(Done closed) { ALBaseDetailPage::show<SocksCtlDetailPage>(this, std::move(closed)); }

void SocksCtlRuntime::addSocksForTrack(int count)
{
    // The socks are saved first, because countReachedBoxes reads the waiting count.
    saved().addCnt2Collect(count);
    if (ctDelegate)
        ctDelegate->countReachedBoxes();
}

void SocksCtlRuntime::checkCTSystem()
{
    if (ctSystem)
        return;
    ctSystem = CloverTreasureSystem::create(static_cast<SocksConf&>(*conf).getCfgFN4CTreasure());
    // On failure both pointers stay null, and a later call tries again.
    if (!ctSystem)
        return;
    // The delegate keeps a reference to the track's runtime, so the track has to exist first.
    ctDelegate = vestra::makeRef<CTSockDelegateImpl>(*this, saved(), *ctSystem->getRuntimePtr());
    ctSystem->setDelegate(ctDelegate);
}

}
