// The editor for avatar, frame and theme, and its question whether to save what was chosen.
#pragma once

#include "src/guild/profile_pages/choice_list.h"
#include "src/guild/profile_pages/profile_host.h"

namespace guild {

class AppearancePopup {
public:
    explicit AppearancePopup(ProfileHost& host);

    void open();
    void openSaveQuestion();
    void refreshName() const;
    bool isOpen() const { return static_cast<bool>(editor); }

    std::function<void()> onRename;
    std::function<void()> onLooksChanged; // On this device, whatever the server will say.
    std::function<void()> onSaved; // By the editor's own button, and confirmed by the server.

private:
    void showSelection() const;
    void leave();
    void save(std::function<void()> then);

    ProfileHost& host;
    std::vector<ChoiceList> lists;
    Page editor, question;
    ScriptScene preview;
    vestra::Weak<vestra::Node> listTopMarker, listBottomMarker;
};

}
