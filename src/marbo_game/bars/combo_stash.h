// The combo bar. Every finished bottle raises the combo and opens a window of time in which the next one must follow.
#pragma once

#include "src/marbo_game/bars/star_stash.h"

namespace z5 {

struct ComboData {
    int combo = 0;
    float time = 0; // the window, in seconds
    float timeBuff = 0;
    std::string word; // that jumps up where the bottle stands
    int star = 0;
};

class ComboConfig {
public:
    bool init(const std::string& json); // false when it is no list; there are no entries then
    ComboData getDataByCombo(int combo) const; // the last entry for a count without one; an empty one without any

private:
    std::vector<ComboData> entries; // by rising count
};

class ComboStash : public Stash {
public:
    explicit ComboStash(StarStash& stars) : stars(stars) { }

    void collect(vestra::Vec2 position);

    // The window stands still while the level is paused or its time is frozen.
    void setPaused(bool paused) { isPaused = paused; }
    void onFreeze(float seconds);
    void onDefreeze();

private:
    void build() override;
    void tearDown() override;
    void tick();
    void showProgress() const;
    void showWord(const std::string& text, vestra::Vec2 position) const;

    StarStash& stars;
    ComboConfig config;
    kivutils::ScriptScene word, sound;
    float window = 0, remaining = 0; // in tenths of a second
    float frozenSeconds = 0;
    bool isPaused = false, isFrozen = false;
};

}
