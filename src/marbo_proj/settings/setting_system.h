// The settings button of the home page, its popup, and the music that plays outside levels. The host keeps every switch.
#pragma once

#include "platform/engine/object/callbacks.h"
#include "src/kivutils/script_scene.h"

namespace z5 {

// What the settings ask of the game around them. The destructor is protected and not virtual, so a
// host cannot be deleted through this type.
class SettingDelegate {
public:
    virtual bool getMusicEnable() = 0;
    virtual void setMusicEnable(bool on) = 0;
    virtual bool getSoundEffectEnable() = 0;
    virtual void setSoundEffectEnable(bool on) = 0;
    virtual bool getVibrateEnable() = 0;
    virtual void setVibrateEnable(bool on) = 0;

    virtual bool isInGuild() = 0;
    virtual bool isCanChangeUserName() = 0;
    virtual bool isChatOn() = 0;
    virtual void onClickChangeName() = 0;
    virtual void onClickChat() = 0;
    virtual void onClickLeaveTeam() = 0;
    virtual void onClickSearchTeam() = 0;

    virtual bool isPraivecyVisible() = 0;
    virtual void showPrivacy() = 0;

protected:
    ~SettingDelegate() = default;
};

// Keeps no switch itself. setNodes() comes first, then the entrance, whose button opens the popup.
class SettingSystem {
public:
    explicit SettingSystem(SettingDelegate& host) : host(host) { }
    void setNodes(vestra::Node* buttonParent, vestra::Node* windowParent);

    void initSettingEntrance(); // Also starts the music.
    void destorySettingEntrance(); // Also stops it.

    void showSetView();
    void refreshChatButton();
    void destorySetView();

private:
    kivutils::ScriptTable answers();
    void playBackgroundMusic();
    void stopBackgroundMusic();
    void setBackgroundMusicState(bool on) { tellMusic(on ? "音乐开" : "音乐关"); }
    void tellMusic(const char* event);

    // The host must outlive this object, as the script answers use it too.
    SettingDelegate& host;
    // Weak, because the scene owns these nodes and this object does not keep them alive.
    vestra::Weak<vestra::Node> entranceParent, popupParent;
    kivutils::ScriptScene button, music, popup;
};

}
