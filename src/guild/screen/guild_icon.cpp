/*
 * Fills the variables of a badge scene from a logo's pictures, then runs the function that shows
 * them.
 */
#include "src/guild/screen/guild_icon.h"

#include "src/guild/model/guild_config.h"

namespace guild {

void paintGuildIcon(vestra::Node* icon, std::optional<int> logoId, const std::string& showFunction)
{
    const ScriptScene scene = ScriptScene::of(icon);
    // Only a missing index means no guild; 0 is looked up like other indexes. Without one, the
    // pictures are those of a default GuildLogo.
    const GuildLogo logo = logoId ? guildLogo(*logoId) : GuildLogo();
    scene.set("P-公共Plist", GuildConfig::publicPlist);
    scene.set("P-公会图标Plist", GuildConfig::logoPlist);
    scene.set("P-无图标图", GuildConfig::noLogoPng);
    scene.set("P-边框图", logo.framePng);
    scene.set("P-图标图", logo.logoPng);
    scene.set("P-图标背景图", logo.backgroundPng);
    scene.set("P-图标ID", logoId ? std::to_string(*logoId) : "该图标的唯一标识符");
    scene.set("P-是否有公会", logoId.has_value());
    scene.run(showFunction);
}

}
