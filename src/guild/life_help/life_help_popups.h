// The two ways into the popups for lives. Each fetches the lives that members have given, and opens even if that fails.
#pragma once

#include "src/guild/life_help/collect_popup.h"
#include "src/guild/life_help/refill_popup.h"

namespace guild {

class LifeHelpPopups {
public:
    explicit LifeHelpPopups(PageHost& host) : host(host) { }

    void _refillEnergy();
    void _refillEnergyList();

    bool isInGameRefill = false;

private:
    void fetchThen(const std::function<void()>& open);

    PageHost& host;
    CollectPopup collectPopup { host, [this] { refillPopup.refresh(); } };
    RefillPopup refillPopup { host, [this] { collectPopup.open(); } };
};

}
