// The button with which the player asks the guild for lives. Between two requests it counts down.
#pragma once

#include "src/guild/pages/page_host.h"

namespace guild {

class RequestButton {
public:
    explicit RequestButton(PageHost& host) : host(host) { }

    void _editGuildRequestEnergyButton(vestra::Node* node);
    void _refreshRequestEnergyButton();
    void checkStatus(PageHost::Refusal refusal); // Asks the server whether the player may ask.

private:
    bool tick();
    void pressed();
    void _sendEnergyRequest();

    PageHost& host;
    ScriptScene button;
};

}
