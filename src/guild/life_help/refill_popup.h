// Offers more lives: all of them for coins, or those that members have given.
#pragma once

#include "src/guild/pages/page_host.h"

namespace guild {

class RefillPopup {
public:
    // Outside a level its button for free lives opens their list. In a level it collects them at once.
    enum class Place { Home, Level };

    RefillPopup(PageHost& host, std::function<void()> openList) : host(host), openList(std::move(openList)) { }

    void open(Place place);
    void refresh() const;

private:
    bool tick() const;
    void buyWithCoins() const;
    void collectAtOnce();

    PageHost& host;
    const std::function<void()> openList;
    Page page;
};

}
