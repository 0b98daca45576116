// The logos that a guild can have, from "公会图标配置.csv". A logo index is a position in that table.
#pragma once

#include <string>
#include <vector>

namespace guild {

struct GuildLogo {
    std::string logoPng = "icon_14_purple_2.webp";
    std::string backgroundPng = "icon_cl_blue2.webp";
    std::string framePng = "icon_biankuang.webp";
};

const std::vector<GuildLogo>& guildLogos(); // Read at the first call.
GuildLogo guildLogo(int index); // The first logo for an index outside the table, and the default one if the table is empty.

}
