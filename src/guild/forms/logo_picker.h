// The popup with the logos that a new guild can have.
#pragma once

#include "src/guild/screen/page.h"
#include "src/guild/screen/row_list.h"

namespace guild {

class LogoPicker {
public:
    void open(vestra::Node* parent, std::function<void(int logoId)> whenPicked);

private:
    void fillRow(vestra::Node* cell, int firstLogoId);
    void fillSlot(vestra::Node* icon, int logoId);

    std::function<void(int)> onPicked;
    RowList rows;
    Page popup;
};

}
