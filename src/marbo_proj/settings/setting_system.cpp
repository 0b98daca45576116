/*
 * Shows the settings button, its popup and the scene that controls the music outside levels. The
 * button's script call opens the popup, whose calls come back through the table of answers() and
 * change the switches at the host. Values reach a script through set() and take effect with the
 * run() that follows, so the order of the two matters.
 */
#include "src/marbo_proj/settings/setting_system.h"

#include "platform/engine/scene/node.h"
#include "src/marbo_game/ab_test/kiv_ab_test.h"
#include "src/marbo_game/common/scene_helpers.h"
#include "src/zaroz/tools/lib_texture.h"

using kivutils::ScriptScene;

namespace z5 {

namespace {

const char* switchState(bool on) { return on ? "开启" : "关闭"; }

// Players without click vibration get a layout that has no vibration button.
const char* settingsFile()
{
    return KivABTest::getInstance()->isClickVibration() ? "Z5P_设置模块_弹窗_游戏设置.quendo"
                                                        : "Z5P_设置模块_弹窗_游戏设置_删除震动按钮.quendo";
}

}

void SettingSystem::setNodes(vestra::Node* buttonParent, vestra::Node* windowParent)
{
    entranceParent = buttonParent;
    popupParent = windowParent;
}

void SettingSystem::initSettingEntrance()
{
    // Returning to the home tab comes here again; the existing button is kept and the music is not
    // started a second time.
    if (button)
        return;
    button
        = openCentred(entranceParent.get(), "Z5P_设置模块_按钮_设置.quendo", { { "设置页面进入", [this] { showSetView(); } } });
    playBackgroundMusic();
}

void SettingSystem::destorySettingEntrance()
{
    // The button closes before its sheet is removed, because a sheet that is still shown stays
    // loaded.
    button.close();
    _LibTexture.removeTexture("Z5P_设置模块_图片资源_入口.plist", true);
    stopBackgroundMusic();
}

void SettingSystem::showSetView()
{
    // The switches are read from the host at each opening, so the popup shows changes made
    // elsewhere since the last one.
    popup = ScriptScene::openOnce(popupParent.get(), settingsFile(), answers());
    popup.set("P-震动按钮状态", switchState(host.getVibrateEnable()));
    popup.set("P-音乐按钮状态", switchState(host.getMusicEnable()));
    popup.set("P-声音按钮状态", switchState(host.getSoundEffectEnable()));
    popup.set("P-是否展示隐私政策", host.isPraivecyVisible());
    if (KivABTest::getInstance()->getTemplateType() == 2) // This layout has no profile at all.
        popup.set("P-是否可修改名", "");
    else
        popup.set("P-是否可修改名", host.isCanChangeUserName());
    popup.set("P-是否有公会", host.isInGuild());
    // Depends on the template alone, unlike the value above, which tells whether the player is in
    // a guild now.
    popup.set("P-是否有公会页", KivABTest::getInstance()->getTemplateType() == 0);
    popup.set("P-是否有聊天", host.isChatOn());
    popup.set("P-当前平台", "安卓");
    popup.run("进入主界面_设置界面");
}

void SettingSystem::refreshChatButton()
{
    // Asks the host again instead of assuming that the click has flipped the chat.
    popup.set("P-是否有聊天", host.isChatOn());
    popup.run("更新聊天按钮");
}

void SettingSystem::destorySetView()
{
    popup.close();
    _LibTexture.removeTexture("Z5P_设置模块_图片资源.plist", true);
}

// A switch flips the stored value, whichever notification of its pair arrives.
kivutils::ScriptTable SettingSystem::answers()
{
    const auto flipSound = [this] { host.setSoundEffectEnable(!host.getSoundEffectEnable()); };
    const auto flipVibration = [this] { host.setVibrateEnable(!host.getVibrateEnable()); };
    const auto flipMusic = [this](const kivutils::ScriptCall& call) {
        // The music scene is told the state that the notification names, while the stored switch
        // is flipped from its own value.
        setBackgroundMusicState(call.name == "音乐被开启");
        host.setMusicEnable(!host.getMusicEnable());
    };
    const auto flipChat = [this] {
        host.onClickChat();
        refreshChatButton();
    };
    // Makes an answer that opens something else through the host and then closes this popup. The
    // inner function copies the member pointer, since it runs long after leaveFor() has returned.
    const auto leaveFor = [this](void (SettingDelegate::*openOther)()) {
        return [this, openOther] {
            (host.*openOther)();
            destorySetView();
        };
    };
    return {
        { "声音被开启", flipSound },
        { "声音被关闭", flipSound },
        { "音乐被开启", flipMusic },
        { "音乐被关闭", flipMusic },
        { "震动被开启", flipVibration },
        { "震动被关闭", flipVibration },
        { "点击Chat", flipChat },
        { "点击ChangeName", leaveFor(&SettingDelegate::onClickChangeName) },
        { "点击SearchTeam", leaveFor(&SettingDelegate::onClickSearchTeam) },
        { "点击LeaveTeam", leaveFor(&SettingDelegate::onClickLeaveTeam) },
        { "点击隐私政策详情按钮", leaveFor(&SettingDelegate::showPrivacy) },
        { "关闭主页界面_设置界面", [this] { destorySetView(); } },
    };
}

void SettingSystem::playBackgroundMusic()
{
    music = ScriptScene::openOnce(popupParent.get(), "Z5P_设置模块_音效接口_场外背景音.quendo");
    tellMusic("游戏外进入");
}

void SettingSystem::stopBackgroundMusic()
{
    // The exit event has to be sent while the scene is still open.
    tellMusic("游戏外退出");
    music.close();
}

void SettingSystem::tellMusic(const char* event)
{
    music.set("P-事件名", event);
    music.run("背景音乐状态控制");
}

}
