// Each game of house_ads/games.yaml becomes a bundle, NAME.zip. It holds the files of house_ads/bundle/, in whose names and
// texts "{name}" and the game's other keys are filled in. Drawings become pictures.
#include "content/tool/archives.h"
#include "content/tool/builders.h"
#include "content/tool/pictures/catalogue.h"
#include "content/tool/style.h"

namespace content {

// Fills in one key after another in the sorted order of the map, so a mark that comes in with a
// value is itself filled in if its key sorts later. With name = kite, "{name}.txt" becomes
// "kite.txt"; a mark without a key stays as it is.
static std::string filledIn(std::string text, const std::map<std::string, std::string>& values)
{
    for (const auto& [key, value] : values) {
        const std::string mark = '{' + key + '}';
        // The search goes on behind the inserted value. From its start, a value that holds its own
        // mark would be replaced without end.
        for (size_t place = text.find(mark); place != std::string::npos; place = text.find(mark, place + value.size()))
            text.replace(place, mark.size(), value);
    }
    return text;
}

std::vector<Job> houseAds(const Content& content)
{
    const Path list = content.folder / "house_ads/games.yaml";
    if (!std::filesystem::exists(list))
        return {};
    const std::string style = styleSheet(content);
    const std::vector<Path> files = content.files("house_ads/bundle");
    const kivcore::YamlNode games = readYaml(list).root;

    std::vector<Job> jobs;
    for (size_t i = 0; i < games.size(); ++i) {
        const std::string name = games[i].key();
        // The game's key goes in first, so a setting called "name" replaces it in the texts, while
        // the archive and its folder keep the key.
        std::map<std::string, std::string> values { { "name", name } };
        for (size_t j = 0; j < games[i].size(); ++j)
            values[games[i][j].key()] = games[i][j].value();

        // Copies all it uses, since the job runs after this function has returned.
        const auto run = [=](Package& package) {
            std::map<std::string, std::string> members;
            for (const Path& file : files) {
                const std::string text = filledIn(readFile(file), values);
                const Path member = name / Path(filledIn(file.filename(), values));
                if (file.extension() == ".svg")
                    members[Path(member).replace_extension(".png")] = Drawing { .file = file, .source = text }.draw(style).png();
                else
                    members[member] = text;
            }
            writeArchive(package.place(name + ".zip"), members);
        };
        jobs.push_back({ "house ad " + name, files, run, style });
        jobs.back().sources.push_back(list);
    }
    return jobs;
}

}
