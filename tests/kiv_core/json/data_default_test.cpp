/*
 * Checks when documents built on DataDefault reach storage, either as a text in UserDefaults or as
 * a JSON file. Changes gather in the document and are written by a flush, by the background event
 * or when the document is destroyed. The fixture points FileUtils at a temporary folder and
 * afterwards undoes what the tests leave in the shared singletons.
 */
#include "src/kiv_core/json/data_default.h"

#include "platform/base/log.h"
#include "platform/engine/file/file_utils.h"
#include "platform/engine/file/user_defaults.h"
#include "platform/engine/input/event_dispatcher.h"
#include "platform/engine/scene/director.h"

#include <filesystem>
#include <gtest/gtest.h>
#include <unistd.h>

namespace fs = std::filesystem;
using vestra::FileUtils;
using vestra::UserDefaults;

namespace {

struct Document : kivcore::DataDefault {
    explicit Document(const std::string& key, bool asFile = false)
    {
        fileMode = asFile;
        setMainDataKey(key);
        setBackEvent("appEnterBackground");
        // The first event stays in force: the tests see no write after "another event", but one
        // after "appEnterBackground".
        setBackEvent("another event");
    }
    void toBackground() override
    {
        // Counts the call and passes it on; without the call to the base class the event would
        // write nothing.
        ++backgrounds;
        DataDefault::toBackground();
    }
    int backgrounds = 0;
};

class Documents : public testing::Test {
protected:
    Documents() : folder(fs::temp_directory_path() / ("documents_" + std::to_string(getpid())))
    {
        fs::create_directories(folder);
        FileUtils::getInstance()->setPlatformWritablePath(folder.string() + "/");
    }
    ~Documents() override
    {
        FileUtils::getInstance()->setPlatformWritablePath({});
        UserDefaults::getInstance()->deleteValueForKey("lives");
        fs::remove_all(folder);
        // The singletons outlive the test, so listeners and settings must not reach the next one.
        vestra::Director::getInstance()->reset();
    }

    static void enterBackground(const std::string& event = "appEnterBackground")
    {
        vestra::Director::getInstance()->getEventDispatcher()->dispatchCustomEvent(event);
    }

    fs::path folder;
};

TEST_F(Documents, areWrittenWhenChanged)
{
    auto stored = [] { return UserDefaults::getInstance()->getStringForKey("lives"); };
    {
        Document document("lives");
        // Reading a missing key notes it as null but does not count as a change, so the flush
        // below writes nothing. The null shows up later, once a real change causes a write.
        document.getIntegerForKey("count", 5);
        document.flush();
        EXPECT_EQ(stored(), "");
        document.setIntegerForKey("left", 3);
        enterBackground("another event");
        EXPECT_EQ(stored(), "");
        enterBackground();
        EXPECT_EQ(stored(), R"({"count": null, "left": 3})");
        EXPECT_EQ(document.backgrounds, 1);
        // This change has seen neither flush nor event; the end of the scope writes it, and the
        // next document reads 2.
        document.setIntegerForKey("left", 2);
    }
    EXPECT_EQ(Document("lives").getIntegerForKey("left", 0), 2);
    enterBackground(); // nobody listens any more
}

TEST_F(Documents, keepTheirChangesWhenTheFileCannotBeWritten)
{
    os::setLogSink([](int, const std::string&, const std::string&) {});
    Document document("guild", true);
    document.setStringForKey("name", "红队");
    // With the folder gone the first flush fails. The document must still count as changed, or the
    // second flush would skip the write and the name would be lost.
    fs::remove_all(folder);
    document.flush();
    fs::create_directories(folder);
    document.flush();
    os::setLogSink({});
    EXPECT_EQ(FileUtils::getInstance()->getStringFromFile(folder / "guild.json"), R"({"name": "红队"})");
}

TEST_F(Documents, ofMergedTexturesLieInTheirOwnFolder)
{
    struct Area : mtp::DataDefault {
        Area() { fileMode = true, setMainDataKey("home"); }
    };
    const fs::path own = FileUtils::getInstance()->getInsyncPath() + "mergeTexture";
    fs::create_directories(own);
    // The unnamed Area is destroyed at the end of this statement and writes its file then, so the
    // next line can read it.
    Area().setIntegerForKey("sheets", 2);
    EXPECT_EQ(FileUtils::getInstance()->getStringFromFile(own / "home.json"), R"({"sheets": 2})");
}

}
