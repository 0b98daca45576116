#include "src/guild/profile_pages/personal_profile_ui.h"

#include "src/guild/profile/avatar_painter.h"
#include "src/zaroz/tools/lib_texture.h"

namespace guild {

PersonalProfileUI::PersonalProfileUI(PersonalData& data, PersonalFunc& func, PersonalDelegateCenter& delegateCenter)
    : ProfileHost(data, func, delegateCenter)
{
    appearance.onRename = [this] { openNameEditPopup(); };
    appearance.onLooksChanged = [this] { refreshAllAvatar(); };
    appearance.onSaved = [this] { onLooksSaved(); };
    names.onCreated = [this] { openConfigEditPopup(); };
    names.onRenameOver = [this] { onRenameOver(); };
}

// --- The face on the home page ----------------------------------------------------------------------------------------

void PersonalProfileUI::createPersonalEntrance()
{
    if (entrance)
        return;
    setPopupParent(nullptr);
    entrance.open(entranceParent ? entranceParent.get() : popupParent(), avatarSceneFile);
    if (!entrance)
        return;
    entrance.node()->setAnchorPoint({ 0.5F, 0.5F });
    paintAvatar(entrance.node(), own.avatar, own.frame, [this] { onEntranceTapped(); });
}

void PersonalProfileUI::destoryPersonalEntrance()
{
    entrance.close();
    _LibTexture.removeTexture("guild_personal_ui.plist", true);
}

void PersonalProfileUI::onEntranceTapped()
{
    func.reUploadNameAndAvatar();
    if (own.uidPending)
        own.uid = delegateCenter.data().getUserUID();
    setPopupParent(nullptr);
    openNameCreatePopupOrConfigPage();
}

void PersonalProfileUI::openGuidancePage()
{
    const auto showFace = [this](const ScriptCall& call) {
        const ScriptScene face = openPart(call.node, avatarSceneFile);
        paintAvatar(face.node(), own.avatar, own.frame);
    };
    guidance.open(popupParent(), "个人信息_新手引导.quendo",
        {
            { reportNodes, "头像位置", showFace },
            { "点击新手引导", [this] { onGuidanceTapped(); } },
        });
    guidance.run(reportNodes);
    guidance.run("展示页面");
}

void PersonalProfileUI::onGuidanceTapped()
{
    if (own.name.empty()) {
        own.firstCreate = false;
        openNameCreatePopup();
    } else {
        openConfigPage();
        PersonalConfig::finishPersonalGuidance();
    }
}

// --- Profiles ---------------------------------------------------------------------------------------------------------

void PersonalProfileUI::openConfigPage()
{
    othersPage.dismiss();
    func.initUserConfigByNet({ [this] { refreshAllAvatar(); } });
    selfPage.openOwn([this] { openConfigEditPopup(); });
}

void PersonalProfileUI::openOthersConfigProcess(const std::string& uid)
{
    overlays.hideLoading();
    if (uid == own.uid)
        return openConfigPage();
    closePersonalConfig();
    const PersonalCallbacks waiting = awaiting({});
    const auto show = [this, waiting](const PersonalConfig& player) {
        waiting.onSuccess();
        openOthersConfigPage(player);
    };
    func.initOthersByLubRank(uid, show, waiting.onFail);
}

void PersonalProfileUI::openOthersConfigPage(const PersonalConfig& player)
{
    selfPage.dismiss();
    othersPage.openOther(player);
}

void PersonalProfileUI::closePersonalConfig()
{
    selfPage.dismiss();
    othersPage.dismiss();
}

void PersonalProfileUI::refreshAllAvatar()
{
    selfPage.refreshOwn();
    appearance.refreshName();
    if (entrance)
        setAvatarPictures(entrance, own.avatar, own.frame);
}

// --- Editing ----------------------------------------------------------------------------------------------------------

void PersonalProfileUI::openConfigEditPopupByLoadingData()
{
    func.updateGameData(awaiting([this] { openConfigEditPopup(); }));
}

void PersonalProfileUI::onLooksSaved()
{
    if (!selfPage.isOpen())
        openConfigPage();
    delegateCenter.triggerChangePersonalAvatar();
}

void PersonalProfileUI::openNameCreatePopupOrConfigPage()
{
    if (!own.isFirstCreate())
        return openConfigPage();
    own.firstCreate = false;
    openNameCreatePopup();
}

// A player who has no face yet is led on to choose one.
void PersonalProfileUI::onRenameOver()
{
    if (!appearance.isOpen() && own.isFirstEditConfig())
        openConfigEditPopup();
    refreshAllAvatar();
}

}
