// The tables name scenes, sheets and pictures that the game opens only much later, or only for some players.
#include "platform/base/file.h"
#include "platform/base/json.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <map>
#include <regex>
#include <set>

namespace {

// The words of a text that end like the name of a scene, a sheet or a picture.
std::set<std::string> fileNamesIn(const std::string& text)
{
    static const std::set<std::string> extensions { ".quendo", ".anim", ".plist", ".png", ".jpg", ".webp" };
    constexpr char separators[] = " \t\r\n\"',;|=[]<>";
    std::set<std::string> names;
    for (size_t begin = 0, end = 0; begin < text.size(); begin = end + 1) {
        end = std::min(text.find_first_of(separators, begin), text.size());
        const std::string word = text.substr(begin, end - begin);
        const std::string name = word.substr(0, word.find_last_not_of('}') + 1);
        const bool isPattern = name.find_first_of("{%") != std::string::npos, isAddress = name.find("://") != std::string::npos;
        if (extensions.contains(std::filesystem::path(name).extension()) && !isPattern && !isAddress)
            names.insert(name);
    }
    return names;
}

TEST(Tables, nameOnlyWhatIsInThePackage)
{
    namespace fs = std::filesystem;
    const fs::path package = SOURCE_FOLDER "/build/content";
    std::set<std::string> present;
    for (const fs::path& file : fs::recursive_directory_iterator(package)) {
        present.insert(file.lexically_relative(package));
        if (file.extension() == ".plist")
            present.merge(fileNamesIn(os::readFile(file)));
    }

    size_t checked = 0;
    for (const fs::directory_entry& table : fs::recursive_directory_iterator(SOURCE_FOLDER "/content/tables")) {
        for (const std::string& name : fileNamesIn(table.is_regular_file() ? os::readFile(table.path()) : "")) {
            EXPECT_TRUE(present.contains(name)) << table.path().string() << " names " << name;
            ++checked;
        }
    }
    EXPECT_GT(checked, 50u);
}

// The game looks for them in this file only, and would show the key of a missing one.
TEST(Tables, theShopNamesOnlyTextsOfItsOwn)
{
    const std::string texts = os::readFile(SOURCE_FOLDER "/content/languages/shop_texts.plist.yaml");
    const std::regex namedText(R"re("(slogon|hint)": "([^"]+)")re");
    for (const std::string name : { "shop-v2.json", "shop-v2_去体力.json" }) {
        std::ifstream table(SOURCE_FOLDER "/content/tables/shop/" + name);
        int number = 0, found = 0;
        for (std::string line; std::getline(table, line);) {
            ++number;
            for (std::sregex_iterator text(line.begin(), line.end(), namedText), end; text != end; ++text, ++found)
                EXPECT_TRUE(texts.find("\n" + text->str(2) + ": ") != std::string::npos)
                    << "content/tables/shop/" << name << ":" << number << ": no such text: " << text->str(2);
        }
        EXPECT_GT(found, 5) << name;
    }
}

// How long an event lasts stands in several places. With a cycle that is shorter than its days, its progress would be lost while
// they still last.
TEST(Tables, agreeOnHowLongAnEventLasts)
{
    const auto read = [](const std::filesystem::path& file) {
        std::string error;
        return json11::Json::parse(os::readFile(file), error);
    };
    const auto nameOf = [](std::string name) { // Some tables begin it with a small letter.
        std::ranges::transform(name, name.begin(), [](unsigned char letter) { return std::tolower(letter); });
        return name;
    };
    const std::string folder = SOURCE_FOLDER "/content/tables/";
    std::map<std::string, std::set<std::vector<std::string>>> lengths; // By the event's name. Twins must be alike.
    for (const char* area : { "activities", "hunts", "races" }) {
        for (const auto& file : std::filesystem::directory_iterator(folder + area)) {
            const json11::Json sheet = file.path().extension() == ".json" ? read(file)["global"] : json11::Json();
            if (const std::string& cycle = sheet["durationCycle"].string_value(); !cycle.empty())
                lengths[nameOf(sheet["name"].string_value())].insert(
                    { cycle, sheet["durationRound"].string_value(), sheet["timeLimit"].string_value() });
        }
    }
    for (const auto& [name, found] : lengths)
        EXPECT_EQ(found.size(), 1U) << name;

    size_t checked = 0;
    const json11::Json events = read(folder + "activities/actConf.json");
    for (const auto& [name, sheet] : events.object_items()) {
        const std::string& days = sheet["days"].string_value(); // As "3-5".
        const auto found = lengths.find(nameOf(name));
        if (days.empty() || found == lengths.end())
            continue;
        const std::string length = std::to_string(days.back() - days.front() + 1) + 'd';
        EXPECT_EQ(*found->second.begin(), std::vector<std::string>({ length, length, "" })) << name;
        checked++;
    }
    EXPECT_GE(checked, 4U);
}

}
