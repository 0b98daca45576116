// Fills the scene of an avatar in its frame, which member lists, the chat, rankings and the profile all embed.
//
//     { "设置程序节点", "个人信息_玩家头像", [=](const ScriptCall& call) { paintAvatar(call.node, avatar, frame); } }
#pragma once

#include "src/kivutils/script_scene.h"

namespace guild {

constexpr const char* avatarSceneFile = "个人信息_玩家头像框.quendo";

// The node is the root of that scene. With a callback the avatar is a button, for as long as the scene stands.
void paintAvatar(vestra::Node* node, int avatar, int frame, std::function<void()> onTap = {});
void paintAvatarOfPlayer(vestra::Node* node, int avatar, int frame, const std::string& uid); // A tap opens the profile.

void setAvatarPictures(const kivutils::ScriptScene& scene, int avatar, int frame); // Changes nothing but the pictures.

}
