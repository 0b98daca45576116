// Connects the settings with the sound engine's switches, the guild and the SDK's privacy page.
#pragma once

#include "src/marbo_proj/features/features.h"
#include "src/marbo_proj/features/module.h"
#include "src/marbo_proj/settings/setting_system.h"

namespace z5 {

// Both a module of the game and the host of its own SettingSystem. The delegate base is private,
// so outside code cannot use the adapter as a SettingDelegate. setPosNodes() has to come before
// the first change to the home tab, because the button and the music scene are opened under those
// nodes.
class z5SettingAdapter : public z5Module, private SettingDelegate {
public:
    void setUp() override;
    void setPosNodes(const z5PosNodes& nodes) override { settings.setNodes(nodes.home.settingsButton, nodes.navigator.popups); }
    void onTabChange(z5NavTabType from, z5NavTabType to) override;

private:
    bool getMusicEnable() override;
    void setMusicEnable(bool on) override;
    bool getSoundEffectEnable() override;
    void setSoundEffectEnable(bool on) override;
    bool getVibrateEnable() override;
    void setVibrateEnable(bool on) override;

    bool isInGuild() override { return guild().isInGuild(); }
    bool isCanChangeUserName() override { return guild().isCanChangeUserName(); }
    bool isChatOn() override { return guild().isChatOn(); }
    void onClickChangeName() override { guild().showChangeNameView(); }
    void onClickChat() override { guild().changeChatMode(); }
    void onClickLeaveTeam() override { guild().showLeaveTeamView(); }
    void onClickSearchTeam() override { guild().showSearchTeamView(); }

    bool isPraivecyVisible() override;
    void showPrivacy() override;

    // Looks the feature up at each call, so no reference to it is held.
    static IGuildFeature& guild() { return feature<IGuildFeature>(); }

    // Receives the adapter while that is still being constructed, which works because the
    // constructor of SettingSystem only stores the reference.
    SettingSystem settings { *this };
};

}
