// The two ways to a name. The first name is typed and sent; a later one is typed, perhaps repeated, confirmed and sent.
#pragma once

#include "src/guild/profile_pages/name_entry_popup.h"

namespace guild {

class NamePopups {
public:
    explicit NamePopups(ProfileHost& host) : host(host) { }

    void openCreate();
    void openRename();
    void openRepeat();
    void openConfirm();

    std::function<void()> onCreated;
    std::function<void()> onRenameOver; // The player has given up, or the server has answered.

private:
    void create();
    void continueRename();
    void compareRepeat();
    void rename();

    ProfileHost& host;
    NameEntryPopup creation { host }, renaming { host }, repetition { host };
    Page confirmation;
    std::string newName;
};

}
