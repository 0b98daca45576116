/*
 * Writes to a key-value store, closes it or kills its process, sometimes harms its files, and
 * checks what the next opening gives back. The fixture gives each test an empty folder, and stores
 * are opened by name below it. Closing and opening again is how a test makes sure that a value
 * comes from disk and not from memory. Processes that have to die are forked while the parent has
 * no store open, because an SQLite connection must not be carried across a fork. What the store
 * complains about goes to a log sink, which a test silences, collects or turns into failures.
 */
#include "platform/base/log.h"
#include "platform/store/batch.h"
#include "platform/store/store.h"
#include "tests/support/log_lines.h"

#include <atomic>
#include <cmath>
#include <csignal>
#include <filesystem>
#include <fstream>
#include <gmock/gmock.h>
#include <random>
#include <sqlite3.h>
#include <sys/mman.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

namespace fs = std::filesystem;
using testing::ElementsAre;

namespace {

// ROUNDS=5000 in the environment makes the tests that live on chance search for longer.
int rounds(int usual) { return getenv("ROUNDS") ? atoi(getenv("ROUNDS")) : usual; }

// The folder carries the process id, so test runs side by side do not share files.
class Stores : public testing::Test {
protected:
    Stores()
    {
        // An earlier process with the same id may have left its files here.
        fs::remove_all(folder);
        kv::initialize(folder);
    }
    ~Stores() override
    {
        // Sinks set by the tests refer to their local variables, so none may stay for the next
        // test.
        os::setLogSink({});
        fs::remove_all(folder);
    }

    std::string text(kv::Store* store, std::string_view key)
    {
        // Stays as it is when the key is missing or holds something other than text.
        std::string value = "absent";
        store->getString(key, value);
        return value;
    }

    std::vector<std::string> files(const fs::path& where)
    {
        std::vector<std::string> names;
        for (const auto& entry : fs::directory_iterator(where))
            names.push_back(entry.path().filename());
        // A directory is listed in no fixed order, so the names are sorted for the comparisons.
        std::sort(names.begin(), names.end());
        return names;
    }

    const fs::path folder = fs::temp_directory_path() / ("stores_" + std::to_string(getpid()));
};

TEST_F(Stores, valuesComeBackAsTheyWereSet)
{
    kv::Store* store = kv::open("a");
    // The length is given because the text has a zero byte at both ends; a plain literal would
    // stop at the first.
    const std::string bytes("\0\xff line\n\0", 9);
    // An empty entry, one with zero bytes and one too long for a 16-bit length.
    const std::vector<std::string> list { "", bytes, std::string(70000, 'x') };
    EXPECT_TRUE(store->set("bool", true));
    EXPECT_TRUE(store->set("int", INT32_MIN));
    EXPECT_TRUE(store->set("unsigned", UINT32_MAX));
    EXPECT_TRUE(store->set("long", INT64_MIN));
    EXPECT_TRUE(store->set("float", 0.1f));
    EXPECT_TRUE(store->set("double", 1e300));
    // SQLite turns a NaN bound as a number into NULL, so it needs care of its own.
    EXPECT_TRUE(store->set("nan", NAN));
    EXPECT_TRUE(store->set("text", bytes));
    EXPECT_TRUE(store->set("list", list));
    EXPECT_TRUE(store->set("empty list", std::vector<std::string> {}));
    EXPECT_TRUE(store->set("", "the empty key"));
    // From here on the values must come from the file.
    store->close();

    store = kv::open("a");
    EXPECT_EQ(store->getBool("bool"), true);
    EXPECT_EQ(store->getInt32("int"), INT32_MIN);
    EXPECT_EQ(store->getUInt32("unsigned"), UINT32_MAX);
    EXPECT_EQ(store->getInt64("long"), INT64_MIN);
    EXPECT_EQ(store->getFloat("float"), 0.1f);
    EXPECT_EQ(store->getDouble("double"), 1e300);
    // NaN is not equal to itself, so it cannot be compared like the others.
    EXPECT_TRUE(std::isnan(store->getFloat("nan")));
    EXPECT_EQ(text(store, "text"), bytes);
    EXPECT_EQ(text(store, ""), "the empty key");
    // Filled beforehand to show that reading replaces the list instead of adding to it.
    std::vector<std::string> read { "replaced" };
    EXPECT_TRUE(store->getVector("list", read));
    EXPECT_EQ(read, list);
    // An empty list is present, not missing: the call succeeds and clears the result.
    EXPECT_TRUE(store->getVector("empty list", read));
    EXPECT_TRUE(read.empty());
    store->close();
}

TEST_F(Stores, absentAndMismatchedKeysGiveTheDefault)
{
    kv::Store* store = kv::open("a");
    store->set("text", "12");
    store->set("number", 2.5);
    bool present = true;
    EXPECT_EQ(store->getInt32("missing", 7, &present), 7);
    EXPECT_FALSE(present);
    // Text is not converted, even if it looks like a number, whereas 2.5 is cut to 2 below.
    EXPECT_EQ(store->getInt32("text", 7, &present), 7);
    EXPECT_FALSE(present);
    EXPECT_EQ(store->getInt32("number", 7, &present), 2);
    EXPECT_TRUE(present);
    EXPECT_TRUE(store->getBool("number"));

    // A read that fails must leave the caller's variable alone.
    std::string unchanged = "before";
    std::vector<std::string> unchangedList { "before" };
    EXPECT_FALSE(store->getString("number", unchanged));
    EXPECT_FALSE(store->getVector("text", unchangedList));
    EXPECT_EQ(unchanged, "before");
    EXPECT_THAT(unchangedList, ElementsAre("before"));

    store->removeValueForKey("text");
    store->removeValueForKey("missing");
    EXPECT_FALSE(store->containsKey("text"));
    // A key may have 500 bytes and no more.
    EXPECT_TRUE(store->set(std::string(500, 'k'), 1));
    EXPECT_FALSE(store->set(std::string(501, 'k'), 1));
    store->close();
}

TEST_F(Stores, everyFolderHasItsOwnStores)
{
    kv::Store* first = kv::open("a");
    // While a store is open its name alone finds it, and the other folder is ignored, not even
    // created.
    EXPECT_EQ(kv::open("a", folder / "elsewhere"), first);
    kv::Store* deep = kv::open("b", folder / "deep/er");
    // A new root counts for later openings only: the two stores above still write to their old
    // places.
    kv::initialize(folder / "other root");
    kv::Store* other = kv::open("c");
    first->set("name", "a");
    deep->set("name", "b");
    other->set("name", "c");
    for (kv::Store* store : { first, deep, other })
        store->close();

    EXPECT_THAT(files(folder), ElementsAre("a", "deep", "other root")); // no log is left beside a file
    EXPECT_THAT(files(folder / "deep/er"), ElementsAre("b"));
    // Closed files may be moved and renamed. What was c in one folder is opened as a in another,
    // so nothing inside a file ties it to its name.
    fs::rename(folder / "deep", folder / "moved");
    fs::rename(folder / "other root/c", folder / "moved/er/a");
    kv::Store* moved = kv::open("a", folder / "moved/er");
    EXPECT_EQ(text(moved, "name"), "c");
    moved->close();
}

TEST_F(Stores, encryptionIsRefused) { EXPECT_THROW(kv::open("a", {}, "key"), std::invalid_argument); }

TEST_F(Stores, aFolderThatCannotBeWrittenStoresNothing)
{
    os::setLogSink([](auto&&...) {});
    fs::create_directories(folder);
    // A plain file where a folder is needed stops even a user whom permissions do not.
    std::ofstream(folder / "file") << "no folder";
    // Opening still gives a store to call. Its writes report failure and its reads give the
    // default.
    kv::Store* store = kv::open("a", folder / "file");
    EXPECT_FALSE(store->set("key", 1));
    EXPECT_EQ(store->getInt32("key", 7), 7);
    EXPECT_FALSE(store->sync());
    EXPECT_FALSE(store->backup(folder));
    store->close();
}

// What a writer had finished when it was killed. Values are big enough that the log is merged into the file now and then.
TEST_F(Stores, aKilledProcessLosesNoFinishedWrite)
{
    // The numbers go round these keys, so the last 40 writes are one for each key.
    constexpr int keys = 40;
    // A kill alone is not damage, so a line in the log fails the test.
    os::setLogSink([](int, const std::string&, const std::string& line) { ADD_FAILURE() << line; });
    // Shared memory, because the count has to outlive the killed child. It starts at zero.
    auto* finished = static_cast<std::atomic<int>*>(
        mmap(nullptr, sizeof(std::atomic<int>), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));
    std::mt19937 random(1);
    for (int round = 0; round < rounds(30); round++) {
        int begin = *finished;
        pid_t writer = fork();
        if (writer == 0) {
            kv::Store* store = kv::open("a");
            // Runs until the parent kills it. The count is raised after set has returned, so it
            // names writes that were reported as finished.
            for (int i = begin + 1;; i++) {
                store->set(std::to_string(i % keys), std::to_string(i) + std::string(i % 7 * 3000, '.'));
                *finished = i;
                if (i % 16 == 0)
                    store->sync(); // A kill while the log is emptied must not look like a loss.
            }
        }
        // Waits for the first write of this round, so that the kill never comes before the store
        // is in use.
        while (*finished == begin)
            usleep(100);
        // Up to five milliseconds more, so the kill lands at a different point of a write or a
        // sync each time.
        usleep(random() % 5000);
        kill(writer, SIGKILL);
        // The writer must be gone before its files are opened.
        waitpid(writer, nullptr, 0);

        kv::Store* store = kv::open("a");
        int last = *finished;
        // With the last at 100 this checks 61 to 100. Number 61 shares key 21 with 101, so that
        // key alone may already hold 101.
        for (int i = std::max(1, last - keys + 1); i <= last; i++) {
            std::string value = text(store, std::to_string(i % keys));
            // The write after the last finished one may have arrived too.
            int expected = i + keys == last + 1 && std::stoi(value) == last + 1 ? last + 1 : i;
            ASSERT_EQ(value, std::to_string(expected) + std::string(expected % 7 * 3000, '.')) << "round " << round;
        }
        store->close();
    }
    // Nothing was taken for damaged and set aside.
    EXPECT_FALSE(fs::exists(folder / "a.damaged"));
    munmap(finished, sizeof(*finished));
}

TEST_F(Stores, damageToTheFilesOfAKilledProcessIsReportedOnce)
{
    // SQLite keeps its write-ahead log beside the file, under the same name with -wal.
    const fs::path file = folder / "killed", log = folder / "killed-wal";
    // Flips the lowest bit of one byte, which leaves the length of the file as it was.
    const auto flipAt = [](const fs::path& path, std::streamoff place) {
        std::fstream bytes(path);
        const int byte = bytes.seekg(place).get();
        bytes.seekp(place).put(static_cast<char>(byte ^ 1));
    };
    // Without a line the damage is what a kill can leave, and the value must survive in silence.
    // With one, the loss must be reported.
    const struct {
        std::function<void()> damage;
        const char* line;
    } cases[] = {
        { [] {}, nullptr },
        { [&] { fs::resize_file(log, fs::file_size(log) + 24); }, nullptr }, // A kill came after the header of a frame.
        { [&] { fs::resize_file(log, (fs::file_size(log) / 4096 + 1) * 4096); }, nullptr }, // It came inside the page.
        { [&] { flipAt(log, fs::file_size(log) / 2 + 100); }, "log is damaged" },
        { [&] { flipAt(log, 17); }, "log is damaged" },
        { [&] { flipAt(log, fs::file_size(log) - 100); }, "log is damaged" },
        { [&] { fs::resize_file(log, fs::file_size(log) - 1); }, "log is damaged" },
        { [&] { std::ofstream(log) << std::string(9000, '\0'); }, "log is damaged" },
        { [&] { fs::remove(log); }, "log is missing" },
        { [&] { fs::resize_file(log, 0); }, "log is missing or empty" },
        { [&] { fs::remove(file); }, "missing or empty" },
        { [&] { fs::resize_file(file, 0); }, "missing or empty" },
    };
    // Stays open through all the cases, because closing would merge the log into the file and
    // remove it.
    kv::Store* store = kv::open("a");
    for (int level = 1; level <= 10; ++level)
        store->set("level", level);

    for (const auto& [damage, line] : cases) {
        for (const std::string suffix : { "", "-wal" }) // as a kill would leave them
            fs::copy_file(folder / ("a" + suffix), folder / ("killed" + suffix), fs::copy_options::overwrite_existing);
        damage();
        std::vector<std::string> lines;
        os::setLogSink([&](int, const std::string&, const std::string& text) { lines.push_back(text); });
        // The second opening finds what the first one left, and must not complain again.
        for (int start = 0; start < 2; ++start) {
            kv::Store* killed = kv::open("killed");
            // The last level was 10. It is there exactly in the cases that expect no complaint.
            EXPECT_EQ(killed->getInt32("level") == 10, !line);
            killed->close();
        }
        if (line)
            EXPECT_THAT(lines, ElementsAre(testing::HasSubstr(line)));
        else
            EXPECT_THAT(lines, ElementsAre());
    }
    store->close();
}

TEST_F(Stores, aChangedLetterInAKeyOrAValueIsDamage)
{
    os::setLogSink([](auto&&...) {});
    for (const std::string word : { "coins", "17240" }) {
        kv::Store* store = kv::open("a");
        store->set("coins", "17240");
        // Closing merges the log, so the word to change is in the file itself.
        store->close();
        // Removes what the round before set aside, so that the check at the end sees the copy made
        // in this one.
        fs::remove(folder / "a.damaged");
        std::stringstream bytes;
        bytes << std::ifstream(folder / "a").rdbuf();
        // Makes 9oins or 97240 of it. The file stays well formed and the text plausible, so only a
        // checksum can tell.
        std::fstream(folder / "a").seekp(bytes.str().rfind(word)).put('9');
        store = kv::open("a");
        EXPECT_EQ(text(store, "coins"), "absent");
        store->close();
        EXPECT_THAT(files(folder), ElementsAre("a", "a.damaged", "a.damaged-wal"));
    }
}

// Of a time when there were no checksums, and when a log that was kept could be empty.
TEST_F(Stores, anOlderFileKeepsItsValues)
{
    const LogLines lines;
    // Written with SQLite directly, since the store itself would write its present form.
    sqlite3* old = nullptr;
    fs::create_directories(folder);
    sqlite3_open((folder / "a").c_str(), &old);
    sqlite3_exec(old,
        "PRAGMA journal_mode = WAL; CREATE TABLE entries (key TEXT PRIMARY KEY, value) WITHOUT ROWID;"
        "INSERT INTO entries VALUES ('level', 65), ('volume', 1.0), ('name', 'Ada'), ('list', x''); PRAGMA user_version = 1",
        nullptr, nullptr, nullptr);
    sqlite3_close(old);
    std::ofstream(folder / "a-wal") << "";
    // Twice, because the first opening may change the file, and the values must still be there
    // after that.
    for (int start = 0; start < 2; ++start) {
        kv::Store* store = kv::open("a");
        EXPECT_EQ(store->getInt32("level"), 65);
        EXPECT_EQ(store->getDouble("volume"), 1);
        EXPECT_EQ(text(store, "name"), "Ada");
        store->close();
    }
    EXPECT_THAT(lines, ElementsAre());
}

TEST_F(Stores, aDamagedFileIsSetAsideAndANewOneBegun)
{
    std::vector<std::string> lines;
    os::setLogSink([&](int, const std::string&, const std::string& line) { lines.push_back(line); });
    fs::create_directories(folder);
    std::ofstream(folder / "a") << std::string(5000, '?');
    // The log has to go along with its file. Left behind, it would lie beside the new one.
    std::ofstream(folder / "a-wal") << "a log that belongs to the damaged file";
    kv::Store* store = kv::open("a");
    EXPECT_EQ(lines.size(), 1u);
    EXPECT_TRUE(store->set("key", 1));
    store->close();
    EXPECT_THAT(files(folder), ElementsAre("a", "a.damaged", "a.damaged-wal"));
    // The damaged file is kept as it was, at its full length.
    EXPECT_EQ(fs::file_size(folder / "a.damaged"), 5000u);
}

TEST_F(Stores, givingUpTwicePutsTheDamagedFileBackOnce)
{
    os::setLogSink([](auto&&...) {});
    fs::create_directories(folder);
    std::ofstream(folder / "a") << std::string(5000, '?');
    kv::Store* store = kv::open("a");
    // Undoes the setting aside: the damaged file gets its name back. A second call must not put
    // something else over it, and neither may the closing.
    store->giveUp();
    store->giveUp();
    store->close();
    EXPECT_THAT(files(folder), ElementsAre("a"));
    EXPECT_EQ(fs::file_size(folder / "a"), 5000u);
}

// Header bytes that SQLite takes for a file it may not write, or of a later version.
TEST_F(Stores, aDamagedHeaderIsDamageToo)
{
    os::setLogSink([](auto&&...) {});
    for (auto [offset, byte] : { std::pair(18, '\3'), std::pair(47, '\x9') }) {
        kv::Store* store = kv::open("a");
        store->set("key", 1);
        store->close();
        // Opened for reading and writing, because a stream for writing alone would empty the file
        // first.
        std::fstream(folder / "a", std::ios::in | std::ios::out | std::ios::binary).seekp(offset).put(byte);
        store = kv::open("a");
        EXPECT_TRUE(store->set("key", 2)) << offset;
        store->close();
    }
}

// Whatever happened to the file, the game starts, and what it stores from then on stays.
TEST_F(Stores, anyDamageLeavesAUsableStore)
{
    // Printed with a failing round to show what the store had noticed.
    std::string log;
    os::setLogSink([&](int, const std::string&, const std::string& line) { log += line + "\n"; });
    kv::Store* store = kv::open("a");
    for (int i = 0; i < 200; i++) {
        store->set("key " + std::to_string(i), std::string(i * 5, 'v'));
        if (i == 150)
            store->sync(); // the rest is in the log only
    }
    store->set("list", std::vector<std::string>(100, "text"));
    std::map<std::string, std::string> sound;
    // Copied while the store is open, since closing removes the log.
    for (const std::string& name : files(folder)) {
        std::stringstream bytes;
        bytes << std::ifstream(folder / name, std::ios::binary).rdbuf();
        sound[name] = bytes.str();
    }
    // Without a log beside the file, half of the damage would not be tried.
    ASSERT_EQ(sound.size(), 2u);
    store->close();

    std::mt19937 random(1);
    for (int round = 0; round < rounds(100); round++) {
        // A copy of each pair, so every round starts from the sound bytes.
        for (auto [name, bytes] : sound) {
            if (random() % 3 == 0)
                bytes.resize(random() % bytes.size());
            size_t reach = round % 2 ? std::min<size_t>(bytes.size(), 120) : bytes.size(); // half of them in the header
            // No byte is changed when the file was cut to nothing, where the remainder below would
            // divide by zero.
            for (int i = random() % 8; i > 0 && reach > 0; i--)
                bytes[random() % reach] = static_cast<char>(random());
            std::ofstream(folder / name, std::ios::binary) << bytes;
        }
        log.clear();

        store = kv::open("a");
        // Old values may be gone. Reading them all only has to come to an end.
        for (int i = 0; i < 200; i++)
            text(store, "key " + std::to_string(i));
        std::vector<std::string> list;
        store->getVector("list", list);
        ASSERT_TRUE(store->set("new", round)) << "round " << round << "\n" << log;
        store->close();
        // The new value must also outlast a restart, not just be accepted.
        store = kv::open("a");
        ASSERT_EQ(store->getInt32("new", -1), round) << "round " << round;
        store->close();
    }
}

TEST_F(Stores, backupAndRestoreWhileInUse)
{
    kv::Store* store = kv::open("a");
    store->set("first", 0);
    store->set("second", 0);
    std::atomic<bool> stop = false;
    // First is written before second, so at every moment it is equal or one ahead. A copy that
    // mixes two moments would break this.
    std::thread writer([&] {
        for (int i = 1; !stop; i++) {
            store->set("first", i);
            store->set("second", i);
        }
    });
    // Each copy goes over the one before, while the writer keeps on.
    for (int i = 0; i < 20; i++)
        EXPECT_TRUE(store->backup(folder / "backup"));
    EXPECT_TRUE(store->sync());
    stop = true;
    // The writer has to stop before the restore, or it would change first and second again before
    // they are compared.
    writer.join();
    EXPECT_THAT(files(folder / "backup"), ElementsAre("a"));

    // Set after the last backup, so restoring must take it away.
    store->set("later", true);
    EXPECT_TRUE(store->restore(folder / "backup"));
    EXPECT_FALSE(store->containsKey("later"));
    int ahead = store->getInt32("first", -1) - store->getInt32("second", -1);
    EXPECT_TRUE(ahead == 0 || ahead == 1);
    // The store must go on working with its own file after a restore, not with the copy.
    store->set("later", true);
    store->close();
    store = kv::open("a");
    EXPECT_TRUE(store->getBool("later"));
    store->close();
}

TEST_F(Stores, onlyASoundCopyIsRestored)
{
    os::setLogSink([](auto&&...) {});
    kv::Store* store = kv::open("a");
    store->set("key", 1);
    EXPECT_FALSE(store->restore(folder / "backup"));
    // Looking for a copy must not create an empty one.
    EXPECT_FALSE(fs::exists(folder / "backup/a"));
    fs::create_directories(folder / "backup");
    std::ofstream(folder / "backup/a") << std::string(5000, '?');
    EXPECT_FALSE(store->restore(folder / "backup"));
    // SQLite takes an empty file for an empty database, so restoring it would succeed and wipe the
    // store.
    std::ofstream(folder / "backup/a") << "";
    EXPECT_FALSE(store->restore(folder / "backup"));

    // Its own folder is no place for a copy.
    EXPECT_FALSE(store->backup(folder));
    EXPECT_FALSE(store->restore(folder));
    // None of the refused restores has touched the value.
    EXPECT_EQ(store->getInt32("key"), 1);
    store->close();
}

TEST_F(Stores, aKillLeavesAllOfABatchOrNothing)
{
    const pid_t writer = fork();
    if (writer == 0) {
        kv::Store* store = kv::open("a");
        for (const int round : { 1, 2 }) {
            const kv::Batch outer;
            {
                const kv::Batch inner;
                // The end of the inner batch must not store this yet, as the outer one is still
                // open.
                store->set("first", round);
            }
            // Reading inside a batch already sees what the batch has written.
            store->set("second", store->getInt32("first"));
            // Dies before the outer batch of round 2 ends, so both keys must still hold the 1 of
            // the first round.
            if (round == 2)
                raise(SIGKILL);
        }
    }
    waitpid(writer, nullptr, 0);

    kv::Store* store = kv::open("a");
    EXPECT_EQ(store->getInt32("first"), 1);
    EXPECT_EQ(store->getInt32("second"), 1);
    {
        const kv::Batch batch;
        store->set("first", 3);
        EXPECT_TRUE(store->backup(folder / "copy"));
        store->set("second", 3);
        // Closed before the batch has ended, and even so the second value must not be lost.
        store->close();
    }
    store = kv::open("a");
    EXPECT_EQ(store->getInt32("second"), 3);
    store->close();
}

TEST_F(Stores, whatFollowsABatchWaitsUntilItIsStored)
{
    kv::Store* store = kv::open("a");
    std::string steps;
    // Adds the first letter of the value to steps once the batch is stored, and checks that this
    // does not happen while the batch is open.
    const auto storeBatch = [&](const std::string& value) {
        const kv::Batch batch;
        store->set("bought", value);
        kv::Batch::whenStored([&] { steps += value.front(); });
        EXPECT_FALSE(steps.ends_with(value.front()));
    };
    // A write beyond the limit raises this signal, which would end the process. Ignored, it lets
    // the write fail as on a full disk.
    const auto ignoreSignal = std::signal(SIGXFSZ, SIG_IGN);
    rlimit usual {};
    getrlimit(RLIMIT_FSIZE, &usual);
    // The hard limit stays as it is, since a process without privileges could not raise it again.
    const rlimit fullDisk { 100'000, usual.rlim_max };
    setrlimit(RLIMIT_FSIZE, &fullDisk);
    // 400,000 bytes do not fit below the limit of 100,000, so this batch fails.
    storeBatch(std::string(400'000, 'x'));
    setrlimit(RLIMIT_FSIZE, &usual);
    std::signal(SIGXFSZ, ignoreSignal);
    EXPECT_EQ(steps, "");
    storeBatch("y");
    // Just y: the step of the failed batch is dropped, not kept for the next one that succeeds.
    EXPECT_EQ(steps, "y");
    store->close();
}

TEST_F(Stores, syncLeavesEverythingInTheOneFile)
{
    kv::Store* store = kv::open("a");
    store->set("key", 1);
    EXPECT_TRUE(store->sync());
    fs::create_directories(folder / "export");
    // Copies the one file while the store is still open. A value left in the log would be missing
    // from the copy.
    fs::copy_file(folder / "a", folder / "export/b");
    kv::Store* copy = kv::open("b", folder / "export");
    EXPECT_EQ(copy->getInt32("key"), 1);
    copy->close();
    store->close();
}

}
