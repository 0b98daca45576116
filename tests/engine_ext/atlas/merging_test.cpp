// A screen whose pictures come from a sheet, from single files and from a bitmap font, before and after it is merged.
#include "platform/base/singleton.h"
#include "platform/engine/action/task_pool.h"
#include "platform/engine/draw/sprite.h"
#include "platform/engine/file/user_defaults.h"
#include "platform/engine/render/worker_context.h"
#include "platform/engine/text/label.h"
#include "platform/engine/texture/sprite_frame_cache.h"
#include "src/engine_ext/atlas/packer/pack_images.h"
#include "src/engine_ext/atlas/tex_batch_service.h"
#include "tests/engine/temporary_folder.h"
#include "tests/support/log_lines.h"
#include "tests/support/stage.h"

#include <filesystem>
#include <future>
#include <gmock/gmock.h>
#include <thread>

namespace mtp {
namespace {

using namespace vestra;
using pkr::Pixels;

// No two pixels are alike, so a wrong turn or place shows. The colours change slowly, so lossy files stay near them.
Pixels gradient(int width, int height, int margin = 0)
{
    Pixels pixels(width, height);
    // The margins are uneven, so that trimming also moves the centre. 50 x 41 with a margin of 6
    // is filled from x 12 to 43 and from y 6 to 28.
    for (int y = margin; y < height - 2 * margin; ++y) {
        // The width in blue tells the pictures apart. Red and green fit into a byte for x and y up
        // to 107.
        for (int x = 2 * margin; x < width - margin; ++x)
            pixels.at(x, y) = { uint8_t(40 + x * 2), uint8_t(40 + y * 2), uint8_t(width), 255 };
    }
    return pixels;
}

class Merging : public Stage {
protected:
    void SetUp() override
    {
        Stage::SetUp();
        searchPaths = FileUtils::getInstance()->getSearchPaths();
        // Merged files outlast restart(), as the first test shows, so each test takes an area name
        // of its own and cannot be answered with another test's result.
        static int areas = 0;
        request = { .areaId = "area" + std::to_string(++areas),
            .version = 1,
            .singleImages = { "loose/trimmed.png", "tall.png" },
            .plists = { { "sheet.plist", { "upright.png", "turned.png", "flat.png" } } } };
        fonts = { { { .fntName = "font.fnt", .newFntName = request.areaId + ".fnt", .text = "ab " } } };
        writeSources();
    }
    void TearDown() override
    {
        // Clearing uses the scene, so it comes before the base class tears the stage down.
        restart();
        FileUtils::getInstance()->setSearchPaths(searchPaths);
        Stage::TearDown();
    }

    void writeSources()
    {
        std::filesystem::create_directories(folder.packaged() + "loose");
        gradient(50, 41, 6).savePng(folder.packaged() + "loose/trimmed.png");
        gradient(12, 70).savePng(folder.packaged() + "tall.png");
        Pixels sheet(200, 100);
        sheet.draw(gradient(30, 20), 0, 0);
        // A turned picture lies on the sheet with its sides swapped: 60 x 10 covers x 40 to 49 and
        // y 5 to 64. Its frame below still gives the size as 60 x 10 and marks the turn.
        sheet.draw(gradient(60, 10).turnedClockwise(), 40, 5);
        sheet.draw(gradient(10, 64).turnedClockwise(), 60, 5);
        sheet.savePng(folder.packaged() + "sheet.png");
        const auto frame = [](const char* rect, bool turned, const char* offset, const char* size) {
            return Value(ValueMap { { "textureRect", Value(rect) }, { "textureRotated", Value(turned) },
                { "spriteOffset", Value(offset) }, { "spriteSourceSize", Value(size) } });
        };
        // upright.png stands for a trimmed picture: 30 x 20 pixels are left of 40 x 30, and their
        // centre is off by (2, -3).
        const ValueMap frames { { "upright.png", frame("{{0,0},{30,20}}", false, "{2,-3}", "{40,30}") },
            { "turned.png", frame("{{40,5},{60,10}}", true, "{0,0}", "{60,10}") },
            { "flat.png", frame("{{60,5},{10,64}}", true, "{0,0}", "{10,64}") } };
        const ValueMap metadata { { "format", Value(3) }, { "realTextureFileName", Value("sheet.png") } };
        FileUtils::getInstance()->writeValueMapToFile(
            { { "frames", Value(frames) }, { "metadata", Value(metadata) } }, folder.packaged() + "sheet.plist");
        gradient(90, 30).savePng(folder.packaged() + "font.png");
        // The font also has a c, which the request's text "ab " leaves out, so tests can ask for a
        // character that is not merged. The space has an advance but no pixels.
        TemporaryFolder::write(folder.packaged() + "font.fnt",
            "info face=\"Test\" size=20 spacing=1,1\ncommon lineHeight=30 base=24 pages=1\npage id=0 file=\"font.png\"\n"
            "char id=32 x=0 y=0 width=0 height=0 xoffset=0 yoffset=0 xadvance=10 page=0\n"
            "char id=97 x=2 y=2 width=14 height=20 xoffset=0 yoffset=2 xadvance=20 page=0\n"
            "char id=98 x=32 y=2 width=18 height=24 xoffset=2 yoffset=0 xadvance=22 page=0\n"
            "char id=99 x=62 y=4 width=16 height=20 xoffset=0 yoffset=4 xadvance=20 page=0\n");
    }

    TexBatchService& service() { return *TexBatchService::getInstance(); }
    int status() { return service().getMergeResult(request.areaId).status; }

    // Acts as a new run of the game: nodes, singletons and sprite frames go, files on disk stay.
    // The label member keeps the old label alive until openScreen() puts a new one there.
    void restart()
    {
        scene->removeAllChildren();
        os::resetSingletons();
        SpriteFrameCache::getInstance()->removeAll();
    }

    void openScreen()
    {
        // Makes the service, if there is none yet, before a node with a merge ID exists.
        service();
        Node* root = Node::create();
        root->isMergeRoot = true;
        root->setMergeID(request.areaId);
        scene->addChild(root);
        SpriteFrameCache::getInstance()->addSpriteFramesWithFile("sheet.plist");
        label = Label::create();
        float y = 20;
        for (Node* node : std::vector<Node*> { Sprite::createWithFrameName("upright.png"), Sprite::create("loose/trimmed.png"),
                 Sprite::createWithFrameName("turned.png"), label, Sprite::create("tall.png"),
                 Sprite::createWithFrameName("flat.png") }) {
            node->setAnchorPoint({});
            // Steps of 90 are more than the tallest picture's 70, which keeps the nodes apart as
            // drawScreen() needs it.
            node->setPosition(20, std::exchange(y, y + 90));
            root->addChild(node);
        }
        // Text and font are set once the label hangs below the merge root, so its area can be
        // found through its parent.
        label->setString("a b");
        label->setBitmapFont("font.fnt");
    }

    // Gives the draw calls. Nothing overlaps, so there is one for each texture.
    int drawScreen()
    {
        // This also renews the picture, so a test that compares two screens must hold on to the
        // earlier one itself.
        draw();
        return director->getRenderer()->getDrawnBatches();
    }
    int greatestDifferenceTo(const Image& other) const
    {
        int greatest = 0;
        // Compares byte by byte over the length of the other image, so both must come from a stage
        // of the same size.
        for (size_t i = 0; i < other.getLength(); ++i)
            greatest = std::max(greatest, std::abs(other.getData()[i] - picture->getData()[i]));
        return greatest;
    }

    // Sleeps a millisecond a frame to give worker threads real time, while the frames let the
    // engine thread do its share. It gives up after 30,000 frames, which is at least 30 seconds.
    // Game time stands still unless secondsAFrame is given. A failed assertion leaves this
    // function but not the test that called it.
    void waitUntil(const std::function<bool()>& over, float secondsAFrame = 0)
    {
        for (int frame = 0; frame < 30'000 && !over(); ++frame) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            director->runFrame(secondsAFrame, Director::FrameEnd::Visited);
        }
        ASSERT_TRUE(over());
    }
    // In an area that is merged already, this waits for the new work only if the request itself
    // takes the status away from merged.
    void merge()
    {
        service().requestMerge(request, fonts);
        waitUntil([this] { return status() == merged; });
    }

    TemporaryFolder folder;
    LogLines log;
    std::vector<std::string> searchPaths;
    RequestMergeImage request;
    RequestMergeFont1 fonts;
    RefPtr<Label> label;
};

TEST_F(Merging, theScreenLooksTheSameInOneDrawCallAlsoInTheNextRun)
{
    openScreen();
    // The textures are the sheet, trimmed.png, tall.png and the page of the font.
    EXPECT_EQ(drawScreen(), 4);
    const RefPtr<Image> before = picture;
    merge();
    EXPECT_EQ(drawScreen(), 1);
    // Just a rounding step is allowed here, unlike below, where the sheet is read back from its
    // file.
    EXPECT_LE(greatestDifferenceTo(*before), 1);

    restart();
    // No frame runs between this request and the check, so the answer must come at once from what
    // the first run left on disk.
    service().requestMerge(request, fonts);
    ASSERT_EQ(status(), merged) << "nothing is new, so nothing is packed";
    EXPECT_EQ(service().getMergeResult(request.areaId).version, 1);
    openScreen();
    // The scene reader does these two steps for an area that is merged already.
    for (const std::string& sheet : service().getMergeResult(request.areaId).plists)
        SpriteFrameCache::getInstance()->addSpriteFramesWithFile(sheet);
    notifyMergeFinish(request.areaId);
    EXPECT_EQ(drawScreen(), 1);
    EXPECT_LE(greatestDifferenceTo(*before), 40) << "the file is lossy";
}

TEST_F(Merging, aSheetIsTheSameWhetherTheWorkerOrTheEngineThreadUploadsIt)
{
    const auto workerCanUpload = [] { return std::async(std::launch::async, gl::runInWorkerContext, [] {}).get(); };
    // Without fonts the label stays on its own page, so the draw calls are compared with each
    // other and not with 1.
    fonts = {};
    openScreen();
    merge();
    EXPECT_TRUE(workerCanUpload());
    const int drawCalls = drawScreen();
    const RefPtr<Image> fromWorker = picture;

    // Jobs run in turn, so the merge waits behind this one until its context has been taken away.
    std::promise<void> closed;
    // The future is shared because its get() is const, so a lambda that is not mutable can call
    // it.
    TaskPool::enqueue(
        TaskPool::Others, [wait = closed.get_future().share()] { wait.get(); }, nullptr);
    // The request has not changed, so without this it would be answered from what is there and
    // nothing would be uploaded again.
    request.forceMerge = true;
    service().requestMerge(request, fonts);
    gl::closeWorkerContext();
    closed.set_value();
    waitUntil([this] { return status() == merged; });
    // The worker still has no context, so the sheet drawn next was uploaded by the engine thread.
    EXPECT_FALSE(workerCanUpload());
    EXPECT_EQ(drawScreen(), drawCalls);
    EXPECT_EQ(greatestDifferenceTo(*fromWorker), 0);
}

TEST_F(Merging, aNewCharacterGoesBackToTheWholeFontUntilItIsMergedToo)
{
    openScreen();
    merge();
    label->setString("abc");
    // One call is for the merged sheet and one for the font's own page. The missing c takes a and
    // b back there with it.
    EXPECT_EQ(drawScreen(), 2);
    const RefPtr<Image> before = picture;
    // Asks for c alone. That "abc" then fits into one draw call shows that a and b from the
    // earlier merge are kept.
    fonts.fonts[0].text = "c";
    merge();
    EXPECT_EQ(drawScreen(), 1);
    EXPECT_LE(greatestDifferenceTo(*before), 1);
}

TEST_F(Merging, whatCannotBePackedStaysOnItsSource)
{
    openScreen();
    drawScreen();
    const RefPtr<Image> before = picture;
    // The files are spoiled after the screen was drawn, so the nodes already have good textures
    // while the packing meets bad files.
    TemporaryFolder::write(folder.packaged() + "tall.png", "no picture");
    TemporaryFolder::write(folder.packaged() + "font.fnt", "no font");
    Pixels wide(4090, 1);
    // Opaque up to its edges, so trimming cannot make it narrower, and at 4090 pixels it finds no
    // place on a sheet.
    std::ranges::fill(wide.data, pkr::Pixel { 1, 1, 1, 255 });
    wide.savePng(folder.packaged() + "wide.png");
    // Pictures lose their folder in the merged sheet, so this one has the same name as flat.png
    // from the source sheet, and neither of the two is packed.
    gradient(9, 9).savePng(folder.packaged() + "loose/flat.png");
    request.singleImages.insert({ "wide.png", "missing.png", "loose/flat.png" });
    merge();
    EXPECT_THAT(getSpriteFramesNamesFromPlistFile("mergetexture_" + request.areaId + ".plist"),
        testing::ElementsAre("trimmed.png", "turned.png", "upright.png"));
    EXPECT_FALSE(service().getMergeResultOfFnt(request.areaId, "font.fnt", "").useNewFnt);
    // The merged sheet now has upright.png, turned.png and trimmed.png. The source sheet is still
    // needed for flat.png, and tall.png and the font page stay as they were.
    EXPECT_EQ(drawScreen(), 4);
    EXPECT_LE(greatestDifferenceTo(*before), 1);
}

TEST_F(Merging, aDiskThatTakesNothingIsGivenUpAndOthersGoOn)
{
    openScreen();
    // Takes the name of the sheet's file with a folder. As it is not empty, it can be neither
    // overwritten by a file nor removed like one.
    std::filesystem::create_directories(prepareMergeFolder() + "mergetexture_" + request.areaId + ".webp/in_the_way");
    service().requestMerge(request, fonts);
    service().requestMerge({ .areaId = "empty" + request.areaId }, {});
    const std::string givenUp
        = "mergeTexture/mergetexture_" + request.areaId + " cannot be written; the source sheets stay in use";
    // Each frame counts as a second here, so delays in game time pass quickly. The second area has
    // nothing to pack and must finish although the first one fails.
    waitUntil([&] { return service().getMergeResult("empty" + request.areaId).status == merged && log.has(givenUp); }, 1);
    EXPECT_EQ(status(), mergeRequested);
    EXPECT_EQ(drawScreen(), 4);
}

TEST_F(Merging, aDeclaredAreaStartsWhenItsFirstLabelAsks)
{
    // The next declaration of the same area replaces this one, which is why wrong.png has no
    // sheets at the end.
    service().preSetMerge({ .areaId = request.areaId, .singleImages = { "wrong.png" } }, {});
    service().preSetMerge(request, fonts);
    EXPECT_EQ(status(), neverMerged);
    openScreen();
    waitUntil([this] { return status() == merged; });
    EXPECT_EQ(drawScreen(), 1);
    const auto codeOf = [&](const std::string& font, const char* text) {
        return service().getMergeResultOfFnt(request.areaId, font, text).code;
    };
    // The c is in the font but not in the request's text, other.fnt is not in the request at all,
    // and the third name is that of the merged font itself.
    EXPECT_EQ(codeOf("font.fnt", "c"), 2);
    EXPECT_EQ(codeOf("other.fnt", ""), 4);
    EXPECT_EQ(codeOf(request.areaId + ".fnt", ""), 10);
    EXPECT_EQ(service().getMergeResultOfSigleImg(request.areaId, "trimmed.png").status, merged);
    EXPECT_TRUE(service().getMergeResultOfSigleImg(request.areaId, "wrong.png").plists.empty());
}

TEST_F(Merging, aScaledJobIsNumberedOverItsSheetsAndAMeasuredOneWritesNothing)
{
    // The pictures are 12 x 70 and 90 x 30. Neither side by side nor one above the other do they
    // fit into 100 x 80, so there are two sheets.
    pkr::PackCfg config { .image_files = { "tall.png", "font.png" },
        .allow_rotation = false,
        .width = 100,
        .height = 80,
        .scale = 0.5f,
        .measure_only = true,
        .output_name = "B",
        .webp = false,
        .output_dir = folder.writable() };
    for (const auto first : { pkr::CallBackParam::measured, pkr::CallBackParam::ready }) {
        std::vector<int> statuses;
        pkr::packImages(config, [&](const pkr::CallBackParam* report) {
            statuses.push_back(report->status);
            // A measured sheet is reported in full size, a packed one after scaling by 0.5.
            EXPECT_EQ(report->sizes, std::vector(2, config.measure_only ? Size(100, 80) : Size(50, 40)));
        });
        // Stops at the first report, yet both are checked right after it, so they have to arrive
        // within the same frame. The callback holds references to locals of this loop.
        waitUntil([&] { return !statuses.empty(); });
        EXPECT_THAT(statuses, testing::ElementsAre(first, pkr::CallBackParam::written));
        EXPECT_EQ(std::filesystem::exists(folder.writable() + "B-1.png"), !config.measure_only);
        config.measure_only = false;
    }
    const Pixels sheet = Pixels::load(folder.writable() + "B-0.png").value();
    EXPECT_EQ(sheet.width, 50);
    // Blue is the source's width, so font.png is on the first sheet although it was named second.
    // The point is (40, 16) before scaling, well inside a picture 90 wide, where halving leaves
    // the even blue as it is.
    EXPECT_EQ(sheet.at(20, 8).b, 90);
}

}
}
