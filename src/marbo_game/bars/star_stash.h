// The star bar. Its total changes at once; the number on it follows when the last star of a burst has landed.
#pragma once

#include "src/marbo_game/bars/stash.h"

namespace z5 {

class StarStash : public Stash {
public:
    static int burstSizeFor(int comboCount);

    void setMultiplier(int factor) { multiplier = factor; }
    void collect(vestra::Vec2 position, int stars, int comboCount); // a negative number only shows the total
    void addStar(int stars); // times the multiplier; shows nothing
    void hardAddStar(int stars);
    void triggerEffect();

private:
    void build() override;
    void tearDown() override;
    void launchStar(vestra::Vec2 start, int burst);
    void onStarLanded(const std::string& name, int burst);
    void showTotal() const;

    int multiplier = 1;
    int burstSerial = 0, burstSize = 0, launched = 0; // of the latest burst
    std::map<int, int> landed; // by burst
    std::map<std::string, kivutils::ScriptScene> flights; // by node name
};

}
