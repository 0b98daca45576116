// Which animations play, and how far they are.
#pragma once

#include "platform/skeleton/skeleton.h"

#include <deque>
#include <functional>

namespace skeleton {

class AnimationState;

// One start of an animation. Stays readable, and its time runs on, until its node builds anew or dies.
class TrackEntry {
public:
    using Listener = std::function<void(TrackEntry*)>;

    const std::string& getName() const;
    bool isLoop() const { return loop; }
    float getAnimationStart() const { return 0; }
    float getAnimationEnd() const; // seconds
    float getTrackTime() const; // runs on past the end
    void setTrackTime(float seconds);
    void setStartListener(Listener listener) { onStart = std::move(listener); }
    void setCompleteListener(Listener listener) { onComplete = std::move(listener); } // a loop: at every pass

private:
    friend class AnimationState;
    int getPasses() const;
    float getShownTime() const;

    const AnimationState* state = nullptr;
    const Animation* animation = nullptr; // null: the empty one
    bool loop = false;
    double origin = 0; // when its time was 0
    float startAt = 0; // while it waits: the track time of the entry before it
    Listener onStart, onComplete;
    bool startIsTold = false;
    float toldUntil = -1; // events
    int toldPasses = 0;
};

class AnimationState {
public:
    explicit AnimationState(std::shared_ptr<const SkeletonData> data) : data(std::move(data)) { }
    AnimationState(const AnimationState&) = delete;

    // Null, and nothing changed, for an unknown name.
    TrackEntry* setAnimation(int track, const std::string& name, bool loop);
    TrackEntry* addAnimation(int track, const std::string& name, bool loop, float delay);
    void setEmptyAnimation(int track);
    void setEmptyAnimations();
    void clearTrack(int track);
    void clearTracks();
    TrackEntry* getCurrent(int track) const; // null when nothing plays

    using EventListener = std::function<void(const std::string& event)>;
    void setEventListener(EventListener listener) { onEvent = std::move(listener); }

    using Notice = std::function<void()>;
    std::vector<Notice> advance(float dt); // gives what is to be told
    void apply(Skeleton& skeleton);

private:
    friend class TrackEntry;
    struct Track {
        TrackEntry* current = nullptr;
        std::deque<TrackEntry*> waiting;
        bool isNew = false; // the current one has not shown yet
        const Animation* applied = nullptr; // what the pose still shows, also when the track is cleared
        float appliedTime = -1;
    };

    TrackEntry* makeEntry(const Animation* animation, bool loop);
    void start(Track& track, TrackEntry* entry, double origin);
    void collectNotices(TrackEntry& entry, std::vector<Notice>& notices) const;

    std::shared_ptr<const SkeletonData> data;
    std::map<int, Track> tracks;
    std::deque<TrackEntry> entries; // all there ever were
    double clock = 0;
    int seenResets = 0;
    EventListener onEvent;
};

}
