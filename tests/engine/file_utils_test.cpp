/*
 * Exercises file lookup, reading and writing against a temporary folder whose packaged part is
 * reached as "assets/" and whose writable part is reached by absolute path. Lookups go through the
 * search paths in order, may be redirected by a hook, and are remembered while a LookupMemo lives.
 * Many tests write files behind the back of FileUtils, to see which changes on disk it still
 * notices. All share the one FileUtils instance, so each test must leave it as it found it.
 */
#include "platform/engine/action/scheduler.h"
#include "platform/engine/file/file_utils.h"
#include "platform/engine/file/lookup_memo.h"

#include "tests/engine/temporary_folder.h"

#include <atomic>
#include <gmock/gmock.h>
#include <thread>

using namespace vestra;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

namespace {

// Borrows the shared FileUtils and puts its settings back afterwards. Notices are off meanwhile
// because many tests ask for missing files on purpose.
class FileUtilsTest : public testing::Test {
protected:
    FileUtilsTest() { files.setMissingFileNotice(false); }
    ~FileUtilsTest() override
    {
        files.setSearchPaths({ "assets/" });
        // The hooks set by tests refer to their local variables, which are gone by now. Left in
        // place, they would be called by the next test's lookups.
        files.setPathHook({});
        files.setReadHook({});
        files.setWritablePaths({}, {});
        files.setMissingFileNotice(true);
    }

    TemporaryFolder folder;
    FileUtils& files = *FileUtils::getInstance();
};

TEST_F(FileUtilsTest, findsTheNearestCopyAtOnce)
{
    folder.write(folder.packaged() + "界面/首页 1.png", "packaged");
    EXPECT_EQ(files.fullPathForFilename("界面/首页 1.png"), "assets/界面/首页 1.png");
    EXPECT_EQ(files.getStringFromFile("assets/界面/首页 1.png"), "packaged");

    // The added folder goes in front of "assets/" and may be given without its final slash. It
    // does not exist yet, so the next read still falls through to the package.
    files.addSearchPath(folder.writable() + "hot", true);
    EXPECT_EQ(files.getStringFromFile("界面/首页 1.png"), "packaged");
    // Written without FileUtils, yet the next read must find it: without a memo, the earlier
    // answer may not be kept.
    folder.write(folder.writable() + "hot/界面/首页 1.png", "downloaded");
    EXPECT_EQ(files.getStringFromFile("界面/首页 1.png"), "downloaded");
    EXPECT_EQ(files.fullPathForFilename("界面/首页 1.png"), folder.writable() + "hot/界面/首页 1.png");

    EXPECT_EQ(files.fullPathForFilename("界面"), "") << "a folder is no file";
    EXPECT_TRUE(files.isFolderExist("界面"));
    EXPECT_EQ(files.getFileSize("界面/首页 1.png"), 10);
    EXPECT_EQ(files.getFileSize("none"), -1);
    // The last part of the second path is replaced: "a.plist" gives way to "b.png" in the same
    // folder.
    EXPECT_EQ(files.fullPathRelativeTo("b.png", "assets/a/a.plist"), "assets/a/b.png");
}

TEST_F(FileUtilsTest, aMemoSearchesOnceButSeesNewPathsAndOwnWrites)
{
    folder.write(folder.packaged() + "a.txt", "packaged");
    folder.write(folder.writable() + "far/a.txt", "far");
    int searched = 0;
    // The hook runs as part of a search, so it counts searches. The count is compared while
    // "assets/" is the sole search path.
    files.setPathHook([&](std::string&, std::string&) { ++searched; });
    const vestra::LookupMemo memo;
    EXPECT_TRUE(files.isFileExist("a.txt"));
    // Changing a setting that has no bearing on lookup must not discard what the memo knows.
    files.setMissingFileNotice(false);
    EXPECT_TRUE(files.isFileExist("a.txt"));
    EXPECT_EQ(searched, 1);

    files.addSearchPath(folder.writable(), true);
    EXPECT_EQ(files.getStringFromFile("a.txt"), "packaged");
    // Goes through FileUtils, unlike the writes above, so the memo has to give up its answer
    // "packaged" for this name. Removing the file and adding a search path must do the same.
    files.writeStringToFile("written", folder.writable() + "a.txt");
    EXPECT_EQ(files.getStringFromFile("a.txt"), "written");
    files.removeFile(folder.writable() + "a.txt");
    EXPECT_EQ(files.getStringFromFile("a.txt"), "packaged");
    files.addSearchPath(folder.writable() + "far", true);
    EXPECT_EQ(files.getStringFromFile("a.txt"), "far");
}

// "absent" lies in the package, "later" in the writable folder, and neither exists when the memo
// begins. Only the writable one can appear while the program runs.
TEST_F(FileUtilsTest, aMemoPassesOverAbsentPackagedFoldersButNotOverWritableOnes)
{
    folder.write(folder.packaged() + "a.txt", "packaged");
    files.addSearchPath("absent", true);
    files.addSearchPath(folder.writable() + "later", true);
    const vestra::LookupMemo memo;
    EXPECT_EQ(files.getStringFromFile("a.txt"), "packaged");
    EXPECT_FALSE(files.isFileExist("b.txt") || files.isFileExist("assets/b.txt"));

    // The memo has just answered that there is no b.txt, and this write bypasses FileUtils. The
    // file must be found all the same, so a miss may not hide a writable folder that comes into
    // being.
    folder.write(folder.writable() + "later/b.txt", "downloaded");
    EXPECT_EQ(files.getStringFromFile("b.txt"), "downloaded");
}

TEST_F(FileUtilsTest, eachQueuedFunctionSearchesOnceAndAfresh)
{
    folder.write(folder.packaged() + "a.txt", "packaged");
    int searched = 0;
    files.setPathHook([&](std::string&, std::string&) { ++searched; });
    // Two functions with two lookups each must make 2 searches. Without a memo there would be 4,
    // and with one memo shared by both only 1.
    for (int i = 0; i < 2; ++i)
        runOnEngineThread([this] { EXPECT_TRUE(files.isFileExist("a.txt") && files.isFileExist("a.txt")); });
    runQueuedFunctions();
    EXPECT_EQ(searched, 2);
}

// Paths are compared after completion: "res" becomes "assets/res/", so the third call adds
// nothing. Adding a known path again with true moves it to the front instead of listing it twice.
TEST_F(FileUtilsTest, keepsEachSearchPathOnce)
{
    files.addSearchPath("res");
    files.addSearchPath("/absolute/");
    files.addSearchPath("assets/res/");
    EXPECT_THAT(files.getSearchPaths(), ElementsAre("assets/", "assets/res/", "/absolute/"));
    files.addSearchPath("/absolute", true);
    EXPECT_THAT(files.getSearchPaths(), ElementsAre("/absolute/", "assets/", "assets/res/"));
}

TEST_F(FileUtilsTest, asksTheHooksForPackedFiles)
{
    folder.write(folder.packaged() + "bin/x1", "secret");
    // Both arguments may be changed in place, and the changed pair becomes the result of the
    // lookup.
    files.setPathHook([&](std::string& dir, std::string& file) {
        EXPECT_TRUE(dir.ends_with('/'));
        // This lookup must not call the hook again, or the two would call each other without end.
        files.isFileExist("assets/bin/x1"); // hooks may look up files themselves
        if (dir + file == "assets/levels/one.json") {
            dir = "assets/bin/";
            file = "x1";
        }
    });
    // The hook is given the path that the path hook chose, here "assets/bin/x1", and fetches the
    // stored bytes itself through readStored.
    files.setReadHook([](const std::string& path, const std::function<Data()>& readStored) {
        std::string text(readStored().text());
        if (path == "assets/bin/x1")
            text = "deciphered " + text;
        return Data(text.data(), text.size());
    });
    EXPECT_EQ(files.fullPathForFilename("levels/one.json"), "assets/bin/x1");
    EXPECT_EQ(files.getStringFromFile("levels/one.json"), "deciphered secret");
}

TEST_F(FileUtilsTest, writesOnlyOutsideThePackage)
{
    const std::string path = folder.writable() + "a/b/note.txt";
    EXPECT_FALSE(files.writeStringToFile("x", path)) << "the folder is missing";
    EXPECT_TRUE(files.createFolder(folder.writable() + "a/b"));
    EXPECT_TRUE(files.createFolder(folder.writable() + "a/b"));
    // The length is given because the text contains a zero byte, at which a plain literal would
    // end. Reading must return all 3 bytes.
    EXPECT_TRUE(files.writeStringToFile(std::string("a\0b", 3), path));
    EXPECT_EQ(files.getDataFromFile(path), Data("a\0b", 3));
    EXPECT_THAT(files.listFolder(folder.writable() + "a/b"), ElementsAre(path));

    folder.write(folder.writable() + "a/b/old.txt", "old");
    // The new name is already taken, and renaming replaces that file.
    EXPECT_TRUE(files.renameFile(folder.writable() + "a/b", "note.txt", "old.txt"));
    EXPECT_FALSE(files.isFileExist(path));
    EXPECT_EQ(files.getFileSize(folder.writable() + "a/b/old.txt"), 3);

    EXPECT_FALSE(files.removeFile(path));
    // removeFile refuses a folder; removeFolder takes it together with its contents.
    EXPECT_FALSE(files.removeFile(folder.writable() + "a"));
    EXPECT_TRUE(files.removeFolder(folder.writable() + "a"));
    EXPECT_THAT(files.listFolder(folder.writable()), IsEmpty());

    folder.write(folder.packaged() + "fixed.txt", "x");
    EXPECT_FALSE(files.writeStringToFile("y", "assets/fixed.txt"));
    EXPECT_FALSE(files.removeFile("assets/fixed.txt"));
    EXPECT_EQ(files.getStringFromFile("fixed.txt"), "x");
}

TEST_F(FileUtilsTest, asksTheGameForItsFolders)
{
    EXPECT_EQ(files.getWritablePath(), folder.writable());
    EXPECT_EQ(files.getInsyncPath(), folder.writable());
    // The game's answer may lack the final slash, which is then added. The platform's own path
    // stays as it was.
    files.setWritablePaths([] { return "/synced"; }, [] { return "/local/"; });
    EXPECT_EQ(files.getWritablePath(), "/synced/");
    EXPECT_EQ(files.getInsyncPath(), "/local/");
    EXPECT_EQ(files.getPlatformWritablePath(), folder.writable());
}

// Three threads read while this one keeps reordering the list. None of the folders 0 to 6 holds
// a.txt, so a reader that gets anything but "a" has seen the list half changed.
TEST_F(FileUtilsTest, servesThreadsWhileSearchPathsChange)
{
    folder.write(folder.packaged() + "a.txt", "a");
    std::atomic<bool> done = false;
    std::atomic<int> missed = 0;
    std::vector<std::jthread> readers;
    for (int i = 0; i < 3; ++i)
        readers.emplace_back([&] {
            while (!done)
                missed += files.getStringFromFile("a.txt") != "a";
        });
    for (int i = 0; i < 500; ++i)
        files.addSearchPath(folder.writable() + std::to_string(i % 7), i % 2);
    done = true;
    // Destroying a jthread joins it, so the count is final when it is compared.
    readers.clear();
    EXPECT_EQ(missed, 0);
}

// What is written must read back equal, with its types, markup characters and a text of mere
// blanks. The file's extension plays no part.
TEST_F(FileUtilsTest, keepsPropertyLists)
{
    const ValueMap map {
        { "名字", Value("a <b> & \"c\"") },
        { "blank", Value("  ") },
        { "count", Value(-3) },
        { "share", Value(0.1) },
        { "on", Value(true) },
        { "list", Value(ValueVector { Value(1), Value(ValueMap { { "x", Value("") } }) }) },
    };
    const std::string path = folder.writable() + "values.any";
    ASSERT_TRUE(files.writeValueMapToFile(map, path));
    EXPECT_EQ(files.getValueMapFromFile(path), map);
}

TEST_F(FileUtilsTest, survivesDamagedPropertyLists)
{
    // 100,000 nested arrays would exhaust the stack of a reader that calls itself for each level.
    // The map must still come back with its one key.
    std::string deep = "<plist><dict><key>a</key>";
    for (int i = 0; i < 100'000; ++i)
        deep += "<array>";
    for (int i = 0; i < 100'000; ++i)
        deep += "</array>";

    const std::string path = folder.writable() + "damaged.plist";
    for (const std::string& text : { std::string("<plist><dict><key>a</key><string>cut"), std::string("<plist><array/></plist>"),
             std::string("\0\1\2", 3), std::string("not xml"), std::string() }) {
        folder.write(path, text);
        EXPECT_TRUE(files.getValueMapFromFile(path).empty()) << text;
    }
    folder.write(path, deep + "</dict></plist>");
    EXPECT_EQ(files.getValueMapFromFile(path).size(), 1);
    // A key followed by another key or by the end has no value and is dropped. A number beyond the
    // range of int is held at its maximum, 2147483647.
    folder.write(path, "<plist><dict><key>lost</key><key>b</key><integer>99999999999</integer><key>end</key></dict></plist>");
    EXPECT_EQ(files.getValueMapFromFile(path), (ValueMap { { "b", Value(2147483647) } }));
}

}
