// Leads a new player through the spin page. What it talks about is lifted above its shade, and put back afterwards.
#pragma once

#include "src/activity_lib/pages/activity_page.h"

namespace actlib {

class SpinGuide {
public:
    enum class Step { spinButton, reels, track, dogCoins, rewardTimes };

    struct Actions {
        Done payOut, showRewardList, finish;
    };

    ScriptTable answers(); // Rows for the spin page's table.
    void show(vestra::Node* parent, const std::string& file, int dogCoins, const Actions& actions);

    bool isAt(Step asked) const { return scene && step == asked; }
    void hide() const { scene.run("隐藏自己"); } // It still stops touches.
    void updateGuideStep();

private:
    struct Lifted {
        vestra::Weak<vestra::Node> node, home;

        void liftOnto(vestra::Node* parent);
        void putBack();
    };

    void showStep() const;

    ScriptScene scene;
    Step step = Step::spinButton;
    Lifted spinRoot, scrollBar;
};

}
