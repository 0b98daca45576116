#include "src/activity_lib/cauldron/magic_system.h"

#include "platform/store/batch.h"
#include "src/activity_lib/cauldron/views/puzzle_page.h"
#include "src/activity_lib/pages/base_entry.h"
#include "src/activity_lib/pages/runtime_pages.h"

namespace actlib {

namespace {

// The entry has a badge with the current step.
class MagicCtlEntry : public ALBaseEntry {
public:
    void refresh() override
    {
        ALBaseEntry::refresh();
        showStep();
    }

private:
    ScriptTable answers() override
    {
        return { { "绑定入口图标", [this](const ScriptCall& call) {
                      badge = ScriptScene::of(call.node);
                      showStep();
                  } } };
    }

    // The tap itself joins the round. A start clears the puzzle, so it must come before the puzzle's page.
    void onTapped() override
    {
        const bool asksFirst = !runtime->isRoundRunning() && !runtime->conf->getGuidePageResName().empty();
        if (asksFirst)
            ALBaseEntry::onTapped();
        if (runtime->system && !runtime->system->participated())
            runtime->startANewRound();
        asksFirst ? refresh() : ALBaseEntry::onTapped();
    }

    int secondsLeftToPlay() override { return magic().getLeftTime(); }

    void showStep() const
    {
        badge.set("P-curStep", std::min(magic().saved().getStepIndex(), magic().magicConf().getTotalSteps()));
        badge.run("刷新");
    }

    MagicCtlRuntime& magic() const { return static_cast<MagicCtlRuntime&>(*runtime); }

    ScriptScene badge;
};

}

// The game may have been left in the moment in which a step was solved.
void MagicCtlRuntime::endRound(Stamp ignored)
{
    const kv::Batch together;
    PotionPuzzle puzzle(magicConf(), saved());
    puzzle.open();
    if (puzzle.isSolved()) {
        giveSilently(magicConf().paraseRewardItemAt(puzzle.step()).parts());
        puzzle.finishStep();
        if (puzzle.isTrackFinished())
            giveSilently(magicConf().paraseRewardItemAt(MagicConf::grandStep).parts());
    }
    DaysRuntime::endRound(ignored);
}

ALBaseEntry* MagicCtlRuntime::createEntry() { return vestra::keepForFrame(vestra::makeRef<MagicCtlEntry>()); }

void MagicCtlRuntime::showDetailPage(Done closed)
{
    userData->clicked(true); // The page may have opened by itself.
    ALBaseDetailPage::show<MagicCtlDetailPage>(this, std::move(closed));
}

void MagicCtlRuntime::showCooldown4Failure(const Done& closed)
{
    showUntilClosed(delegate->getActivityScene(), conf->getPageResName("failurePage"), {}, 0, closed);
}

MagicCauldronSystem* MagicCauldronSystem::create(const char* path)
{
    return assemble<MagicCauldronSystem, MagicCtlRuntime, MagicConf, MagicUserData>(path);
}

void MagicCauldronSystem::addMagicCount(int count) { runtime->userData->someResourcesGot(count); }

void MagicCauldronSystem::claimReward(const RewardPairs& bought, Done done)
{
    runtime->showClaimPage(runtime->conf->getPageResName("rewardPageForPromote"), bought, std::move(done));
}

}
