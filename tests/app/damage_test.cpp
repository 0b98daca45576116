// The real program on a player's folder whose files are cut, zeroed, flipped or deleted, and on a full disk.
#include "tests/support/board/played_game.h"

#include <fstream>
#include <gmock/gmock.h>

namespace fs = std::filesystem;

namespace {

using Damage = void (*)(std::string& bytes);

// Needs at least 2 bytes: 100 become 49, but for 0 or 1 the unsigned size would wrap round.
void cut(std::string& bytes) { bytes.resize(bytes.size() / 2 - 1); }

void zeroed(std::string& bytes) { bytes.assign(bytes.size(), '\0'); }

void flipped(std::string& bytes)
{
    // Changes the lowest bit of the bytes at 17, 78, 139 and so on; a file of 17 bytes or fewer
    // stays as it is.
    for (size_t at = 17; at < bytes.size(); at += 61)
        bytes[at] ^= 1;
}

// A mark and not a function to call. The test removes each file first, and one with this mark is
// simply not written again.
constexpr Damage deleted = nullptr;

struct SavedFile {
    Damage damage;
    std::string path; // in the data folder
    std::string nameInLog;
};

// These stand before the list because it is built from them, and globals of one file are
// initialized in their order.
const std::string spaces = "game/_game_data/", documents = spaces + "sync/document/vestra_data_default/",
                  stores = spaces + "sync/mmkv/vestra_data_default/";

// These are damaged in one go, since none of them is needed to notice the damage to another.
const std::vector<SavedFile> independentFiles {
    { cut, documents + "database.db-wal", "/database.db" },
    { zeroed, documents + "game_database.db", "game_database.db" },
    { deleted, documents + "kiv.tarvik.log-wal", "kiv.tarvik.log" },
    { deleted, documents + "guild_rank_data_20240508165006.json", "document guild_rank_data" },
    { flipped, documents + "sdk_hot_update/festival/Z5P_主页模块_bg_start.webp", "festival is damaged" },
    { cut, spaces + "local/document/vestra_data_default/house_ads/reef/ad_board.png", "reef is damaged" },
    { zeroed, spaces + "local/mmkv/vestra_data_default/backup/_local_vestra_data_default", "the backup of _local" },
    { flipped, stores + "_sync_vestra_data_default", "_sync_vestra_data_default was damaged or lost and has been restored" },
    { flipped, "backend/server/server-key.pem", "the keys" },
    { deleted, "backend/state.bin", "state.bin" },
    { cut, "preferences.store", "preferences.store" },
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
    // A message that shows up without damage would prove nothing later. The old log is then
    // removed, so that what is found at the end comes from the damaged run.
    EXPECT_THAT(log(), testing::Not(testing::ContainsRegex("damaged|as it was last saved|(log|bin) is missing")));
    fs::remove(folder / data / "log.txt");

    for (const SavedFile& file : independentFiles) {
        const std::string path = data + "/" + file.path;
        std::string bytes = read(path);
        ASSERT_FALSE(bytes.empty()) << path;
        fs::remove(folder / path);
        if (file.damage != deleted) {
            file.damage(bytes);
            std::ofstream(folder / path) << bytes;
        }
    }
    ASSERT_TRUE(plays("wait 1\nscreen damaged.json"));
    const json11::Json before = readScreen("sound.json"), after = readScreen("damaged.json");
    // Each text of the earlier screen has to be somewhere in the later one, compared as dumped
    // JSON; texts that have been added do no harm.
    for (const json11::Json& text : before["texts"].array_items())
        EXPECT_THAT(after["texts"].dump(), testing::HasSubstr(text.dump()));
    EXPECT_THAT(after["texts"].dump(), testing::HasSubstr("New content")) << "the patch is downloaded again";
    for (const SavedFile& file : independentFiles)
        EXPECT_NE(log().find(file.nameInLog), std::string::npos) << file.path;
}

TEST_F(DamagedFolder, theGameDoesNotStartWhenTheProgressIsLostBesideItsBackup)
{
    ASSERT_TRUE(plays("wait 1", "--level 65"));
    // With the store and its backup both overwritten there is nothing to restore from.
    for (const char* file : { "_sync_vestra_data_default", "backup/_sync_vestra_data_default" })
        std::ofstream(folder / data / (stores + file)) << "damaged";
    // Status 2 is the refusal to start; a step that fails gives 1, as in the next test.
    EXPECT_EQ(play("wait 1"), 2);
    EXPECT_EQ(output,
        "play: the player's data can be neither opened nor restored; " + (folder / data / "log.txt").string() + " tells why\n");
    EXPECT_EQ(read(data + "/" + stores + "_sync_vestra_data_default"), "damaged") << "a later start may be able to read it";
}

TEST_F(DamagedFolder, thePlayerIsToldOnceThatADiskIsFull)
{
    ASSERT_TRUE(plays("wait 1", "--level 3"));
    // Writing past the limit of 20000 bytes raises SIGXFSZ, which ends a process by default.
    // Ignored, it leaves a failed write, much as a full disk does. The first run goes without the
    // prefix, so its files are written in full.
    prefix = "env --ignore-signal=XFSZ prlimit --fsize=20000"; // No file can grow beyond that.
    const std::string notice = "expect Your progress can't be saved\n";
    EXPECT_EQ(play(notice + "wait 7\n" + intoLevel + "solve\npress Collect\n" + notice), 1);
    EXPECT_THAT(output, testing::HasSubstr("steps.txt:6: expect"));
}

TEST_F(DamagedFolder, onlyThePlayerCanLookIntoTheGamesFolders)
{
    ASSERT_TRUE(plays("wait 1"));
    fs::create_directory(folder / "own");
    // Set apart from the creation, where the umask could have taken rights away. The game has to
    // leave them alone, yet narrow the folders it makes inside.
    fs::permissions(folder / "own", fs::perms::all);
    ASSERT_TRUE(plays("wait 1", "--data own"));
    EXPECT_EQ(fs::status(folder / data).permissions(), fs::perms::owner_all);
    EXPECT_EQ(fs::status(folder / "own").permissions(), fs::perms::all) << "the player has made this one";
    for (const char* made : { "own/game", "own/backend" })
        EXPECT_EQ(fs::status(folder / made).permissions(), fs::perms::owner_all) << made;
}

}
