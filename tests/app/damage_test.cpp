// The real program on a player's folder whose files are cut, zeroed, flipped or deleted.
#include "tests/support/board/played_game.h"

#include <fstream>
#include <gmock/gmock.h>

namespace fs = std::filesystem;

namespace {

struct SavedFile {
    std::string path; // in the data folder
    std::string nameInLog;
};

const std::string spaces = "game/_game_data/", documents = spaces + "sync/document/vestra_data_default/",
                  stores = spaces + "sync/mmkv/vestra_data_default/";

// These are damaged in one go, since none of them is needed to notice the damage to another.
const std::vector<SavedFile> independentFiles {
    { documents + "database.db-wal", "/database.db" },
    { documents + "kiv.tarvik.log-wal", "kiv.tarvik.log" },
    { documents + "guild_rank_data_20240508165006.json", "document guild_rank_data" },
    { documents + "sdk_hot_update/festival/Z5P_主页模块_bg_start.webp", "festival is damaged" },
    { spaces + "local/document/vestra_data_default/house_ads/reef/ad_board.png", "reef is damaged" },
    { spaces + "local/mmkv/vestra_data_default/backup/_local_vestra_data_default", "the backup of _local" },
    { stores + "_sync_vestra_data_default", "_sync_vestra_data_default was damaged or lost and has been restored" },
    { "backend/server/server-key.pem", "the keys" },
    { "backend/state.bin", "state.bin" },
    { "preferences.store", "preferences.store" },
};

void flipBits(std::string& bytes)
{
    for (size_t at = 17; at < bytes.size(); at += 61)
        bytes[at] ^= 1;
}

const std::pair<const char*, void (*)(std::string&)> ways[] = {
    { "cut", [](std::string& bytes) { bytes.resize(bytes.size() / 2 - 1); } },
    { "zeroed", [](std::string& bytes) { bytes.assign(bytes.size(), '\0'); } },
    { "flipped", flipBits },
    { "deleted", nullptr },
};

class DamagedFolder : public PlayedGame {
protected:
    // Drawing in software is the greater part of a run, and nobody looks.
    testing::AssertionResult plays(const std::string& steps, const std::string& options = {})
    {
        return PlayedGame::plays(steps, "--screen 270x585 " + options);
    }
};

TEST_F(DamagedFolder, theGameNamesEachFileAndKeepsLevelAndCoins)
{
    ASSERT_TRUE(plays(intoLevel + "solve\npress Collect\nexpect Level 4", "--level 3"));
    ASSERT_TRUE(plays("wait 2\npress 点排行榜\nwait 1")); // The patch and the house ads are downloaded.
    ASSERT_TRUE(plays("wait 1\nscreen sound.json"));
    EXPECT_THAT(log(), testing::Not(testing::ContainsRegex("damaged|as it was last saved|log is missing")));
    fs::remove(folder / data / "log.txt");
    fs::rename(folder / data, folder / "sound");

    for (const auto& [way, spoil] : ways) {
        SCOPED_TRACE(way);
        fs::remove_all(folder / data);
        fs::copy(folder / "sound", folder / data, fs::copy_options::recursive);
        for (const SavedFile& file : independentFiles) {
            std::string bytes = read(data + "/" + file.path);
            ASSERT_FALSE(bytes.empty()) << file.path;
            fs::remove(folder / data / file.path);
            if (spoil) {
                spoil(bytes);
                std::ofstream(folder / data / file.path) << bytes;
            }
        }
        EXPECT_TRUE(plays("wait 1\nscreen damaged.json"));
        const json11::Json before = readScreen("sound.json"), after = readScreen("damaged.json");
        for (const json11::Json& text : before["texts"].array_items())
            EXPECT_THAT(after["texts"].dump(), testing::HasSubstr(text.dump()));
        EXPECT_THAT(after["texts"].dump(), testing::HasSubstr("New content")) << "the patch is downloaded again";
        for (const SavedFile& file : independentFiles)
            EXPECT_NE(log().find(file.nameInLog), std::string::npos) << file.path;
    }
}

}
