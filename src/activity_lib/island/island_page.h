// The current step of the island track and the five after it. When one is taken, the others slide up and a new one follows.
#pragma once

#include "src/activity_lib/island/island_panel.h"
#include "src/activity_lib/pages/base_detail_page.h"

namespace actlib {

class IslandCtlDetailPage : public ALBaseDetailPage {
public:
    void closed() override;

private:
    using Panel = IslandCtlRewardPanel;

    ScriptTable answers() override;
    void initZappetVars() override { }
    int secondsLeftToShow() const;

    void addPanel(vestra::Node* slot, int step);
    void claim(Panel& panel);
    void changdeCurrentStep();
    void generateNewPanel(int step);

    void showScreenTip(Panel& panel);
    void showStoppedNotice();
    void hideBoxTip();
    void removeNotices();
    IslandCtlRuntime& island() const { return static_cast<IslandCtlRuntime&>(*runtime); }

    vestra::RefVector<Panel> panels; // The current step comes first.
    std::vector<vestra::Weak<vestra::Node>> slots;
    vestra::Weak<vestra::Node> screenHint;
    ScriptScene stoppedNotice;
    bool isMoving = false; // From a claim until the panels stand still again, and while the page leaves. It takes no taps.
};

}
