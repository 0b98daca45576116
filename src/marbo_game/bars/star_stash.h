// The star bar. Its total changes at once; the number on it follows when the last star of a burst has landed.
#pragma once

#include "src/marbo_game/bars/stash.h"

namespace z5 {

class StarStash : public Stash {
public:
    static int burstSizeFor(int comboCount);

    // Before the bar is created. The factors hold for the whole level, also when a period of the booster ends meanwhile. The
    // activities apply their bonus to what they are told, so collected stars are multiplied only by the booster's factor.
    void setFactors(int ofBooster, int ofActivities) { boosterFactor = ofBooster, multiplier = ofBooster * ofActivities; }
    int getBoosterFactor() const { return boosterFactor; }
    void collect(vestra::Vec2 position, int stars, int comboCount); // a negative number only shows the total
    void addStar(int stars); // times both factors; shows nothing
    void hardAddStar(int stars);
    void triggerEffect();

private:
    void build() override;
    void tearDown() override;
    void launchStar(vestra::Vec2 start, int burst);
    void onStarLanded(const std::string& name, int burst);
    void showTotal() const;

    int boosterFactor = 1, multiplier = 1;
    int burstSerial = 0, burstSize = 0, launched = 0; // of the latest burst
    std::map<int, int> landed; // by burst
    std::map<std::string, kivutils::ScriptScene> flights; // by node name
};

}
