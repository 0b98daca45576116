// The colours of the liquids as the board reads them: number, colour, colour of the surface, name.
#include "content/tool/builders.h"
#include "content/tool/style.h"

namespace content {

// Each group of players may have colours of its own; here all have the same.
static constexpr const char* tables[] = { "颜色配置.csv", "颜色配置-kiv.csv", "颜色配置-kiv1.csv", "颜色配置-kiv_防止抄袭.csv",
    "颜色配置-kiv1_29分组csv.csv", "32-35颜色配置.csv" };

// Light falls on the surface: two fifths of the way to white.
static std::string surfaceOf(const std::string& color)
{
    char surface[8];
    unsigned all = std::stoul(color.substr(1), nullptr, 16);
    auto lit = [&](int shift) { return (all >> shift & 255) + (255 - (all >> shift & 255)) * 2 / 5; };
    std::snprintf(surface, sizeof surface, "#%02X%02X%02X", lit(16) & 255, lit(8) & 255, lit(0) & 255);
    return surface;
}

std::vector<Job> liquids(const Content& content)
{
    StyleFile style(content, "liquids.yaml");
    std::string text = "编号,颜色,水面颜色,名称\n";
    for (size_t i = 0; i < style.root().size(); i++) {
        kivcore::YamlNode liquid = style.root()[i], name = liquid.find("name"), color = liquid.find("color");
        if (!name || !color)
            style.fail(liquid, "needs a name and a color");
        style.checkColor(color);
        text += liquid.key() + "," + color.value() + "," + surfaceOf(color.value()) + "," + name.value() + "\n";
    }
    return { { "liquids", { style.path() }, [=](Package& package) {
                  for (const char* name : tables)
                      package.write(name, text);
              } } };
}

}
