// The popup with the logos that a new guild can have.
#pragma once

#include "src/guild/screen/page.h"
#include "src/guild/screen/row_list.h"

namespace guild {

class LogoPicker {
public:
    void _openGuildLogoChoicePopup(vestra::Node* parent, std::function<void(int logoId)> whenPicked);

private:
    void _editGuildChooseLogoRow(vestra::Node* cell, int firstLogoId);
    void _editGuildChooseLogo(vestra::Node* icon, int logoId);

    std::function<void(int)> onPicked;
    RowList rows;
    Page popup;
};

}
