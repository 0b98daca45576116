/*
 * Reads the logo table once, on first use, and turns a logo index into its three pictures.
 */
#include "src/guild/model/guild_logo.h"

#include "platform/base/singleton.h"
#include "src/kiv_core/formats/lib_csv.h"

namespace guild {

namespace {

struct LogoTable {
    LogoTable() { initAllGuildLogo(); }

    void initAllGuildLogo()
    {
        kivcore::LibCsv csv;
        csv.setUp({ .path = "公会图标配置.csv" });
        csv.read();
        const int rowCount = static_cast<int>(csv.getDataByRow().size());
        // Row 0 is skipped, so row 1 becomes logo 0. A row with fewer than three cells gets the
        // default pictures instead of being dropped, which would shift the later indexes.
        for (int row = 1; row < rowCount; ++row) {
            const auto& cells = csv.getRow(row);
            logos.push_back(cells.size() < 3 ? GuildLogo() : GuildLogo { cells[0], cells[1], cells[2] });
        }
    }

    std::vector<GuildLogo> logos;
};

}

const std::vector<GuildLogo>& guildLogos() { return os::singleton<LogoTable>()->logos; }

GuildLogo guildLogo(int index)
{
    const std::vector<GuildLogo>& logos = guildLogos();
    // A negative index turns into a huge one here, so a single comparison covers both ends.
    const auto place = static_cast<size_t>(index);
    return logos.empty() ? GuildLogo() : logos[place < logos.size() ? place : 0];
}

}
