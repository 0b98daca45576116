// A guild's badge: the scene "公会系统_公会图标", which other scenes embed and report.
#pragma once

#include "src/guild/screen/page.h"

namespace guild {

// Paints the logo of that index; without an index, the badge of a player who has no guild.
void paintGuildIcon(vestra::Node* icon, std::optional<int> logoId, const std::string& showFunction = "展示页面");

// An answer for a table of notifications: it paints the node that comes with the notification.
inline auto guildIconPainter(int logoId)
{
    return [logoId](const ScriptCall& call) { paintGuildIcon(call.node, logoId); };
}

}
