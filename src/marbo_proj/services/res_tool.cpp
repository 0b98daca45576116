/*
 * Reads a table of which sprite sheets each module uses in which place, and unloads them on
 * request. setUp() fills the map that both releaseRes() overloads search, so it has to run before
 * a release can find anything. The overload without a module name goes through the map and calls
 * the other for each entry.
 */
#include "src/marbo_proj/services/res_tool.h"

#include "platform/base/singleton.h"
#include "src/kiv_core/formats/lib_csv.h"
#include "src/zaroz/tools/lib_texture.h"

namespace z5 {

namespace {

// The shop tab has no column.
constexpr std::pair<z5ResPlace, const char*> placeColumns[] {
    { z5ResPlace::entry, "入口图集" },
    { z5ResPlace::ui, "UI图集" },
    { z5ResPlace::guildTab, "公会Tab图集" },
    { z5ResPlace::cardTab, "卡牌Tab图集" },
};

}

z5ResTool* z5ResTool::getInstance() { return os::singleton<z5ResTool>(); }

void z5ResTool::setUp(const std::string& tableFile)
{
    zaroz::LibCsv table;
    table.setUp({ .path = tableFile });
    table.read();
    for (int row = 1; row < std::ssize(table.getCol(0)); ++row) {
        const std::string& name = table.getString(row, "模块名");
        // Rows with the same name share one entry and append to it, so a second setUp() with the
        // same table would list its sheets twice.
        z5OneResInfo& module = modules[name];
        module.moduleName = name;
        for (const auto& [place, column] : placeColumns) {
            if (const std::string& sheet = table.getString(row, column); !sheet.empty())
                module.sheets[place].push_back(sheet);
        }
    }
}

void z5ResTool::releaseRes(const std::string& module, z5ResPlace place) const
{
    for (const auto& [usedAt, sheets] : getMemoryInfo(module).sheets) {
        // The value `all` is the highest of the enum and switches this filter off, so sheets of
        // each place are released.
        if (usedAt != place && place < z5ResPlace::all)
            continue;
        for (const std::string& sheet : sheets)
            _LibTexture.removeTexture(sheet, true);
    }
}

void z5ResTool::releaseRes(z5ResPlace place) const
{
    for (const auto& [name, module] : modules)
        releaseRes(name, place);
}

z5OneResInfo z5ResTool::getMemoryInfo(const std::string& module) const
{
    const auto found = modules.find(module);
    return found == modules.end() ? z5OneResInfo() : found->second;
}

}
