/*
 * Adds an input and buttons for trying out a team event to the developers' overlay, and picks
 * guild members to receive trial points. The buttons all go through addButtonAt, which places them
 * and ties their callbacks to the panel's lifetime. forOtherMembers builds on shuffledMembers and
 * leaves out the player's own id.
 */
#include "src/guild/team_event/event_debug_panel.h"

#include "platform/engine/widget/edit_box.h"
#include "src/guild/core/dorl_func.h"
#include "src/guild/data/data_manager.h"
#include "src/guild/data/players_manager.h"
#include "src/guild/data/team_battle_manager.h"
#include "src/kiv_core/text.h"

namespace guild {

using zaroz::LibDebug;

void EventDebugPanel::addPointsInput(const std::string& title, float inputHeight, float buttonHeight)
{
    const vestra::Weak<vestra::EditBox> input
        = LibDebug::getInstance()->addDebugInput("公会", event.popupNode()->getParent(), { 0, inputHeight }, { 0, 0.5F }, "10");
    // The text is read anew at each call, so the button's title and its action follow what is
    // typed. The input is held weakly: once it is gone, the points are 0.
    const auto points = [input] { return input ? kivcore::leadingInt(input->getText()) : 0; };
    addButtonAt(
        { 0, buttonHeight }, [=](vestra::ControlButton*) { return title + std::to_string(points()); },
        [this, points] { event.collect(points()); });
}

void EventDebugPanel::addInfoButton(const std::string& title, float height)
{
    addButtonAt({ 0, height }, title, [this] { LibDebug::getInstance()->visualLog(event.getDebugInfo()); });
}

void EventDebugPanel::addButton(float height, LibDebug::Title title, std::function<void()> action)
{
    addButtonAt({ 100, height }, std::move(title), std::move(action));
}

std::vector<std::string> EventDebugPanel::shuffledMembers() const
{
    PlayersManager& players = *event.data.playersMgr();
    std::vector<std::string> members;
    for (const std::string& userId : players.guildMemberIds) {
        // Each member that passes goes to a random place among those already taken, so the list
        // needs no shuffle afterwards.
        if (players.getPlayer(userId)->level >= event.data.teamBattleMgr()->battleRequirement1)
            members.insert(members.begin() + DorlFunc::getRandomInt(0, static_cast<int>(members.size())), userId);
    }
    return members;
}

void EventDebugPanel::forOtherMembers(const std::function<void(const std::string&, int)>& givePoints) const
{
    for (const std::string& userId : shuffledMembers()) {
        if (userId != event.data.getSelfData()->user_id)
            givePoints(userId, DorlFunc::getRandomInt(500, 1000));
    }
}

void EventDebugPanel::addButtonAt(vestra::Vec2 percent, LibDebug::Title title, std::function<void()> action)
{
    // The horizontal percentage also gives the anchor: 0 puts the button's left edge at the left,
    // 100 gives anchor 1 and puts its right edge at the right.
    LibDebug::getInstance()->addClickButton("公会", event.popupNode()->getParent(), percent, { percent.x / 100, 0.5F },
        life.guard(std::move(action)), life.guard(std::move(title)));
}

}
