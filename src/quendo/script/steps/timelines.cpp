// Script steps on the timelines of scene files.

#include "src/quendo/script/kiv_tressil_tree.h"

using quendo::KIVAnimationManager;
using vestra::Weak;

namespace kiv {

namespace {

// Turns the two ways a timeline can end into a status: played to the end is Success, stopped
// before that is Failure.
struct TimelineListener : quendo::KIVAnimationManagerDelegate {
    void completedAnimationSequenceNamed(const char*, int, int) override { end(tressil::Success); }
    void stopAnimationSequenceNamed(const char*, int, int) override { end(tressil::Failure); }
    // The callback is moved out before it is called, so a second event finds done empty and tells
    // nothing, and the call does not depend on this object still being there.
    void end(Status status)
    {
        if (const Ended tell = std::exchange(done, {})) // which may be the end of this listener
            tell(status);
    }
    Ended done;
};

}

void KivTressilTree::runTimeline(const Form& form, const File& file, const Text& timeline)
{
    // The error of this search is dropped on purpose of the flow below: a missing manager leaves
    // player null, and start then ends with Failure.
    ZappetErrorInfo unreported;
    ZappetKivManager* owner = managerOf(file, unreported);
    KIVAnimationManager* player = owner ? owner->getKIVAnimationManager() : nullptr;
    // Shared because the player gets just a raw pointer; the lambda given to begin holds a
    // reference too, so the listener can outlive this method.
    const auto listener = std::make_shared<TimelineListener>();

    auto start = [&](const Ended& done) {
        const std::optional<int> number = quendo::timelineNumber(timeline);
        if (!player || !number || !player->getSequence(*number)) {
            done(tressil::Failure);
            return;
        }
        // Set before the timeline is started, so that an end announced during the start still
        // reaches the script.
        listener->done = done;
        player->runAnimationsWithListen(*number, listener.get());
    };
    // The player is held weakly, as it may be gone by the time the listener has to be removed.
    begin(form, start, [player = Weak<KIVAnimationManager>(player), listener] {
        if (player)
            player->removeListener(listener.get());
    });
}

void KivTressilTree::playTimeLine(const Text& blockId, const File& file, const Text& timeline)
{
    step(blockId, [&](auto& error) {
        if (ZappetKivManager* owner = managerOf(file, error))
            owner->playTimeLine(timeline);
    });
}

void KivTressilTree::playTimeLineWait(const Text& blockId, const File& file, const Text& timeline)
{
    step(blockId, [&](auto&) { runTimeline(waiting(), file, timeline); });
}

void KivTressilTree::playTimeLineWithCallBack(
    const Text& blockId, const File& file, const Text& timeline, const Text& callbackTree)
{
    step(blockId, [&](auto&) { runTimeline(thenRun(callbackTree), file, timeline); });
}

void KivTressilTree::stopTimeLine(const Text& blockId, const File& file)
{
    step(blockId, [&](auto& error) {
        if (ZappetKivManager* owner = managerOf(file, error))
            owner->getKIVAnimationManager()->stopAllNodeAction();
    });
}

}
