// One of the editor's three grids: avatars, frames or themes. A tap changes the selection in the player's config.
#pragma once

#include "src/guild/profile/personal_data.h"
#include "src/guild/screen/page.h"
#include "src/guild/screen/row_list.h"

namespace guild {

// All in which the three grids differ.
struct ChoiceKind {
    const char* area;
    const char* rowFile;
    const char* indexVariable;
    const char* markFunction;
    const char* showFunction;
    const char* tap;
    int PersonalConfig::*selected;
    int (PersonalData::*count)() const;
    void (*paint)(const ScriptScene& cell, int index, const PersonalConfig& own);

    static const ChoiceKind avatars, frames, themes;
};

class ChoiceList {
public:
    ChoiceList(const ChoiceKind& kind, PersonalData& data, std::function<void()> onChosen);

    void show(vestra::Node* area, vestra::Node* top, vestra::Node* bottom);
    void refresh() const;

    const ChoiceKind& kind;

private:
    void fillRow(vestra::Node* parent, int first);
    void fillCell(vestra::Node* node, int index);
    void paint(int index) const;

    PersonalData& data;
    std::function<void()> onChosen;
    RowList rows;
    std::vector<ScriptScene> cells; // One for each choice; empty while its row is out of view.
};

}
