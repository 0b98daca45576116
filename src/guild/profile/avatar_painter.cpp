/*
 * Sets the pictures and button type of an avatar scene, then runs the script that shows it, a
 * different one for an avatar that can be tapped.
 */
#include "src/guild/profile/avatar_painter.h"

#include "src/guild/profile/personal_system.h"

using kivutils::ScriptScene;

namespace guild {

void paintAvatar(vestra::Node* node, int avatar, int frame, std::function<void()> onTap)
{
    ScriptScene scene = onTap ? ScriptScene::of(node, { { "按下头像框按钮", onTap } }) : ScriptScene::of(node);
    // The local handle ends with this function, but the button must work for as long as the scene
    // stands.
    scene.detach();
    setAvatarPictures(scene, avatar, frame);
    scene.set("P-按钮类型", onTap ? "合集页按钮" : "无");
    scene.run(onTap ? "在主页上展示" : "在所有信息页上展示");
}

void paintAvatarOfPlayer(vestra::Node* node, int avatar, int frame, const std::string& uid)
{
    // The uid is captured by value, since the tap comes after the caller's string may have gone.
    paintAvatar(node, avatar, frame, [uid] { PersonalSystem::getInstance()->showOthersConfigPage(uid); });
}

void setAvatarPictures(const ScriptScene& scene, int avatar, int frame)
{
    scene.set("P-公共Plist", PersonalConfig::userPublicPlist());
    scene.set("P-头像Plist", PersonalConfig::userAvatarPlist());
    scene.set("P-头像图片", PersonalConfig::convAvatarPng(avatar));
    scene.set("P-头像框图片", PersonalConfig::convFramePng(frame));
    scene.run("更新图片");
}

}
