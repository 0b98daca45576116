/*
 * Plays animations on numbered tracks and writes them to a skeleton. An entry stores the moment it
 * began on a common clock, so moving that clock once moves every track. advance() does this, lets
 * waiting entries take over when they are due, and returns the news as functions for the caller to
 * run, so listeners can change the tracks without disturbing the loop. apply() then undoes what
 * replaced animations had set and poses the skeleton for the current ones.
 */
#include "platform/skeleton/animation_state.h"

#include <algorithm>
#include <cmath>

namespace skeleton {

// --- Entry ------------------------------------------------------------------------------------------------------------

const std::string& TrackEntry::getName() const
{
    static const std::string none;
    return animation ? animation->name : none;
}

float TrackEntry::getAnimationEnd() const { return animation ? animation->duration : 0; }
float TrackEntry::getTrackTime() const { return std::max(static_cast<float>(state->clock - origin), 0.f); }
// Moves the beginning instead of a counter: at clock 10, a time of 3 puts the origin at 7.
void TrackEntry::setTrackTime(float seconds) { origin = state->clock - seconds; }

int TrackEntry::getPasses() const
{
    const float end = getAnimationEnd(), time = getTrackTime();
    // Gives 0 or 1, as what does not repeat can end only once. An entry without an animation has
    // length 0 and counts as ended at once.
    if (!loop || end <= 0)
        return time >= end;
    // The cap keeps the number within an int when a very short animation has looped for long.
    return static_cast<int>(std::min(time / end, 1e9f));
}

// The moment of the animation that shows.
float TrackEntry::getShownTime() const
{
    const float end = getAnimationEnd(), time = getTrackTime();
    // A loop of length 1 shows 0.5 at time 2.5, while one that does not loop stays on its last
    // moment.
    return loop && end > 0 ? std::fmod(time, end) : std::min(time, end);
}

// --- What plays -------------------------------------------------------------------------------------------------------

TrackEntry* AnimationState::makeEntry(const Animation* animation, bool loop)
{
    // Tracks and notices keep pointers to entries, so an entry must not change its address while
    // they are in use.
    TrackEntry& entry = entries.emplace_back();
    entry.state = this;
    entry.animation = animation;
    entry.loop = loop;
    entry.origin = clock;
    return &entry;
}

void AnimationState::start(Track& track, TrackEntry* entry, double origin)
{
    entry->origin = origin;
    track.current = entry;
    track.isNew = true;
}

TrackEntry* AnimationState::setAnimation(int index, const std::string& name, bool loop)
{
    const Animation* animation = data->findAnimation(name);
    // An unknown name leaves the track as it was, with its waiting entries.
    if (!animation)
        return nullptr;
    Track& track = tracks[index];
    track.waiting.clear();
    start(track, makeEntry(animation, loop), clock);
    return track.current;
}

TrackEntry* AnimationState::addAnimation(int index, const std::string& name, bool loop, float delay)
{
    Track& track = tracks[index];
    const TrackEntry* before = track.waiting.empty() ? track.current : track.waiting.back();
    if (!before)
        return setAnimation(index, name, loop);
    const Animation* animation = data->findAnimation(name);
    if (!animation)
        return nullptr;

    TrackEntry* entry = makeEntry(animation, loop);
    const float end = before->getAnimationEnd();
    // An entry that still waits has not begun, so its time counts as 0.
    const float time = before == track.current ? before->getTrackTime() : 0;
    // Measured in the time of the entry before. A loop of length 2 at time 5 gives 2 * (2 + 1) =
    // 6, the end of the running pass. One of length 2 that ended and stands at 3 gives 3, so the
    // next is due at once.
    entry->startAt = before->loop && end > 0 ? end * (std::floor(time / end) + 1) : std::max(end, time);
    entry->startAt += delay;
    track.waiting.push_back(entry);
    return entry;
}

void AnimationState::setEmptyAnimation(int index)
{
    Track& track = tracks[index];
    track.waiting.clear();
    // An entry without an animation marks the track as new, so apply() takes back the old pose and
    // puts nothing in its place.
    start(track, makeEntry(nullptr, false), clock);
}

void AnimationState::setEmptyAnimations()
{
    for (auto& [index, track] : tracks)
        setEmptyAnimation(index);
}

void AnimationState::clearTrack(int index)
{
    Track& track = tracks[index];
    // Nothing is marked as new here, so a pose already applied stays on the skeleton until another
    // entry starts on the track.
    track.current = nullptr;
    track.waiting.clear();
}

void AnimationState::clearTracks()
{
    for (auto& [index, track] : tracks)
        clearTrack(index);
}

TrackEntry* AnimationState::getCurrent(int index) const
{
    const auto found = tracks.find(index);
    return found == tracks.end() ? nullptr : found->second.current;
}

// --- Time -------------------------------------------------------------------------------------------------------------

std::vector<AnimationState::Notice> AnimationState::advance(float dt)
{
    clock += dt;
    std::vector<Notice> notices;
    for (auto& [index, track] : tracks) {
        if (!track.current)
            continue;
        collectNotices(*track.current, notices);
        // A loop, since one long step may run through several waiting entries.
        while (!track.waiting.empty() && track.current->getTrackTime() >= track.waiting.front()->startAt) {
            TrackEntry* next = track.waiting.front();
            track.waiting.pop_front();
            // Starts at the moment it was due, not at the present clock. With an old origin of 0,
            // startAt 2 and the clock at 2.3, the new entry is 0.3 in already and no time is lost.
            start(track, next, track.current->origin + next->startAt);
            collectNotices(*next, notices);
        }
    }
    return notices;
}

void AnimationState::collectNotices(TrackEntry& entry, std::vector<Notice>& notices) const
{
    if (!entry.startIsTold && entry.onStart)
        notices.push_back([&entry, tell = entry.onStart] { tell(&entry); });
    entry.startIsTold = true;

    const float time = entry.getTrackTime();
    if (entry.animation && onEvent) {
        const float end = entry.getAnimationEnd(), thisPass = entry.loop && end > 0 ? std::floor(time / end) * end : 0;
        // Looks at the pass before as well, for a step across the seam. With length 1 and a step
        // from 0.9 to 1.2, the passes begin at 0 and 1, so events at 0.95 and 0.1 are both told.
        // In the first pass -1 marks that there is none before.
        const float lastPass = thisPass > 0 ? thisPass - end : -1; // more than two in one step are not told
        for (float pass : { lastPass, thisPass }) {
            for (const auto& event : entry.animation->events) {
                const float at = pass + event.time;
                // The lower bound is left out and the upper one included, so an event on the
                // border of two steps is told once.
                if (pass >= 0 && at > entry.toldUntil && at <= time)
                    notices.push_back([tell = onEvent, name = event.value] { tell(name); });
            }
        }
    }
    entry.toldUntil = time;

    const int passes = entry.getPasses();
    // At most one call per step, even if several passes have ended in it.
    if (passes > entry.toldPasses && entry.animation && entry.onComplete)
        notices.push_back([&entry, tell = entry.onComplete] { tell(&entry); });
    entry.toldPasses = passes;
}

void AnimationState::apply(Skeleton& skeleton)
{
    // All resets come before the first new pose, or the reset of one track could wipe out what
    // another has just applied.
    for (auto& [index, track] : tracks) {
        if (!track.isNew)
            continue;
        track.isNew = false;
        // No shown time is negative, so this forces the new entry to be applied even at time 0.
        track.appliedTime = -1;
        if (track.applied)
            skeleton.reset(*track.applied);
        track.applied = nullptr;
    }
    // A reset, from here or elsewhere, may have removed the poses of other tracks too, so all are
    // applied again even if their time stands still.
    const bool again = skeleton.getResetCount() != seenResets;
    seenResets = skeleton.getResetCount();
    for (auto& [index, track] : tracks) {
        if (!track.current || !track.current->animation)
            continue;
        const float time = track.current->getShownTime();
        if (time == track.appliedTime && !again)
            continue; // what code has changed since stays
        track.appliedTime = time;
        track.applied = track.current->animation;
        skeleton.apply(*track.applied, time);
    }
}

}
