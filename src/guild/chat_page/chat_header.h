// The head of the chat page. It shows the guild's title, or the player's counters while a reward flies into them.
#pragma once

#include "src/guild/pages/page_host.h"

namespace guild {

class ChatHeader {
public:
    ChatHeader(PageHost& host, const ScriptScene& page) : host(host), page(page) { }

    ScriptTable nodes(); // The rows by which the page hands over the three bars.
    void reset();

    // These grant a reward and show it arriving. The start is a position on the screen.
    void collectCoins(int coins, vestra::Vec2 start);
    void collectUnlimitedLives(int minutes, vestra::Vec2 start);

    void _showCollectCoinAni() const;
    void _showCollectLifeAni() const;

private:
    void _showChatStateBar();
    void _showChatTitleBar();
    void fillLifeBar() const;
    void rewardHasLanded();

    PageHost& host;
    const ScriptScene& page;
    ScriptScene coinBar, lifeBar, starBar;
    bool isStateBarShown = false;
    int collectAniCount = 0; // Rewards that have not landed yet.
};

vestra::Vec2 centreOnScreen(const vestra::Node* node); // Zero for null.

}
