// The form with which a player founds a guild, for coins.
#pragma once

#include "src/guild/forms/entry_terms.h"
#include "src/guild/forms/logo_picker.h"
#include "src/guild/input/social_edit_box_delegate.h"

namespace guild {

inline constexpr int longestGuildDescription = 2000; // Bytes.

class CreateForm {
public:
    explicit CreateForm(PageHost& host);

    void _openCreateGuildPopup(vestra::Node* root); // The root of the embedded scene.
    void reset(); // The logo and the terms; what was typed stays.

    PageHost::Action onCreated;

private:
    void _refreshSelectedLogoIndex(int chosen);
    const char* objection() const; // The key of a notice, or null.
    void create();
    void payAndEnter();

    PageHost& host;
    ScriptScene scene;
    EntryTerms terms;
    SocialEditBoxDelegate name, description;
    LogoPicker logoPicker;
    vestra::Weak<vestra::Node> icon;
    int logoId = 0;
};

}
