/*
 * Follows house ads from a served archive to a closed layer, and feeds layouts to the builder's
 * reader. A test calls serveBundle() for its archives first, then startWith(), which lists them,
 * configures one pool and starts the ad system. show() opens an ad as the last child of the
 * running scene, and pressClose() closes it there; the result code then lands in codes. The last
 * two tests need no ad system and read layouts straight from the package.
 */
#include "platform/engine/builder/reader.h"
#include "platform/engine/draw/particle_system.h"
#include "platform/engine/input/event_dispatcher.h"
#include "src/kivutils/node_helpers.h"
#include "src/tarvik_sdk/ads/house/ad_layer_controller.h"
#include "src/tarvik_sdk/ads/house/builder_view.h"
#include "src/tarvik_sdk/ads/house/house_ad_controllers.h"
#include "src/tarvik_sdk/ads/house/icon_views.h"
#include "src/tarvik_sdk/store/tarvik_file.h"
#include "src/tarvik_sdk/tools/payload_codec.h"
#include "tests/tarvik_sdk/ads/ads_fixture.h"
#include "tests/tarvik_sdk/ads/damage.h"

#include <filesystem>
#include <fstream>
#include <zip.h>

using json11::Json;
using testing::ElementsAre;
using vestra::FileUtils;

namespace {

// The least that can be shown and closed: pressClose() looks for the button by the name btnClose.
constexpr char plainLayout[] = R"({"root": {"class": "KivInterstitialAd", "children": [
    {"class": "ControlButton", "member": "btnClose", "props": [["control", ["onCloseClick", "root", 32]]]}]}})";

class HouseAds : public AdsTest {
protected:
    void serveBundle(const std::string& name, const std::map<std::string, std::string>& files)
    {
        // Each call overwrites the same file, which does no harm because the answer carries the
        // bytes themselves.
        const std::string path = folder.writable() + "served.zip";
        zip_t* archive = zip_open(path.c_str(), ZIP_CREATE | ZIP_TRUNCATE, nullptr);
        for (const auto& [file, bytes] : files)
            zip_file_add(archive, file.c_str(), zip_source_buffer(archive, bytes.data(), bytes.size(), 0), 0);
        // libzip reads the buffers and writes the archive only now, so the contents must live
        // until here and the file can't be read earlier.
        zip_close(archive);
        http().serve("/files/" + name + ".zip", backend::Answer { .body = FileUtils::getInstance()->getStringFromFile(path) });
    }

    void startWith(const Lines& paths)
    {
        // Product ids follow the position: the first path is game0 and the second game1, which is
        // how a test names the game that counts as installed.
        Json::array games;
        for (const std::string& path : paths)
            games.push_back(
                Json::object { { "productId", "game" + std::to_string(games.size()) }, { "adsId", "a&b" }, { "Path", path } });
        // The list travels encoded inside "data", while the answer around it is plain JSON.
        http().answerInstead("/house-ads/gateway.php?act=106",
            { .body = Json(Json::object { { "status", 1 }, { "data", tarvik::encodePayload(Json(games).dump()) } }).dump() });
        configure({ { "interstitials", R"("pools": {)" + pool("tarvik", R"("house")") + "}" } });
        TarvikFile::getInstance()->setDeviceId("device");
        start();
        // Leaves time for the list and then for the downloads that it leads to.
        pass(6);
    }

    void show()
    {
        // "page" is the name that configure() gives to the page of interstitials.
        utils().getInterstitialUtils()->show(
            "page", [this](const ad::InterstitialShowResult& result) { codes.push_back(result.code); });
        pass();
    }

    void pressClose()
    {
        // An opened ad is the scene's last child. The reference keeps the button alive while its
        // own action takes the layer away.
        const vestra::RefPtr button
            = director->getRunningScene()->getChildren().back()->getChildByName<vestra::Control>("btnClose");
        button->sendActionsForControlEvents(vestra::Control::TouchUpInside);
        pass(0.5F);
    }

    const std::string files = "https://files.invalid/files/";
    std::vector<int> codes;
};

TEST_F(HouseAds, aDownloadedAdIsShownClickedAndClosed)
{
    serveBundle("one", { { "one/KivInterstitialAd.qsb", plainLayout } });
    answer("isInstalledApp", "game1");
    startWith({ files + "one.zip", files + "installed.zip" });
    // Both listed ads count, although the second is installed and its archive is not served.
    EXPECT_EQ(TarvikAdController::getInstance()->getTarvikInterstitialAd("house")->getAdMaxNum(), 2);
    const auto searchPaths = FileUtils::getInstance()->getSearchPaths();

    show();
    // Empties the list of requests, so that the check below sees only those from the click and the
    // close.
    http().takeRequests();
    KivAdLayerController::getInstance()->clickInterstitial();
    pressClose();
    EXPECT_THAT(codes, ElementsAre(1));
    // The ampersand must be escaped on its way, or the field would end after "a".
    EXPECT_THAT(http().takeRequests(),
        testing::Contains(testing::Truly([](const auto& request) { return request.field("adsId") == "a&b"; })));
    // Whatever the show adds to the search paths must be gone after the close.
    EXPECT_EQ(FileUtils::getInstance()->getSearchPaths(), searchPaths);
    EXPECT_THAT(worth->booked, ElementsAre("house"));
}

TEST_F(HouseAds, anAdThatCannotBeBuiltFailsItsShowAndBlocksNoOther)
{
    // A lone brace is no layout, so this ad downloads but cannot be built.
    serveBundle("bad", { { "bad/KivInterstitialAd.qsb", "{" } });
    serveBundle("good", { { "good/KivInterstitialAd.qsb", plainLayout } });
    startWith({ files + "bad.zip", files + "good.zip" });
    for (int i = 0; i < 5; ++i) // Every other one finds nothing loaded, and loads.
        show();
    pressClose();
    // A failed show reports 6 at once. The fifth opens the good ad, whose 1 comes only with the
    // close.
    EXPECT_THAT(codes, ElementsAre(6, 6, 6, 6, 1));
}

TEST_F(HouseAds, theSingleIconPassesOverInstalledGamesAndEachHolderOpensItsAd)
{
    for (const std::string name : { "one", "two", "three" })
        serveBundle(name,
            { { name + "/KivInterstitialAd.qsb", plainLayout }, { name + '/' + name + "_adIcon.plist", "sheet" },
                { name + '/' + name + "_adIcon.qsb", "layout" } });
    // game1 is the bundle "two", which leaves games 0 and 2.
    answer("isInstalledApp", "game1");
    startWith({ files + "one.zip", files + "two.zip", files + "three.zip" });
    TarvikIconAdController& icon = *TarvikIconAdController::getInstance();
    icon.init("1");
    TarvikTableViewAdController::getInstance()->init("2");
    pass(2);
    // Two games listed twice make four entries, so the index runs from 0 to 3 and starts over.
    for (const int expected : { 0, 1, 2, 3, 0, 1, 2 }) // Each of the two games is listed twice.
        EXPECT_EQ(icon.getNextIconPath().adIndex, expected);

    KivAdLayerController& layers = *KivAdLayerController::getInstance();
    // Each opener stands with the index of the game it must show, counted over all three. Entry 1
    // of the table is game 2, as the installed game 1 is passed over.
    const std::pair<std::function<void()>, int> openers[] { { [&] { layers.openIconAdLayer(); }, 2 },
        { [&] { layers.openCallbackAdLayer("house"); }, 0 }, { [&] { layers.openTableViewAdLayer(1); }, 2 } };
    const size_t withoutAd = director->getRunningScene()->getChildren().size();
    for (const auto& [open, game] : openers) {
        open();
        pass();
        // Exactly one layer more than before. This also proves in the next round that the last ad
        // was removed.
        ASSERT_EQ(director->getRunningScene()->getChildren().size(), withoutAd + 1);
        EXPECT_EQ(layers.getCurAdIndex(), game);
        pressClose();
    }
    // Entries 0 and 1 are the two games left, so 2 lies past the end and nothing may open.
    layers.openTableViewAdLayer(2);
    pass();
    EXPECT_EQ(director->getRunningScene()->getChildren().size(), withoutAd);
}

TEST_F(HouseAds, anAdListsTheOtherGamesAndATouchOnOneSwitchesToIt)
{
    // Unlike the plain layout, this one has a nodeTableView, the place for the list of other
    // games.
    constexpr char withList[] = R"({"root": {"class": "KivInterstitialAd", "children": [
        {"class": "ControlButton", "member": "btnClose", "props": [["control", ["onCloseClick", "root", 32]]]},
        {"class": "Node", "member": "nodeTableView", "props": [["position", [0, 200, 0]]]}]}})";
    for (const std::string name : { "one", "two", "three" }) {
        const std::string icon = R"({"sequences": [{"id": 0, "name": "open", "length": 0.1}], "root": {"class": ")" + name
            + R"(_adIcon", "props": [["contentSize", [528, 528]]]}})";
        serveBundle(name,
            { { name + "/KivInterstitialAd.qsb", withList }, { name + '/' + name + "_adIcon.plist", "sheet" },
                { name + '/' + name + "_adIcon.qsb", icon } });
    }
    startWith({ files + "one.zip", files + "two.zip", files + "three.zip" });
    // Searches the whole scene and sorts by world position, so front() is the leftmost icon.
    const auto icons = [&] {
        std::vector<vestra::Node*> found;
        kivutils::iterateNode(director->getRunningScene(), [&](vestra::Node* node) {
            if (dynamic_cast<TarvikIconLayer*>(node))
                found.push_back(node);
        });
        std::ranges::sort(found, {}, [](vestra::Node* icon) { return icon->convertToWorldSpace({}).x; });
        return found;
    };
    KivAdLayerController& layers = *KivAdLayerController::getInstance();
    const auto gameOnScreen = [&] { return layers.getTarvikAd()->getIconPloxPath(layers.getCurAdIndex()).sceneFile; };

    show();
    // The ad for "one" lists "two" and "three", so the first touch leads to "two". That ad lists
    // "one" and "three", so the second touch leads back.
    for (const char* next : { "two_adIcon", "one_adIcon" }) { // The first of the other two.
        pass(0.5F);
        ASSERT_EQ(icons().size(), 2U) << next;
        // A third of 528 points draws the icon 176 points wide.
        EXPECT_FLOAT_EQ(icons().front()->getScale(), 1 / 3.F);
        using enum vestra::EventDispatcher::TouchPhase;
        int64_t finger = 1;
        // 264 is half of 528, the icon's middle in its own coordinates; the dispatcher wants it in
        // those of the world.
        vestra::Vec2 middle = icons().front()->convertToWorldSpace({ 264, 264 });
        for (const auto phase : { Began, Ended })
            director->getEventDispatcher()->dispatchTouches(phase, 1, &finger, &middle);
        pass();
        EXPECT_THAT(gameOnScreen(), testing::HasSubstr(next));
    }
    // Switching games does not end the show: no code comes before the close, and then just one for
    // the whole visit.
    EXPECT_THAT(codes, testing::IsEmpty());
    pressClose();
    EXPECT_THAT(codes, ElementsAre(1));
    EXPECT_THAT(icons(), testing::IsEmpty());
}

TEST_F(HouseAds, noAnswerReachesOutsideTheBundlesOwnFolder)
{
    // This folder stands for a player's progress. The archives carry a file of the same name with
    // other content, so an overwrite would show as "lost" in the last check.
    const std::string saves = FileUtils::getInstance()->getInsyncPath() + "saves";
    FileUtils::getInstance()->createFolder(saves);
    FileUtils::getInstance()->writeStringToFile("progress", saves + "/game");
    serveBundle("saves", { { "saves/game", "lost" } });
    serveBundle("climber", { { "../saves/game", "lost" }, { "../../saves/game", "lost" } });
    // Empty and dotted names, a path without a host, a bundle named like the folder, and members
    // that climb out of theirs: none may become an ad.
    startWith({ "", "/", "..", files + "..", files + "...zip", "saves", files + "saves.zip", files + "climber.zip" });
    EXPECT_FALSE(TarvikAdController::getInstance()->isHasAd("house"));
    EXPECT_THAT(TarvikAdController::getInstance()->getTarvikInterstitialAd("house")->getIconPloxPathArray(), testing::IsEmpty());
    EXPECT_EQ(FileUtils::getInstance()->getStringFromFile(saves + "/game"), "progress");
}

TEST_F(HouseAds, timelinesMoveNodesAndParticleSettings)
{
    package("t.qsb",
        R"({"sequences": [{"id": 3, "name": "go", "length": 1}], "root": {"class": "Node", "props": [["contentSize", [200, 100]]],
        "children": [{"class": "ParticleSystemQuad", "props": [["speed", [50, 10]]], "tracks": {"3": {
            "position": [[0, [0, 0, 0]], [1, [100, 100, 1]]], "speed": [[0, [50, 10]], [1, [100, 20]]],
            "opacity": [[0, 0, 0], [1, 300]]}}}, {"class": "Unheard of"}]}})");
    vestra::builder::Reader reader(ad::houseAdFactories());
    vestra::Node* root = reader.readNodeGraphFromFile("t.qsb");
    // The class without a factory is skipped, and its sibling is still built.
    ASSERT_EQ(root->getChildrenCount(), 1U);
    director->getRunningScene()->addChild(root);
    auto& system = dynamic_cast<vestra::ParticleSystemQuad&>(*root->getChildren()[0]);
    vestra::builder::TimelinePlayer& animations = *reader.getTimelinePlayer();

    animations.runAnimationsForSequenceNamed("go");
    pass(0.55F);
    // The last key puts x at 100 percent of the parent's width of 200, so halfway is about 100.
    // The margin of 11 covers one frame of 0.05 seconds, which moves it by 10.
    EXPECT_NEAR(system.getPositionX(), 100, 11);
    // Halfway from 50 to 100.
    EXPECT_NEAR(system.getSpeed(), 75, 3);
    // Opacity has already jumped to its last key, and 300 kept in eight bits is 300 - 256 = 44.
    EXPECT_EQ(system.getOpacity(), 44);
    pass(1);
    EXPECT_EQ(animations.getRunningSequenceName(), "");
    // The same timeline as a plain action, shifted by 5 points: it ends at 200 + 5.
    system.runAction(animations.getNodeAniByName("go", &system, { 5, 0 }));
    pass(1.2F);
    EXPECT_FLOAT_EQ(system.getPositionX(), 205);
}

TEST_F(HouseAds, aDamagedLayoutNeverCrashes)
{
    std::ifstream file(SOURCE_FOLDER "/content/house_ads/bundle/KivInterstitialAd.qsb");
    const Json sound = parse({ std::istreambuf_iterator<char>(file), {} });
    // The default seed is fixed by the standard, so each run damages the layout in the same way.
    std::mt19937 random;
    int built = 0;
    for (int round = 0; round < 150; ++round) {
        package("t.qsb", damaged(sound, random, 4).dump());
        vestra::builder::NodeFactories factories = ad::houseAdFactories();
        // A plain layer takes the place of the ad's own class, as no ad is being shown behind it.
        factories.registerFactory("KivInterstitialAd", vestra::builder::NodeFactory::of<vestra::Layer>());
        vestra::builder::Reader reader(factories);
        // A null root is a fair outcome for a damaged layout; only a crash is not.
        if (vestra::Node* root = reader.readNodeGraphFromFile("t.qsb")) {
            director->getRunningScene()->addChild(root);
            // Alternates sequences 0 and 1 with tweens of 0, 0.05 and 0.1 seconds, so the six
            // pairs all occur.
            reader.getTimelinePlayer()->runAnimationsForSequenceIdTweenDuration(round % 2, static_cast<float>(round % 3) / 20);
            pass();
            root->removeFromParent();
            ++built;
        }
    }
    // Without this, a reader that refused each layout would pass. More than 100 of the 150 must
    // still yield a node.
    EXPECT_GT(built, 100);
}

}
