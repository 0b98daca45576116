// Owns the profile's pages and leads from one to the next. It also shows the player's face on the home page.
#pragma once

#include "src/guild/profile_pages/appearance_popup.h"
#include "src/guild/profile_pages/name_popups.h"
#include "src/guild/profile_pages/profile_page.h"

namespace guild {

class PersonalProfileUI : public ProfileHost {
public:
    PersonalProfileUI(PersonalData& data, PersonalFunc& func, PersonalDelegateCenter& delegateCenter);

    void createPersonalEntrance();
    void destoryPersonalEntrance();
    void openGuidancePage();

    void openConfigPage();
    void openOthersConfigProcess(const std::string& uid); // Fetches the profile first.
    void openOthersConfigPage(const PersonalConfig& player);
    void closePersonalConfig();

    void openConfigEditPopup() { appearance.open(); }
    void openConfigEditPopupByLoadingData();
    void openConfigEditConfirmPopup() { appearance.openSaveQuestion(); }

    void openNameCreatePopupOrConfigPage();
    void openNameCreatePopup() { names.openCreate(); }
    void openNameEditPopup() { names.openRename(); }
    void openNameEditPopupTwice() { names.openRepeat(); }
    void openNameEditConfirmPopup() { names.openConfirm(); }

    void refreshAllAvatar();
    void removeGeneralNotify() { overlays.hideNotice(); }

    vestra::Weak<vestra::Node> entranceParent;

private:
    void onEntranceTapped();
    void onGuidanceTapped();
    void onLooksSaved();
    void onRenameOver();

    Page entrance, guidance;
    ProfilePage selfPage { *this }, othersPage { *this };
    AppearancePopup appearance { *this };
    NamePopups names { *this };
};

}
