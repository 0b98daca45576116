/*
 * Plays short sessions of a game on top of DataSave, harms the stored files between or during
 * them, and compares what a later session reads. Sessions pass data to each other through the
 * temporary folder. Each answers with one text, in which flags appear as 0 or 1, so that a single
 * comparison covers several results. Storage is installed before the first access; cases that need
 * a bad disk or a size limit from the very start set it up even before that.
 */
#include "src/kiv_core/storage/data_save.h"

#include "platform/engine/file/file_utils.h"
#include "platform/engine/java/jni.h"
#include "platform/engine/scene/application.h"
#include "src/kiv_core/json/data_default.h"
#include "src/kiv_core/storage/archive.h"
#include "src/kiv_core/storage/big_file.h"
#include "src/kiv_core/storage/seal.h"
#include "src/kiv_core/storage/sqlite_manager.h"
#include "tests/kiv_core/storage/session.h"

#include <csignal>
#include <fstream>
#include <sqlite3.h>
#include <sstream>
#include <sys/resource.h>
#include <sys/stat.h>
#include <unistd.h>

namespace fs = std::filesystem;
using vestra::FileUtils;
using vestra::UserDefaults;

namespace {

class DataSpaces : public Sessions {
protected:
    // A start of the game, which puts its storage in place first.
    std::string start(const std::function<std::string()>& play)
    {
        return session([&] {
            // The install comes before any play, since it puts the engine's settings and files
            // onto the spaces.
            DataSave::install();
            return play();
        });
    }

    // Up to this level, and then to the background.
    void playUpTo(const std::string& level)
    {
        start([&] {
            UserDefaults::getInstance()->setStringForKey("board", level);
            // Without this call the setting would be in the store but not in its backup, a
            // difference that later tests rely on.
            DataSave::getInstance()->backupSpaces();
            return "";
        });
    }

    fs::path data(const std::string& name) const { return folder / "writable/_game_data" / name; }

    // These are the store of the default synced space and its backup, the two files that the tests
    // damage. The order matters, as the later paths are built from the first.
    const fs::path mainFolder = data("sync/mmkv/vestra_data_default"), mainStore = mainFolder / "_sync_vestra_data_default",
                   backup = mainFolder / "backup/_sync_vestra_data_default";
};

// Reads the setting through the engine but the file through the space. "65|" thus means that the
// setting is there and the file is missing, and "none|" that both are.
std::string settingsAndFiles()
{
    std::string text;
    DataSave::getInstance()->SyncSpace()->readFile("album.txt", text);
    return UserDefaults::getInstance()->getStringForKey("board", "none") + "|" + text;
}

// Puts the loss flag in front: "1none|" is a space that reports a loss and has no data, "065|" one
// that is whole.
std::string lossAndSettings() { return std::to_string(DataSave::getInstance()->SyncSpace()->isLost()) + settingsAndFiles(); }

// The inode whose reads fail; it is 0 until a file is chosen.
ino_t unreadableFile = 0;

// Stands in for the system call of the same name.
ssize_t readFromBrokenDisk(int file, void* buffer, size_t size, off64_t offset)
{
    struct stat status { };
    // The file is recognised by its inode, because this call gets a descriptor and no path. Other
    // files go on to the real call, so the backup stays readable.
    if (fstat(file, &status) != 0 || status.st_ino != unreadableFile)
        return pread64(file, buffer, size, offset);
    // A failed read is reported as the system does it, by -1 and the cause in errno.
    errno = EIO;
    return -1;
}

void breakDiskUnder(const fs::path& file)
{
    struct stat status { };
    stat(file.c_str(), &status);
    unreadableFile = status.st_ino;
    sqlite3_vfs* system = sqlite3_vfs_find(nullptr);
    // SQLite calls the replacement through a pointer of another type, so its signature must match
    // pread64 exactly. It has to be in place before the store is first read.
    system->xSetSystemCall(system, "pread64", reinterpret_cast<sqlite3_syscall_ptr>(readFromBrokenDisk));
}

TEST_F(DataSpaces, areTheEnginesSettingsAndWritableFolders)
{
    // Writes through the engine and reads through the space, which shows that both use the same
    // store.
    EXPECT_EQ(start([] {
        UserDefaults::getInstance()->setStringForKey("board", "瓶子");
        FileUtils::getInstance()->writeStringToFile("synced", FileUtils::getInstance()->getWritablePath() + "album.txt");
        return DataSave::getInstance()->SyncSpace()->getStringForKey("board", "");
    }),
        "瓶子");
    // A new start finds both again. The file's text appears twice because it is read once through
    // the space and once through FileUtils.
    EXPECT_EQ(
        start([] { return settingsAndFiles() + FileUtils::getInstance()->getStringFromFile("album.txt"); }), "瓶子|syncedsynced");
    EXPECT_TRUE(fs::exists(data("sync/document/vestra_data_default/album.txt")));
}

TEST_F(DataSpaces, ofOneNameAndTwoKindsAreApart)
{
    const auto names = [](DataSaveSpace* space) {
        std::string text;
        // The space lists the names of its kind under this key. The comma after each name keeps
        // the joined lists readable.
        for (const std::string& name : space->getVectorForKey("__vestradata__all_space__", {}))
            text += name + ",";
        return text;
    };
    EXPECT_EQ(start([&] {
        DataSave& save = *DataSave::getInstance();
        std::string fresh = names(save.SyncSpace()) + names(save.InsyncSpace());
        save.SyncSpace("a")->setIntegerForKey("x", 1);
        save.SyncSpace("a")->setDataForKey("bytes", "hello");
        bool exists = true;
        // The unsynced "a" does not see the 1 that was stored in the synced "a": it answers the
        // default 5 and clears the flag, hence "50".
        int local = save.InsyncSpace("a")->getIntegerForKey("x", 5, &exists);
        return fresh + names(save.SyncSpace()) + std::to_string(local) + std::to_string(exists)
            + save.SyncSpace("a")->getDataForKey("bytes", "") + save.SyncSpace("a")->getDataForKey("none", "");
    }),
        "vestra_data_default,vestra_data_default,vestra_data_default,a,50hello");
    EXPECT_EQ(start([] {
        try {
            // The default is decoded like a stored value, so it must be base64 itself; "abc" has
            // three characters and makes the call throw.
            return DataSave::getInstance()->SyncSpace()->getDataForKey("none", "abc");
        } catch (const std::runtime_error& error) {
            return std::string(error.what());
        }
    }),
        "Invalid base64 encoded data - Size not divisible by 4");
}

// A game that stores without pause is killed after growing delays, and the next start checks what
// is left. The steps rise across sessions, so a value that fell back would show.
TEST_F(DataSpaces, surviveAKillAtAnyMoment)
{
    // The long filler makes writing the file take longer, which gives the kill a chance to fall
    // into the middle of it.
    const std::string filler(50'000, '.');
    int last = 0;
    for (int delay = 0; delay < 12; ++delay) {
        killedSession(
            DataSave::install,
            [&] {
                for (int step = last + 1;; ++step) { // first and second always follow each other
                    UserDefaults::getInstance()->setIntegerForKey("first", step);
                    UserDefaults::getInstance()->setIntegerForKey("second", step);
                    DataSave::getInstance()->SyncSpace()->persistFile("album.txt", std::to_string(step) + filler);
                }
            },
            delay * 500);
        std::istringstream answer(start([&] {
            std::string file;
            DataSave::getInstance()->SyncSpace()->readFile("album.txt", file);
            size_t digits = file.find('.');
            // A missing file counts as whole, since the kill may come before the first write.
            // Otherwise everything from the first dot on must equal the filler; min keeps substr
            // within the text when there is no dot.
            bool whole = file.empty() || file.substr(std::min(digits, file.size())) == filler;
            return std::to_string(UserDefaults::getInstance()->getIntegerForKey("first")) + " "
                + std::to_string(UserDefaults::getInstance()->getIntegerForKey("second")) + " "
                + (file.empty() ? "0" : file.substr(0, digits)) + " " + std::to_string(whole) + " "
                + std::to_string(DataSave::getInstance()->SyncSpace()->listAllFiles().size());
        }));
        int first = -1, second = -1, file = -1, files = -1;
        bool whole = false;
        answer >> first >> second >> file >> whole >> files;
        // What an earlier session was seen to have stored must still be there.
        EXPECT_GE(second, last);
        // The kill may fall between the two settings, which leaves the first one step ahead, but
        // not further and not behind.
        EXPECT_TRUE(first == second || first == second + 1) << first << " " << second;
        // The file is written after both settings of its step, so it cannot be ahead of them.
        EXPECT_LE(file, second);
        EXPECT_TRUE(whole);
        // A half-written helper file must not be listed beside the album.
        EXPECT_LE(files, 1);
        last = second;
    }
    // If no session had stored anything, the checks above would hold for nothing.
    EXPECT_GT(last, 0);
}

TEST_F(DataSpaces, aDamagedStoreComesBackFromItsBackup)
{
    struct Game : vestra::Application {
        bool onLaunch() override { return true; }
    };
    struct Document : kivcore::DataDefault {
        // The document keeps its data under "board" in the engine's settings and not in a file, so
        // damage to the store hits it.
        Document() { setMainDataKey("board"), setBackEvent("appEnterBackground"); }
    };
    start([] {
        Game game;
        Document document;
        document.setIntegerForKey("level", 7);
        game.enterBackground(); // the document writes itself first
        return "";
    });
    // The store is replaced by text that is no database, while the backup still holds level 7.
    std::ofstream(mainStore) << std::string(20'000, 'x');
    EXPECT_EQ(start([] { return settingsAndFiles(); }), R"({"level": 7}|)");
    EXPECT_NE(log.find("restored from its backup"), std::string::npos) << log;
    EXPECT_EQ(start([] { return settingsAndFiles(); }), R"({"level": 7}|)");
    // The restored store is in place by now, so the second start reads it without help from the
    // backup.
    EXPECT_EQ(log.find("restored"), std::string::npos) << log;
}

TEST_F(DataSpaces, aStoreThatCannotBeReadComesBackFromItsBackup)
{
    playUpTo("65");
    // The first round lets reads fail with a disk error; the second takes the file's access away.
    for (const bool isDiskBroken : { true, false }) {
        if (!isDiskBroken)
            takeAway(mainStore);
        EXPECT_EQ(session([&] {
            // This uses session and not start, because the disk must be broken before the install
            // reads the store.
            if (isDiskBroken)
                breakDiskUnder(mainStore);
            DataSave::install();
            return settingsAndFiles();
        }),
            "65|");
        EXPECT_NE(log.find("restored from its backup"), std::string::npos) << log;
        // The unreadable store is put aside under another name and not deleted.
        EXPECT_TRUE(fs::exists(mainStore.string() + ".damaged"));
        EXPECT_EQ(start(settingsAndFiles), "65|");
        EXPECT_EQ(log.find("restored"), std::string::npos) << log;
    }
    // With neither store nor backup to read, the game begins anew, and the following start no
    // longer reports a loss.
    fs::remove(backup);
    takeAway(mainStore);
    EXPECT_EQ(start(settingsAndFiles), "none|");
    EXPECT_EQ(start([] { return std::to_string(DataSave::getInstance()->SyncSpace()->isLost()); }), "0");
}

TEST_F(DataSpaces, progressThatCannotBeRestoredIsLeftForALaterStart)
{
    playUpTo("65");
    // Two ways to have progress that exists but is out of reach: the whole folder is closed, or
    // the store is missing and its backup is closed.
    for (const fs::path& unreadable : { mainFolder, backup }) {
        if (unreadable == backup)
            fs::remove(mainStore);
        takeAway(unreadable);
        // The second attempt shows that the first one did not put an empty store in the place of
        // the progress.
        for (int attempt = 0; attempt < 2; ++attempt)
            EXPECT_EQ(start(lossAndSettings), "1none|") << log;
        fs::permissions(unreadable, unreadable == backup ? fs::perms(0444) : fs::perms::all); // A backup is only read.
        // Once access is back, the same data appears and the space no longer counts as lost.
        EXPECT_EQ(start(lossAndSettings), "065|") << log;
    }
}

// The backup is older than the store, which therefore must be found again.
TEST_F(DataSpaces, progressThatIsUnreadableForAWhileBesideItsBackupComesBack)
{
    playUpTo("65");
    // This setting is not backed up, so the store says 66 and the backup still 65.
    start([] {
        UserDefaults::getInstance()->setStringForKey("board", "66");
        return "";
    });
    takeAway(mainStore);
    takeAway(backup);
    for (int attempt = 0; attempt < 2; ++attempt)
        EXPECT_EQ(start(lossAndSettings), "1none|") << log;
    for (const fs::path& file : { mainStore, backup })
        fs::permissions(file, fs::perms::all);
    // The answer must be 66: taking the backup, or a fresh store from the starts before, would
    // lose the last progress.
    EXPECT_EQ(start(lossAndSettings), "066|") << log;
}

TEST_F(DataSpaces, aFullDiskCostsOnlyWhatIsNew)
{
    EXPECT_EQ(start([] {
        UserDefaults::getInstance()->setStringForKey("board", "level 7");
        DataSave::getInstance()->SyncSpace()->persistFile("album.txt", "cards");
        // A write beyond the limit would end the process by this signal; ignored, it becomes an
        // ordinary error that the storage has to handle.
        std::signal(SIGXFSZ, SIG_IGN);
        rlimit limit { 200'000, 200'000 }; // no file grows beyond
        setrlimit(RLIMIT_FSIZE, &limit);
        // Both writes are twice the limit and answer false. The old setting and the old file must
        // stay readable, in this session and in the next.
        bool stored = DataSave::getInstance()->SyncSpace()->setStringForKey("board", std::string(400'000, 'x'));
        bool written = DataSave::getInstance()->SyncSpace()->persistFile("album.txt", std::string(400'000, 'x'));
        return std::to_string(stored) + std::to_string(written) + settingsAndFiles();
    }),
        "00level 7|cards");
    EXPECT_NE(log.find("cannot store \"board\""), std::string::npos) << log;
    EXPECT_NE(log.find("cannot write"), std::string::npos) << log;
    EXPECT_EQ(start([] { return settingsAndFiles(); }), "level 7|cards");

    // Nor is anything lost when the game starts on one.
    EXPECT_EQ(session([] {
        std::signal(SIGXFSZ, SIG_IGN);
        // The limit is set before the install and is so low that hardly anything can be written
        // while the storage opens.
        rlimit limit { 4096, 4096 };
        setrlimit(RLIMIT_FSIZE, &limit);
        DataSave::install();
        return settingsAndFiles();
    }),
        "level 7|cards")
        << log;
    EXPECT_EQ(start([] { return settingsAndFiles(); }), "level 7|cards") << log;
}

TEST_F(DataSpaces, moveToAnotherDevice)
{
    writeAsset("data_sync_config.json", R"({"enableOldDataConvert": true})");
    // Leaves the same text in four places: a synced setting, an unsynced one, a synced file and a
    // database table. Each shows separately whether it moved.
    const auto play = [](const std::string& progress) {
        UserDefaults::getInstance()->setStringForKey("board", progress);
        DataSave::getInstance()->InsyncSpace()->setStringForKey("device", progress);
        DataSave::getInstance()->SyncSpace()->persistFile("album.txt", progress);
        SQLiteManager::getInstance()->createTable("CREATE TABLE IF NOT EXISTS t (a TEXT)", "t");
        SQLiteManager::getInstance()->insertData("INSERT INTO t VALUES (?)", { progress });
    };
    const std::string archive = start([&] {
        play("old phone");
        DataSave::getInstance()->SyncSpace("guild")->setIntegerForKey("id", 9);
        auto [done, bytes] = DataSave::getInstance()->getSyncData();
        // The export must leave the database usable. The count of 2 proves that this row went in,
        // and otherwise the archive is answered as empty and the test stops.
        SQLiteManager::getInstance()->insertData("INSERT INTO t VALUES ('after')"); // in use again
        return done && SQLiteManager::getInstance()->getDataCount("SELECT * FROM t") == 2 ? bytes : "";
    });
    ASSERT_FALSE(archive.empty());
    // Removing the writable folder gives the second half of the test a device without data.
    fs::remove_all(folder / "writable");
    fs::create_directories(folder / "writable");

    const auto state = [] {
        return settingsAndFiles() + "|" + DataSave::getInstance()->InsyncSpace()->getStringForKey("device", "") + "|"
            + std::to_string(DataSave::getInstance()->SyncSpace("guild")->getIntegerForKey("id", 0)) + "|"
            + std::to_string(SQLiteManager::getInstance()->getDataCount("SELECT * FROM t WHERE a = 'old phone'"));
    };
    EXPECT_EQ(start([&] {
        play("new phone");
        DataSave& save = *DataSave::getInstance();
        std::string answer;
        // Text that is no archive and an archive cut in half must both be refused, by loading and
        // by committing, and leave the new phone's data untouched. The same session then accepts
        // the whole archive.
        for (const std::string& bytes : { std::string("no archive"), archive.substr(0, archive.size() / 2), archive }) {
            answer += std::to_string(save.loadSyncData(bytes));
            answer += std::to_string(save.commitSyncData());
            answer += state() + " ";
        }
        return answer;
    }),
        "00new phone|new phone|new phone|0|0 00new phone|new phone|new phone|0|0 "
        "11old phone|old phone|new phone|9|1 ")
        << log;
    EXPECT_EQ(start(state), "old phone|old phone|new phone|9|1");
}

TEST_F(DataSpaces, anImportCutShortLeavesTheOldData)
{
    start([] {
        UserDefaults::getInstance()->setStringForKey("board", "level 7");
        return "";
    });
    fs::rename(data("sync"), data("droped")); // killed between the two renamings
    // A half-finished import lies beside the old data. The start has to choose the old data, put
    // it back under its name and drop the import.
    fs::create_directories(data("tempSync/document"));
    EXPECT_EQ(start([] { return settingsAndFiles(); }), "level 7|");
    EXPECT_FALSE(fs::exists(data("tempSync")));
    EXPECT_NE(log.find("import was interrupted"), std::string::npos);
}

TEST_F(DataSpaces, takeOverFilesOfTheOldScheme)
{
    // Each file holds its own name as content.
    const auto writeOld = [&](const std::string& name) {
        fs::create_directories((folder / "writable" / name).parent_path());
        std::ofstream(folder / "writable" / name) << name;
    };
    for (const char* name : { "save/game.dat", "device.id", "cache/ads/1", "TTCache/x", "tt_ads_1" })
        writeOld(name);
    start([] { return std::to_string(DataSave::getInstance()->getSyncData().first); });
    EXPECT_TRUE(fs::exists(folder / "writable/device.id")); // not without the configuration

    // A file goes to the unsynced side if its name matches exactly or its path contains one of the
    // parts. "save/game.dat" matches neither and becomes synced, and "TTCache/x" and "tt_ads_1"
    // stay where they were.
    writeAsset("data_sync_config.json",
        R"({"enableOldDataConvert": true, "insyncExactFiles": ["device.id"], "insyncContainsFiles": ["/ads/"]})");
    start([] { return FileUtils::getInstance()->getWritablePath(); });
    EXPECT_TRUE(fs::exists(data("sync/document/vestra_data_default/save/game.dat")));
    EXPECT_TRUE(fs::exists(data("local/document/vestra_data_default/device.id")));
    EXPECT_TRUE(fs::exists(data("local/document/vestra_data_default/cache/ads/1")));
    EXPECT_TRUE(fs::exists(folder / "writable/TTCache/x"));
    EXPECT_TRUE(fs::exists(folder / "writable/tt_ads_1"));

    writeOld("later.dat");
    start([] { return FileUtils::getInstance()->getWritablePath(); });
    EXPECT_TRUE(fs::exists(folder / "writable/later.dat")); // only once
}

TEST_F(DataSpaces, readTheirConfigurationFromAPackedPackage)
{
    writeAsset("data_sync_config.json", R"({"enableOldDataConvert": true})");
    // The configuration now lies under "d/1", so the storage has to read it through the packed
    // index and not straight from its old place.
    packFiles((folder / "assets").string(), { { "data_sync_config.json", "d/1" } }, { "d/1" }, vestra::jni::packageName());
    EXPECT_EQ(start([] { return std::to_string(DataSave::getInstance()->getSyncData().first); }), "1");
}

TEST_F(DataSpaces, filesAreReadAndWrittenOnOtherThreads)
{
    EXPECT_EQ(start([] {
        DataSaveSpace& space = *DataSave::getInstance()->SyncSpace();
        std::promise<bool> written;
        // The callback comes from another thread, so the promise makes this one wait; the space
        // must have finished the write before the later reads.
        space.persistFile("a", "0123456789", [&](bool done) { written.set_value(done); });
        std::string answer = std::to_string(written.get_future().get());
        std::promise<std::string> content;
        // A missing file still calls back, with an empty text, so a waiting caller is not left
        // hanging.
        space.readFile("missing", [&](const std::string& text) { content.set_value("[" + text + "]"); });
        answer += content.get_future().get();
        std::string part;
        // The file has 10 bytes: 5 from position 8 would end at 13 and the read fails, while 3
        // from position 4 give "456".
        answer += std::to_string(space.readPartialFile("a", part, 8, 5));
        answer += std::to_string(space.readPartialFile("a", part, 4, 3)) + part;
        // The first removal succeeds and the second finds nothing, which gives "10", followed by 0
        // files.
        for (int i = 0; i < 2; ++i)
            answer += std::to_string(space.removeFile("a"));
        return answer + std::to_string(space.listAllFiles().size());
    }),
        "1[]01456100");
}

// A folder opens like a file, and then fails to be read like one on a bad block.
TEST_F(DataSpaces, anErrorInTheMiddleOfReadingIsNoCrash)
{
    EXPECT_EQ(start([] {
        DataSaveSpace& space = *DataSave::getInstance()->SyncSpace();
        space.persistFile("album.txt", "cards");
        fs::create_directory(space.getFilesFolder() + "album.txt.seal");
        // The text given beforehand shows that a failed read leaves the caller's string alone.
        std::string content = "unchanged";
        const bool isRead = space.readFile("album.txt.seal", content);
        return std::to_string(isRead) + content + std::to_string(kivcore::isSealBroken(space.getFilesFolder() + "album.txt"));
    }),
        "0unchanged1");
}

TEST_F(DataSpaces, anArchiveStaysInsideItsFolderAndItsSize)
{
    fs::create_directories(folder / "pack/empty");
    fs::create_directories(folder / "pack/deep");
    std::ofstream(folder / "pack/deep/名.txt") << "text";
    // The prefix is as long as "../", so it can be exchanged in the finished archive without
    // upsetting the stored name lengths.
    std::ofstream(folder / "pack/XX_outside") << "escaped";
    std::string archive = Utils::compress_folder_to_string(folder / "pack");
    ASSERT_TRUE(Utils::extract_zip_from_string(archive, folder / "out"));
    EXPECT_TRUE(fs::exists(folder / "out/empty") && fs::exists(folder / "out/deep/名.txt"));
    // An empty folder gives no archive by itself, although the empty folder inside "pack" is kept.
    EXPECT_EQ(Utils::compress_folder_to_string(folder / "pack/empty"), "");
    EXPECT_FALSE(Utils::extract_zip_from_string(archive, folder / "small", "", 10)); // The files hold 11 bytes together.

    // A zip holds each name twice, beside the file and in the directory at its end, so the loop
    // replaces what it finds throughout.
    for (size_t name = 0; (name = archive.find("XX_", name)) != std::string::npos;)
        archive.replace(name, 3, "../");
    // The name now leads out of "other" to "outside" in the folder above. Extraction must fail,
    // and that file must not appear.
    EXPECT_FALSE(Utils::extract_zip_from_string(archive, folder / "other"));
    EXPECT_FALSE(fs::exists(folder / "outside"));
}

TEST_F(DataSpaces, whatWasThereInTheBackgroundSurvivesALostLogAndAnOlderFile)
{
    playUpTo("10");
    fs::copy_file(mainStore, folder / "older");
    playUpTo("60");
    // The write-ahead log is gone, yet 60 is still found without a restore: going to the
    // background must have moved the changes into the store itself.
    fs::remove(mainStore.string() + "-wal");
    EXPECT_EQ(start(settingsAndFiles), "60|");
    EXPECT_EQ(log.find("restored"), std::string::npos) << log;

    // The older file is a sound database that says 10. The start has to notice that the backup is
    // further on and take its 60, so being readable is not enough for the store to be used.
    fs::copy_file(folder / "older", mainStore, fs::copy_options::overwrite_existing);
    fs::remove(mainStore.string() + "-wal");
    EXPECT_EQ(start(settingsAndFiles), "60|");
    EXPECT_NE(log.find("restored from its backup"), std::string::npos) << log;
}

}
