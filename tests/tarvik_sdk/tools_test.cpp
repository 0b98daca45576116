// The stored counters, the tools and the clock.

#include "platform/base/route.h"
#include "src/tarvik_sdk/core/tarvik_time.h"
#include "src/tarvik_sdk/core/tarvik_tool.h"
#include "src/tarvik_sdk/store/tarvik_user_data.h"
#include "tests/support/zip_file.h"
#include "tests/tarvik_sdk/recording_services.h"

#include <gmock/gmock.h>

namespace fs = std::filesystem;

namespace {

// The accessors ask for the singletons anew at each use, so a test can call restart() halfway and
// carry on without holding a pointer from the earlier run.
class Tools : public SdkCoreTest {
protected:
    static TarvikFile& file() { return *TarvikFile::getInstance(); }
    static TarvikTool& tool() { return *TarvikTool::getInstance(); }

    // Writes an archive whose entries hold the word "text", which a test can read back after
    // unpacking. The names go to the writer unaltered, so entries with ".." or an absolute path
    // can be made as well.
    static void pack(const std::string& path, const Lines& names, const char* password = nullptr)
    {
        ZipEntries entries;
        for (const std::string& name : names)
            entries.emplace_back(name, "text");
        writeZipFile(path, entries, password);
    }
};

TEST_F(Tools, anInstallationRemembersItself)
{
    // Asked twice on purpose: the first question must not use up the answer, which changes only
    // with the restart further down.
    EXPECT_TRUE(file().isFirstLaunchGame());
    EXPECT_TRUE(file().isFirstLaunchGame());
    const std::string id = file().getRandomUUID();
    EXPECT_THAT(id, testing::MatchesRegex("[a-z0-9]{50}"));
    EXPECT_EQ(file().getFirstLaunchSec(), startTime);
    EXPECT_TRUE(TarvikUserData::getIsFirstInstallVersion());
    file().setMaxLevel(7);
    file().addLevelFailNum(3);
    file().addTotalInterstitialAdClickNum_facebook();
    file().setServerConfig("for version 1");
    file().addCrashRecord();
    TarvikUserData::setLastAdRequestStatus(2, false);
    TarvikUserData::getInstance()->incrementLaunchAdShowCount(1);

    // The app version is changed before restart(), so the second run finds data stored under
    // another version. Identity, first launch time, level and crash counters must survive that,
    // while the server config, saved for the earlier version, reads as empty.
    os::clock::shift(1000);
    answer("getAppVersion", "2");
    restart();
    // A lower level must not overwrite a higher one: after 7 and then 5 the stored maximum is
    // still 7.
    file().setMaxLevel(5);
    EXPECT_FALSE(file().isFirstLaunchGame());
    EXPECT_EQ(file().getRandomUUID(), id);
    EXPECT_EQ(file().getFirstLaunchSec(), startTime);
    EXPECT_FALSE(TarvikUserData::getIsFirstInstallVersion());
    EXPECT_EQ(file().getMaxLevel(), 7);
    // Read through the raw keys, so the key format itself is pinned: the level number stands in
    // front of the name, and the counter for this ad network ends in 1. Renaming a key would lose
    // the counts of existing installations.
    EXPECT_EQ(TarvikFile::getPlatformIntForKey("3levelFailNum"), 1);
    EXPECT_EQ(TarvikFile::getPlatformIntForKey("TotalInterstitialAdClickNum1"), 1);
    EXPECT_EQ(file().getServerConfig(), "");
    EXPECT_EQ(file().getCrashTimes(), 1);
    EXPECT_EQ(file().getIs2DayLoginUser(), -2);
    // An ad type without a stored result gives -1, which keeps "unknown" apart from 0 for a failed
    // request. The count of ads shown at launch starts again from 0 after the restart.
    EXPECT_EQ(TarvikUserData::getLastAdRequestStatus(1), -1);
    EXPECT_EQ(TarvikUserData::getLastAdRequestStatus(2), 0);
    EXPECT_EQ(TarvikUserData::getInstance()->getLaunchAdShowCount(1), 0);
}

TEST_F(Tools, firstLevelStatesDoNotShareAKey)
{
    // Written one after the other without a separator, 1, 23, 4 and 12, 3, 4 would both give
    // "1234". Setting the first state must leave the second untouched, so the key has to keep the
    // numbers apart.
    file().setFirstLevelState(1, 23, 4);
    EXPECT_FALSE(file().getFirstLevelState(1, 23, 4));
    EXPECT_TRUE(file().getFirstLevelState(12, 3, 4));
}

TEST_F(Tools, thePackageSetHoldsEachNameOnce)
{
    // The stored text is not valid JSON. Adding a name must then begin a new list instead of
    // failing or keeping the damaged text.
    TarvikFile::setPlatformStringForKey("TarvikAdPackageSet", "damaged");
    for (const char* name : { "a", "b", "a" })
        file().addAdPackage(name);
    EXPECT_EQ(file().getAdPackageSet(), R"(["a","b"])");
}

TEST_F(Tools, testGroupsStayOnceTheyAreDrawn)
{
    // The ranges are wide so that a group drawn again after the restart would hardly match the old
    // one by chance.
    const int first = tool().getABTestForFirstLaunchRandom("first", 100, 100'000);
    const int sticky = tool().getABTestRandomValue("sticky", { 1, 2, 3, 4, 5, 6, 7, 8, 9 });
    const int ranged = tool().getABTestRandomInt("ranged", 100, 100'000);
    EXPECT_EQ(tool().getABTestForFirstLaunchRandom("empty", std::set<int>()), 0);
    restart();
    // A group drawn at first launch is returned even when the new range, here 1 to 2, no longer
    // contains it. A test that is added later has no such draw and gives 0, since this is not the
    // first launch any more.
    EXPECT_EQ(tool().getABTestForFirstLaunchRandom("first", 1, 2), first);
    EXPECT_EQ(tool().getABTestForFirstLaunchRandom("added later", { 1, 2 }), 0);
    // These groups last only while the choices still contain them. The new list includes the old
    // value, so it stays; the list with only 20 does not, so a new draw gives 20. The range from 3
    // to 3 likewise shuts out the old value, which was at least 100.
    EXPECT_EQ(tool().getABTestRandomValue("sticky", { sticky, 10, 11, 12 }), sticky);
    EXPECT_EQ(tool().getABTestRandomValue("sticky", { 20 }), 20);
    EXPECT_EQ(tool().getABTestRandomInt("ranged", 100, 100'000), ranged);
    EXPECT_EQ(tool().getABTestRandomInt("ranged", 3, 3), 3);
}

TEST_F(Tools, randomValuesStayInTheirRange)
{
    std::set<int> drawn;
    // Comparing the whole set checks two things at once: nothing falls outside -1 to 1, and both
    // ends can be drawn. With 200 draws a missing value is practically impossible.
    for (int i = 0; i < 100; ++i)
        drawn.insert({ tool().randomInt(-1, 1), tool().randomIntEx(-1, 1) });
    EXPECT_EQ(drawn, (std::set { -1, 0, 1 }));
    // An upside-down range gives its first bound.
    EXPECT_EQ(tool().randomInt(5, 4), 5);
    // Values are drawn without repetition, so five out of 1 to 5 are all of them, and asking for
    // nine out of two yields just two.
    EXPECT_THAT(tool().randomIntVector(1, 5, 5), testing::UnorderedElementsAre(1, 2, 3, 4, 5));
    EXPECT_EQ(tool().randomIntVector(1, 2, 9).size(), 2);
    EXPECT_EQ(tool().randomString(-3), "");
}

TEST_F(Tools, daysAreCountedThreeWays)
{
    // "blocks" counts the periods of 24 hours begun since the first launch, "midnights" the
    // changes of date. Twenty minutes after the start the date has already changed, so the start
    // lies shortly before midnight: 1200 seconds give 1 block and 1 midnight, 86400 seconds give 2
    // and 1.
    const struct {
        int after, blocks, midnights;
    } cases[] = { { 0, 1, 0 }, { 20 * 60, 1, 1 }, { 86400 - 60, 1, 1 }, { 86400, 2, 1 }, { 2 * 86400, 3, 2 } };
    for (const auto& [after, blocks, midnights] : cases) {
        os::clock::freeze(startTime + after);
        EXPECT_EQ(TarvikTool::getIntervalDayForFirstLaunch(), blocks);
        EXPECT_EQ(TarvikTool::getIntervalDayForFirstLaunchUTC(), midnights);
        EXPECT_EQ(TarvikTool::getIntervalDayForFirstLaunchByRealDate(), midnights);
        EXPECT_EQ(TarvikTool::getIntervalDayForInstall(), midnights);
    }

    // The C library takes up the new zone only with tzset(). The hundred days include the change
    // to summer time, so from local midnight to local midnight there are 100 * 24 - 1 hours;
    // dividing that by 24 and cutting off the rest would give 99.
    setenv("TZ", "CET-1CEST,M3.5.0,M10.5.0/3", 1);
    tzset();
    os::clock::freeze(startTime + 100 * 86400);
    EXPECT_EQ(TarvikTool::getIntervalDayForFirstLaunchByRealDate(), 100) << "one of them had 23 hours";
}

TEST_F(Tools, unpacksAPackagedArchiveWithItsPassword)
{
    pack(folder.packaged() + "ads.zip", { "a.txt", "sub/b.txt" }, "secret");
    EXPECT_FALSE(TarvikTool::unCompress("ads.zip", "secret")) << "the package is read only";
    EXPECT_FALSE(TarvikTool::loadZIP("ads.zip", ""));
    EXPECT_TRUE(TarvikTool::loadZIP("ads.zip", "secret"));
    // The listing does not go down into "sub", and it also shows that no ads.zip is left in the
    // writable folder.
    EXPECT_EQ(TarvikTool::getFilePathVector(folder.writable()), Lines { "a.txt" });
    EXPECT_EQ(vestra::FileUtils::getInstance()->getStringFromFile(folder.writable() + "sub/b.txt"), "text");

    // A failed load must not leave an empty or partial file under the archive's name. A null path
    // and a file that is no archive simply give false.
    EXPECT_FALSE(TarvikTool::loadZIP("missing.zip", ""));
    EXPECT_FALSE(fs::exists(folder.writable() + "missing.zip"));
    EXPECT_FALSE(TarvikTool::unCompress(nullptr));
    EXPECT_FALSE(TarvikTool::unCompress((folder.writable() + "a.txt").c_str()));
}

TEST_F(Tools, hostileArchivesWriteNothingOutsideTheirFolder)
{
    // The archive lies one folder below the writable one, so "../outside" would land exactly on
    // the path that is checked. The other names reach the same place by a detour, by an absolute
    // path or as a folder entry.
    const std::string outside = folder.writable() + "outside", archive = folder.writable() + "ads/bundle.zip";
    for (const std::string& name : Lines { "../outside", "a/../../outside", "./../outside", outside, "../outside/" }) {
        // A harmless entry comes first, so the archive as a whole has to be refused even though it
        // starts with something that could be unpacked.
        pack(archive, { "good.txt", name });
        EXPECT_FALSE(TarvikTool::unCompress(archive.c_str())) << name;
        EXPECT_FALSE(fs::exists(outside)) << name;
    }
}

TEST_F(Tools, takesPathsApart)
{
    EXPECT_EQ(TarvikTool::getFileNameForPath("a/b\\c.png"), "c.png");
    EXPECT_EQ(TarvikTool::getFileNameForPath("c.png"), "c.png");
    // The cut is made at the last dot of the whole path, even when that dot belongs to a folder. A
    // name without a dot is its own suffix.
    EXPECT_EQ(TarvikTool::getFileNameNoSuffix("a/b.c/d"), "a/b");
    EXPECT_EQ(TarvikTool::getSuffix("a.tar.gz"), "gz");
    EXPECT_EQ(TarvikTool::getSuffix("plain"), "plain");
}

TEST_F(Tools, theClockIgnoresTheDeviceUntilTheServerAgrees)
{
    TarvikTime& time = *TarvikTime::getInstance();
    // shift() moves both clocks and shiftWall() only the one that a user can set. The game's time
    // is therefore 10 seconds on, while the device claims 3610.
    os::clock::shift(10);
    os::clock::shiftWall(3600); // the backend's time server goes by this clock too
    TarvikTimeInfo info = time.getTimeInfo();
    EXPECT_EQ(std::tuple(info.timestamp, info.clientTimestamp), std::tuple(startTime + 10, startTime + 3610));
    EXPECT_TRUE(info.differsFromClient && !info.isCalibrated);

    time.calibrateTime();
    // The answer of the server arrives only while pass() runs, so the time must be read again
    // afterwards.
    pass();
    info = time.getTimeInfo();
    EXPECT_EQ(info.timestamp, startTime + 3610);
    EXPECT_TRUE(!info.differsFromClient && info.isCalibrated);
}

TEST_F(Tools, aTimeServerConfirmsTheDate)
{
    TarvikTime& time = *TarvikTime::getInstance();
    EXPECT_FALSE(time.isDateConfirmed());
    time.calibrateTime();
    pass();
    EXPECT_TRUE(time.isDateConfirmed());

    constexpr int day = 86400;
    // The device may be off by less than a day in either direction: 86399 seconds still pass,
    // 86400 do not. Each shift is taken back, or the offsets would add up.
    for (const auto& [offset, isConfirmed] : { std::pair(day - 1, true), { day, false }, { 1 - day, true }, { -day, false } }) {
        os::clock::shiftWall(offset);
        EXPECT_EQ(time.isDateConfirmed(), isConfirmed) << offset;
        os::clock::shiftWall(-offset);
    }
}

TEST_F(Tools, theClockAsksEveryHundredSecondsAndThenEveryFiveHundred)
{
    std::atomic<bool> reachable = false;
    std::atomic<int> questions = 0;
    // The address has to be looked up before setRoute() puts the test's own routing in place,
    // because that routing hands it out later.
    const auto server = os::Address::parse(os::route("ntp://time.invalid:123").value());
    os::setRoute([&](const os::Address&) {
        ++questions;
        return reachable ? server : std::nullopt;
    });
    TarvikTime::getInstance();
    const auto questionsInChecks = [&](int checks) {
        for (int i = 0; i < checks; ++i) {
            director->runFrame(100, vestra::Director::FrameEnd::Visited);
            pass();
        }
        // Reading and clearing in one step makes each batch count only its own questions.
        return questions.exchange(0);
    };
    pass();
    // Without an answer there is a question every 100 seconds. Once the server can be reached, the
    // first of five checks succeeds and the next four, 400 seconds, stay silent; the sixth
    // completes the 500 seconds and asks again.
    EXPECT_EQ(questionsInChecks(3), 3);
    reachable = true;
    EXPECT_EQ(questionsInChecks(5), 1);
    EXPECT_EQ(questionsInChecks(1), 1);
}

}
