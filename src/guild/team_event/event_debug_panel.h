// A team event's controls in the developers' overlay.
#pragma once

#include "src/debug/lib_debug.h"
#include "src/guild/team_event/team_event_system.h"

namespace guild {

class EventDebugPanel {
public:
    explicit EventDebugPanel(TeamEventSystem& event) : event(event) { }

    // The heights are in percent of the screen.
    void addPointsInput(const std::string& title, float inputHeight, float buttonHeight);
    void addInfoButton(const std::string& title, float height);
    void addButton(float height, zaroz::LibDebug::Title title, std::function<void()> action); // At the right edge.

    // Of the members that were fetched last, those with the level for team events, in random order.
    std::vector<std::string> shuffledMembers() const;
    void forOtherMembers(const std::function<void(const std::string& userId, int points)>& givePoints) const;

    // For a call of the server's debug service, which answers on another thread.
    auto refreshOnReply() const
    {
        return [refresh = life.guardOnEngineThread([this] { event.createOrFillEntryButton(); })](auto&, auto&) { refresh(); };
    }

    ResultListeners listeners;
    vestra::Lifetime life;

private:
    void addButtonAt(vestra::Vec2 percent, zaroz::LibDebug::Title title, std::function<void()> action);

    TeamEventSystem& event;
};

}
