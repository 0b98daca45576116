// The list of the lives that members have given, each with a button that collects it.
#pragma once

#include "src/guild/pages/page_host.h"
#include "src/guild/screen/row_list.h"

namespace guild {

class CollectPopup {
public:
    CollectPopup(PageHost& host, std::function<void()> onCollected) : host(host), onCollected(std::move(onCollected)) { }

    void open();
    void refresh() const; // After the received lives have changed.

private:
    void _createOneEnergyHelp(vestra::Node* cell, size_t row);
    void collect(const std::string& eventId);
    void showCounts() const;
    OthersHelpInfo* findHelp(const std::string& eventId) const;

    PageHost& host;
    const std::function<void()> onCollected;
    Page page;
    RowList list;
};

}
