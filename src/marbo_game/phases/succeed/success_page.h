// The page on which a win is settled. It shows the stars, the way to the next chest and the multiplier slider, and lets
// coins fly. What its buttons do is decided by the SucceedSystem.
#pragma once

#include "src/kivutils/script_scene.h"
#include "src/marbo_game/phases/succeed/succeed_delegate.h"
#include "src/marbo_game/phases/succeed/succeed_rules.h"

namespace z5 {

std::string convTimeToStr(int seconds); // The seconds are not padded: 65 is "1:5".

class SuccessPage {
public:
    static constexpr float fadeSeconds = 0.2f;

    explicit SuccessPage(SucceedDelegate& delegate) : delegate(delegate) { }

    // With `leadsHome` the button says "continue" instead of naming the next level.
    void open(vestra::Node* parent, int wonLevel, bool leadsHome, kivutils::ScriptTable buttons);
    void close();
    void closeAfter(float seconds, Done beforeClosing);

    void openChest();
    vestra::Vec2 buttonPosition() const; // In the world.

    void stopPointer();
    int multiplier() const { return zoneMultiplier; }

    void createCoinCollectAni(int amount, bool atAdButton);
    void createCoinFlyAni(int amount, vestra::Vec2 target, Done onArrival);
    void createNotify(); // Says that there is no video.

private:
    std::string chooseFile() const;
    kivutils::ScriptTable bindings();
    kivutils::ScriptTable embeddedScenes(bool leadsHome);
    void fillStars(const kivutils::ScriptScene& scene);
    void createStarCollectAni();
    void checkSlider();
    void showAmounts();

    SucceedDelegate& delegate;
    int level = 0;
    int zoneMultiplier = outerMultiplier; // It keeps its value from one win to the next.
    std::string file;

    kivutils::ScriptScene page, stars, progressBar, chest, slider, coinAmount, buttonGroup; // All but the first are embedded.
    kivutils::ScriptScene starFlight, coinCollect, coinFlight, notice;
    vestra::Weak<vestra::Node> parent, pointer, coinNode, starStart, starEnd, finishCoinAnchor, adCoinAnchor;
    std::array<vestra::Weak<vestra::Node>, 4> boundaries;
};

}
