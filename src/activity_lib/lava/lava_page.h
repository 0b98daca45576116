// The page of the lava race. A few figures stand for the crowd; when the race has moved on since the page was last seen, they
// jump to the next pillar or fall. A won race ends here with its prize, and a lost one when the page closes.
#pragma once

#include "src/activity_lib/lava/lava_system.h"
#include "src/activity_lib/pages/base_detail_page.h"

namespace actlib {

class LavaCtlDetailPage : public ALBaseDetailPage {
public:
    void closed() override;
    void doWhileTimeOut() override;

private:
    using Places = std::vector<vestra::Weak<vestra::Node>>;

    ScriptTable answers() override;
    void initZappetVars() override;
    void doAfterDisplayed() override;

    float showPlayersAtStage(int count, bool withPlayer); // Gives the seconds until the figures have appeared.
    void addFigure(int pictureId, bool isPlayer, bool falls);
    void advance();
    void jump2NextStage(int jumper);
    void checkAndDropFailedPlayer();
    void refreshNums(int stage, int players);
    void finishShow();
    void claimReward();
    void payPrize(int share);

    Places& standsOf(int stage); // The lowest first.
    int playersHere() const;
    LavaCtlRuntime& lava() const { return static_cast<LavaCtlRuntime&>(*runtime); }

    std::map<int, Places> stands; // Stage 0 is the start.
    Places dropPoints;
    vestra::Weak<vestra::Node> stageLabel, playersLabel, bottomButton, coinIcon;
    std::vector<ScriptScene> figures; // The player's comes first.
    ScriptScene settlement;
    int shownStage = 0, survivors = 0, landed = 0;
    bool hasMovedOn = false;
};

}
