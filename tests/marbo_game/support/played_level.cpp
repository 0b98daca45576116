/*
 * Plays a level with its real phases through taps at world positions on a phone-sized stage, and
 * lets time pass after a tap so that it can take effect.
 */
#include "tests/marbo_game/support/played_level.h"

#include "src/kivutils/node_parent.h"
#include "src/tullo/play/game_controller.h"

namespace z5 {

PlayedLevel::PlayedLevel()
{
    installScripts();
    useScreen(Screen::phone);
    for (vestra::Node* node : { static_cast<vestra::Node*>(scene), nodes.rootNode.get(), nodes.outerPanelNode.get() })
        node->setContentSize(Screen::phone.size);
    nodes.startButtonNode->setPosition(540, 400);
    settings.winStreakOpenLevel = INT_MAX;
}

PlayedLevel::~PlayedLevel() { useStageScreen(); }

void PlayedLevel::enter(int level, int group)
{
    // Only the first call launches, so a group given to a later one has no effect.
    if (!system) {
        joinGroup(group);
        launch(createPhases());
    }
    system->setLevelID(level);
    system->enterGameDirectly();
    pass(1.5F);
}

void PlayedLevel::tapBottle(int id)
{
    const vestra::Node* bottle = board().getSortController()->getController(id)->getView();
    tap(bottle->convertToWorldSpace({ 60, 220 }));
    pass(0.1F);
}

void PlayedLevel::tapBooster(ItemType type)
{
    // Buttons are numbered from 1 and the list from 0; at() throws if there is no such button.
    tap(kivutils::worldPosition(control().getView().getPosNodes(nodes).boosterButtons.at(boosterOf(type).button - 1).get()));
    pass(1);
}

}
