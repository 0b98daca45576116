/*
 * Runs the guide as a row of stages, from placing potions to the farewell, in a popup with a
 * shade. At first the pool and the first shelf are lifted above the shade. The failed attempt puts
 * them back, and from then on taps move the guide forward. updateGuideStep() is the one place
 * where the stage changes.
 */
#include "src/activity_lib/cauldron/views/first_brew_guide.h"

#include "src/activity_lib/cauldron/views/puzzle_page.h"
#include "src/activity_lib/pages/effects.h"
#include "src/kivutils/node_helpers.h"

namespace actlib {

void FirstBrewGuide::newUserGuide(MagicBottleStepInfo* firstShelf, vestra::Node* poolArea)
{
    const auto showList = [this] {
        if (step != rewardList)
            return;
        page.showRewardList();
        updateGuideStep();
    };
    scene = page.openPopup("newUserPage", 1000,
        {
            { "点击按钮", [this] { onButtonTapped(); } },
            { "点击进度条按钮", showList },
            { "绑定架子父节点", &overShade },
            { "绑定lbResGot1", &tokenLabels[0] },
            { "绑定lbResGot2", &tokenLabels[1] },
        });
    shelf = firstShelf;
    pool = poolArea;
    // Remembered before the pool is moved, since onAttemptFailed() has to put it back there.
    poolParent = poolArea ? poolArea->getParent() : nullptr;
    scene.set("P-guideStep", step);
    scene.run("播放时间线");
    showTokens();
    changeNodeParent(poolArea, overShade.get());
    changeNodeParent(firstShelf->getShelfLayer(), overShade.get());
    // A second shelf means that the first attempt already has its verdict, so the placing stage is
    // passed at once.
    if (page.puzzle().getOperates().size() > 1)
        onAttemptFailed();
}

void FirstBrewGuide::onBottlePlaced(int poolIndex) const
{
    scene.set("P-bottleIndex", poolIndex);
    scene.run("隐藏文字");
}

void FirstBrewGuide::onAttemptFailed()
{
    // The page reports every failed attempt, with or without a guide; just the one that ends the
    // placing stage counts.
    if (!scene || !shelf || step != placing)
        return;
    changeNodeParent(pool.get(), poolParent.get());
    changeNodeParent(shelf->getShelfLayer(), shelf.get());
    centreInParent(shelf->getShelfLayer());
    updateGuideStep();
    // Until this has run, the button does nothing in this stage. Otherwise the wrong potions could
    // be raised first and the right ones on top of them later.
    page.after(0.7F, "SCH_newUserGuideUporder", [this] {
        shelf->upOrder(true, overShade.get());
        isHighlightDone = true;
    });
}

void FirstBrewGuide::showTokens() const
{
    for (const auto& label : tokenLabels)
        kivutils::setKivLabelOrLabelString(label.get(), std::to_string(page.puzzle().tokens()));
}

void FirstBrewGuide::updateGuideStep()
{
    // Undone while the stage is still the old one. From rightPotion (1) a call raises the wrong
    // potions at 2; the next call lowers them and goes on to 3.
    if (step == wrongPotions)
        shelf->recoverOrder();
    scene.set("P-guideStep", ++step);
    scene.run("播放时间线");
    if (step == wrongPotions)
        shelf->upOrder(false, overShade.get());
}

void FirstBrewGuide::onButtonTapped()
{
    if (step == farewell) {
        // Until this last tap, the saved data keeps counting the player as new.
        page.magic().saved().setIsNewUser(false);
        scene.close();
    } else if (step == wrongPotions || (step == rightPotion && isHighlightDone)) {
        updateGuideStep();
    }
}

}
