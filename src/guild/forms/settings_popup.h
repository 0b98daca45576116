// The popup in which a leader changes the guild's description and who may join.
#pragma once

#include "src/guild/forms/entry_terms.h"
#include "src/guild/input/social_edit_box_delegate.h"

namespace guild {

class SettingsPopup {
public:
    explicit SettingsPopup(PageHost& host);

    void open();
    void dismiss() const { popup.dismiss(); }

    PageHost::Action onSaved;

private:
    void save();

    PageHost& host;
    Page popup;
    EntryTerms terms;
    SocialEditBoxDelegate description;
};

}
