/*
 * Gives each test a game with storage and a data folder of its own, and takes both away
 * afterwards. Settings are read through a hook that returns the current `storage`, so a kill or a
 * new player only has to exchange that pointer. kill() drops what is in memory but keeps storage
 * and files, while becomeNewPlayer() builds on it and drops those as well. The recorders turn
 * reports into lines of text that a test can compare.
 */
#include "tests/marbo_proj/support/project_fixture.h"

#include "platform/base/json.h"
#include "platform/base/singleton.h"
#include "platform/engine/file/file_utils.h"
#include "platform/engine/file/memory_space.h"
#include "src/marbo_game/ab_test/kiv_ab_test.h"
#include "src/marbo_proj/services/build_switches.h"
#include "src/marbo_proj/start/game_application.h"
#include "tests/support/screen_test.h"

#include <fmt/core.h>
#include <fstream>

namespace z5 {

namespace {

// Each pair has a space before it, as in " 3:2 5:1", so an empty list adds nothing to the line.
std::string listed(const IStatisticsService::Items& items)
{
    std::string text;
    for (const auto& [item, count] : items)
        text += fmt::format(" {}:{}", item, count);
    return text;
}

}

void RecordedStatistics::customInt(int index, int value) { lines.push_back(fmt::format("counter {} = {}", index, value)); }

void RecordedStatistics::updatePropNum(int placement, int item, int count, int, const Items& linked)
{
    lines.push_back(fmt::format("at {} item {}:{}{}", placement, item, count, listed(linked)));
}

void RecordedStatistics::purchase(int placement, int serial, float dollars, int, const Items& linked)
{
    lines.push_back(fmt::format("at {} product {} for {}{}", placement, serial, dollars, listed(linked)));
}

void RecordedStatistics::levelStart(int group, int level) { lines.push_back(fmt::format("group {} starts {}", group, level)); }

void RecordedStatistics::levelEnd(const LevelEndReport& report)
{
    lines.push_back(fmt::format("group {} ends {} as {}", report.group, report.level, static_cast<int>(report.kind)));
}

// Neither outcome is called here: the page waits until the test calls `succeed` or `fail`. Another
// request replaces both.
void RecordedAds::showVideo(const std::string& page, Outcome rewarded, Outcome failed)
{
    pages.push_back(page);
    succeed = std::move(rewarded);
    fail = std::move(failed);
}

ProjectFixture::ProjectFixture()
{
    // The lambda looks up `storage` at each call, so exchanging it later needs no new hook.
    vestra::UserDefaults::setSpaceHook([this] { return storage.get(); });
    storage = vestra::createMemorySpace();
    os::resetSingletons();
    std::filesystem::create_directories(dataFolder);
    vestra::FileUtils::getInstance()->setPlatformWritablePath(dataFolder);
}

ProjectFixture::~ProjectFixture()
{
    // This creates the data folder again, so the folder is removed after it. The hook refers to
    // this fixture and has to be gone before the fixture is.
    becomeNewPlayer();
    vestra::FileUtils::getInstance()->setPlatformWritablePath({});
    std::filesystem::remove_all(dataFolder);
    _playerProj = _recorderProj = false;
    vestra::UserDefaults::setSpaceHook({});
    // The stage outlives the game's own resolution, so the next test gets the usual one back.
    director->getGLView()->setDesignResolutionSize(width, height, vestra::ResolutionPolicy::WidthFixed);
}

void ProjectFixture::joinGroup(int group) { VersionConfig::current() = VersionConfig::only(group); }

void ProjectFixture::launch(std::optional<int> level)
{
    director->reset();
    useLanguage("en"); // There is no phone to ask.
    if (!allowsOffers)
        keepOffersAway();
    // A failed assertion leaves only launch(); the test itself goes on.
    ASSERT_TRUE(os::singleton<z5Application>()->launch());
    // Without a level the saved one stays, which is what a launch after a kill needs.
    if (level)
        feature<IGamePlayFeature>().setLevelID(*level);
    // The frames take no game time, so the test's clock starts when the first scene is there.
    for (int i = 0; i < 1000 && feature<INavigatorFeature>().getSceneType() == z5SceneType::none; ++i)
        frame(0);
    scene = director->getRunningScene();
    ASSERT_NE(feature<INavigatorFeature>().getSceneType(), z5SceneType::none);
}

void ProjectFixture::replaceFile(const std::string& name, const std::string& text)
{
    const std::string folder = dataFolder + "_game_data/replaced/"; // Elsewhere the game would take it for an older game's file.
    std::filesystem::create_directories(folder);
    std::ofstream(folder + name) << text;
    // The folder goes to the front of the search path and so wins over the package. A second
    // replacement of the same name overwrites the first.
    vestra::FileUtils::getInstance()->addSearchPath(folder, true);
}

void ProjectFixture::keepOffersAway()
{
    std::string error;
    // This may be a file that was replaced before. An offer that an earlier launch has erased
    // stays away until becomeNewPlayer(), even if it is allowed by then.
    const std::string text = vestra::FileUtils::getInstance()->getStringFromFile("actConf.json");
    json11::Json::object sheets = json11::Json::parse(text, error).object_items();
    for (const char* offer : { "LavaTreasure", "MagicCauldron", "Roulette", "SimpleNoAds", "EndlessEnergy", "RuziFortune",
             "TilePass", "HiddenTemple", "IslandTreasure", "StarsRush", "ShoppingCartRush", "Socks" }) {
        if (offer != allowedOffer)
            sheets.erase(offer);
    }
    replaceFile("actConf.json", json11::Json(sheets).dump());
}

void ProjectFixture::kill()
{
    // What the game still writes while it is taken down goes into an empty space that is thrown
    // away; the real one comes back at the end.
    std::unique_ptr<vestra::KeyValueSpace> kept = std::exchange(storage, vestra::createMemorySpace());
    scene = nullptr;
    os::resetSingletons();
    director->reset();
    os::resetSingletons(); // Those that nodes have asked for while they went.
    storage = std::move(kept);
}

void ProjectFixture::becomeNewPlayer()
{
    // Has to come first: kill() puts the old storage back when it ends, and the game could still
    // write files while it goes.
    kill();
    storage = vestra::createMemorySpace();
    std::filesystem::remove_all(dataFolder);
    std::filesystem::create_directories(dataFolder);
    // The group is forgotten too, so joinGroup() is needed again.
    VersionConfig::current() = {};
}

}
