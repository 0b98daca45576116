/*
 * Sets up a world in which an activity can run without the real game. The fixture fixes time zone,
 * clock, store and network before each test and puts back zone, store hook and files afterwards.
 * The host stands in for the game: it lends the activity two nodes on the running scene and writes
 * rewards and purchases into lists that a test can compare. The fixture's hooks read its flags and
 * store when called, so a test can change them midway.
 */
#include "tests/support/activity_fixture.h"

#include "platform/base/singleton.h"
#include "platform/engine/file/memory_space.h"
#include "src/activity_lib/pages/effects.h"
#include "src/zaroz/reward/prop_info_loader.h"

#include <filesystem>
#include <fstream>
#include <unistd.h>

using actlib::Done;

FakeActivityHost::FakeActivityHost()
{
    // A scene must be running before a host is made, since it is used here unchecked.
    vestra::Scene* stage = vestra::Director::getInstance()->getRunningScene();
    slot->setPosition(200, 1400);
    pages->setContentSize(stage->getContentSize());
    stage->addChild(slot);
    stage->addChild(pages);
}

FakeActivityHost::~FakeActivityHost()
{
    slot->removeFromParent();
    pages->removeFromParent();
}

bool FakeActivityHost::addEntry(vestra::Node* entry)
{
    if (hasRoomForEntry)
        slot->addChild(entry);
    return hasRoomForEntry;
}

void FakeActivityHost::giveReward2MetaGame(const std::string& kind, int count, int minutes)
{
    // Minutes win over the count: 30 minutes of "life" become "life:30m", while 50 coins with no
    // minutes become "coin:50".
    giveRewardSilently(kind, minutes > 0 ? std::to_string(minutes) + 'm' : std::to_string(count));
}

void FakeActivityHost::giveReward2Coin(const vestra::Vec2&, int count, Done landed)
{
    // The reward is on record at once, before the landing is reported.
    giveReward2MetaGame("coin", count, 0);
    actlib::runAfter(pages, 0.5F, std::move(landed));
}

void FakeActivityHost::userWantToBuy(const std::string& productId, const std::string&, int, int, Done done, Done failed)
{
    events.push_back("buy " + productId);
    actlib::callIfSet(purchasesSucceed ? done : failed);
}

void ActivityTest::SetUp()
{
    ScreenTest::SetUp();
    // Without a TZ, zoneBefore stays empty, and TearDown removes the variable instead of setting
    // it.
    if (const char* zone = getenv("TZ"))
        zoneBefore = zone;
    // Must come before setClock, which reads its text as local time.
    useZone("UTC0");
    setClock("2026-03-04 12:00");
    becomeNewPlayer();
    vestra::UserDefaults::setSpaceHook([this] { return store.get(); });
    kivcomps::PropInfoLoader::getInstance()->loadData("MarBo道具信息.yaml");
    actlib::ActivityPlatform::get().isNetworkAvailable = [this] { return isOnline; };
    actlib::ActivityPlatform::get().isDateConfirmed = [this] { return isDateConfirmed; };
    actlib::ActivityPlatform::get().networkTime = [this] { return hasNetworkTime ? actlib::ActivityUtils::getUTC() : 0; };
}

void ActivityTest::TearDown()
{
    ScreenTest::TearDown();
    os::resetSingletons();
    // The hook refers to this fixture and its store, so it must go before they do.
    vestra::UserDefaults::setSpaceHook({});
    useZone(zoneBefore ? zoneBefore->c_str() : nullptr);
    for (const std::string& file : files)
        std::filesystem::remove(file);
}

actlib::Stamp ActivityTest::localStamp(const std::string& dateAndTime)
{
    std::tm fields {};
    // With seconds given, the added ":00" is left over, and strptime ignores what follows the
    // format.
    EXPECT_TRUE(strptime((dateAndTime + ":00").c_str(), "%Y-%m-%d %H:%M:%S", &fields)) << dateAndTime;
    return os::clock::fromLocalTime(fields);
}

void ActivityTest::useZone(const char* zone)
{
    zone ? setenv("TZ", zone, 1) : unsetenv("TZ");
    // Makes the C library take up the changed TZ.
    tzset();
}

// Frees the former store, so pointers into it must not be kept.
void ActivityTest::becomeNewPlayer() { store = vestra::createMemorySpace(); }

std::string ActivityTest::writeFile(const std::string& name, const std::string& text)
{
    // No path is used twice, since the engine remembers what it has looked for.
    static int filesSoFar = 0;
    // The process id keeps apart tests that run in parallel processes.
    const std::string path = testing::TempDir() + std::to_string(getpid()) + '_' + std::to_string(filesSoFar++) + '_' + name;
    // The temporary stream closes at the end of this statement, so the text is written before the
    // path is handed out.
    std::ofstream(path) << text;
    return files.emplace_back(path);
}
