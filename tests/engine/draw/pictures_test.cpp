// Pictures and sheets from files: decoding, damaged ones, the caches.

#include "platform/base/file.h"
#include "platform/engine/draw/sprite.h"
#include "platform/engine/file/file_utils.h"
#include "platform/engine/scene/config.h"
#include "platform/engine/texture/sprite_frame_cache.h"
#include "platform/engine/texture/texture_cache.h"
#include "tests/engine/draw/pictures.h"
#include "tests/engine/temporary_folder.h"
#include "tests/support/log_lines.h"
#include "tests/support/stage.h"

#include <SDL2/SDL.h>
#include <cstring>
#include <fstream>
#include <gmock/gmock.h>
#include <jpeglib.h>
#include <random>
#include <thread>
#include <webp/encode.h>

using namespace vestra;
using testing::ElementsAre;

namespace {

// The image's bytes are encoded as they stand, without loss, so decoding can be checked against
// the painted values. The encoder allocates its output, which is copied into the string before
// WebPFree.
std::string webpOf(const Image& image)
{
    uint8_t* bytes = nullptr;
    const size_t size
        = WebPEncodeLosslessRGBA(image.getData(), image.getWidth(), image.getHeight(), image.getWidth() * 4, &bytes);
    std::string result(reinterpret_cast<char*>(bytes), size);
    WebPFree(bytes);
    return result;
}

// Compresses an even grey in memory. jpeg_mem_dest lets the library allocate the output with
// malloc, so the caller has to free it once it is copied.
std::string jpegOf(int width, int height)
{
    jpeg_compress_struct jpeg;
    jpeg_error_mgr errors;
    jpeg.err = jpeg_std_error(&errors);
    jpeg_create_compress(&jpeg);
    uint8_t* bytes = nullptr;
    unsigned long size = 0;
    jpeg_mem_dest(&jpeg, &bytes, &size);
    jpeg.image_width = width;
    jpeg.image_height = height;
    jpeg.input_components = 3;
    jpeg.in_color_space = JCS_RGB;
    jpeg_set_defaults(&jpeg);
    jpeg_start_compress(&jpeg, TRUE);
    // All rows are alike, so one buffer is handed over height times. The library expects every row
    // before it can finish.
    std::vector<uint8_t> row(static_cast<size_t>(width) * 3, 200);
    for (int y = 0; y < height; ++y) {
        JSAMPROW start = row.data();
        jpeg_write_scanlines(&jpeg, &start, 1);
    }
    // Writes out what is still buffered. Only after this do bytes and size describe the whole
    // file.
    jpeg_finish_compress(&jpeg);
    jpeg_destroy_compress(&jpeg);
    std::string result(reinterpret_cast<char*>(bytes), size);
    std::free(bytes);
    return result;
}

}

class PicturesTest : public Stage {
protected:
    TemporaryFolder folder;

    // The caches and settings are shared by all tests in the process, so they are put back here.
    // Unused textures go last, because frames and the scene's sprites hold on to theirs until they
    // are gone.
    void TearDown() override
    {
        SpriteFrameCache::getInstance()->removeAll();
        VestraConfig::setDefaultEmptyPic("");
        VestraConfig::setAutoAddSingleImage2Cache(false);
        Stage::TearDown();
        textures().removeUnused();
    }
    TextureCache& textures() { return *director->getTextureCache(); }

    std::string write(const std::string& name, const std::string& content)
    {
        // The stream is a temporary that ends with this statement, so the file is written and
        // closed before its path is returned.
        std::ofstream(folder.writable() + name, std::ios::binary) << content;
        return folder.writable() + name;
    }
    std::string writePng(const std::string& name, int width = 8, int height = 8, Color4B color = Color4B::WHITE)
    {
        paint(width, height, [=](int, int) { return color; })->savePng(folder.writable() + name);
        return folder.writable() + name;
    }
};

TEST_F(PicturesTest, everyKindIsReadByItsContent)
{
    // The alpha differs from pixel to pixel: 100 for the second one at (1, 0), and 2 * 100 + 55 =
    // 255 for the last one at (2, 1).
    const RefPtr<Image> source
        = paint(3, 2, [](int x, int y) { return Color4B(200, 100, 50, static_cast<uint8_t>(x * 100 + y * 55)); });
    ASSERT_TRUE(source->savePng(folder.writable() + "a.jpg")); // the name means nothing

    // PNG and lossless WebP both keep the exact values, so one set of expectations fits both.
    for (const std::string& bytes : { os::readFile(folder.writable() + "a.jpg"), webpOf(*source) }) {
        auto image = makeRef<Image>();
        ASSERT_TRUE(image->loadData(bytes.data(), bytes.size()));
        EXPECT_EQ(image->getFormat(), PixelFormat::RGBA8888);
        EXPECT_TRUE(image->isPremultiplied());
        const uint8_t* last = image->getData() + 5 * 4; // alpha 255
        EXPECT_THAT(std::vector(last, last + 4), ElementsAre(200, 100, 50, 255));
        const uint8_t* second = image->getData() + 4; // alpha 100: c * 101 / 256
        // The fractions are cut off: 200 * 101 / 256 = 78.9 becomes 78, 100 gives 39 and 50 gives
        // 19. Alpha itself is unchanged.
        EXPECT_THAT(std::vector(second, second + 4), ElementsAre(78, 39, 19, 100));
    }

    const std::string bytes = jpegOf(5, 7);
    auto image = makeRef<Image>();
    ASSERT_TRUE(image->loadData(bytes.data(), bytes.size()));
    // JPEG has no alpha, so a pixel takes three bytes and rows have no padding. The values are
    // only near 200, since the compression loses a little.
    EXPECT_EQ(image->getFormat(), PixelFormat::RGB888);
    EXPECT_EQ(image->getLength(), 5u * 7 * 3);
    EXPECT_NEAR(image->getData()[0], 200, 3);
}

TEST_F(PicturesTest, aDamagedPictureGivesNothingAndOneLine)
{
    const std::string png = os::readFile(writePng("a.png", 40, 40)), jpeg = jpegOf(40, 40);
    // Many different colours do not shrink to a few bytes, so half of this file really lacks
    // pixels.
    const std::string webp
        = webpOf(*paint(40, 40, [](int x, int y) { return Color4B(uint8_t(x * 6), uint8_t(y * 6), uint8_t(x * y), 255); }));
    for (const std::string& bytes : { png.substr(0, png.size() / 2), jpeg.substr(0, jpeg.size() / 2),
             webp.substr(0, webp.size() / 2), std::string("hello"), std::string() }) {
        // A new log for each input, made before loading, so that the one line counted belongs to
        // this input.
        LogLines log;
        auto image = makeRef<Image>();
        EXPECT_FALSE(image->loadData(bytes.data(), bytes.size()));
        EXPECT_EQ(log.size(), 1u);
        // A failed load must not leave rows decoded before the damage was met.
        EXPECT_EQ(image->getLength(), 0u);
    }
}

TEST_F(PicturesTest, anyBytesAreReadSafely)
{
    const std::string sources[] = { os::readFile(writePng("a.png", 20, 20, { 9, 8, 7, 6 })), jpegOf(20, 20),
        webpOf(*paint(20, 20, [](int x, int y) { return Color4B(uint8_t(x * 9), uint8_t(y * 9), 0, uint8_t(x * y)); })) };
    // The fixed seed gives the same numbers in each run, so a failing round can be repeated.
    std::mt19937 random(7);
    const char* wanted = std::getenv("FUZZ_ROUNDS");
    const LogLines quiet;
    // FUZZ_ROUNDS replaces the usual 300 rounds. Text that is no number counts as 0 and runs none.
    for (int round = wanted ? std::atoi(wanted) : 300; round > 0; --round) {
        std::string bytes = sources[random() % 3];
        // Counts down to 0 inclusive, so between one and six bytes are overwritten.
        for (int change = random() % 6; change >= 0; --change)
            bytes[random() % bytes.size()] = static_cast<char>(random());
        // Cuts off nothing, less than half or less than all, depending on the factor 0, 1 or 2.
        // With 900 bytes that is 0, at most 449 or at most 899, so at least one byte is left.
        bytes.resize(bytes.size() - random() % 3 * (random() % bytes.size()) / 2);
        auto image = makeRef<Image>();
        // Changed bytes may still decode. Then the length must fit the size the picture claims, at
        // four bytes a pixel with alpha and three without.
        if (image->loadData(bytes.data(), bytes.size())) {
            EXPECT_EQ(image->getLength(), size_t(image->getWidth()) * image->getHeight() * (image->hasAlpha() ? 4 : 3));
        }
    }
}

TEST_F(PicturesTest, theCacheHoldsOneCountOfEach)
{
    const std::string file = writePng("a.png", 8, 4);
    Texture2D* texture = textures().addImage(file);
    ASSERT_TRUE(texture);
    // The caller gets a plain pointer without a count of its own; the only one is the cache's.
    EXPECT_EQ(texture->getReferenceCount(), 1u);
    EXPECT_EQ(textures().addImage(file), texture);
    EXPECT_EQ(textures().getTexture(file), texture);
    // 8 x 4 pixels of four bytes are 128 bytes, which the description gives as 0 KB.
    EXPECT_THAT(textures().getDescription(),
        testing::StartsWith("\"" + file + "\" rc=1 id=" + std::to_string(texture->getName()) + " 8 x 4 @ 32 bpp => 0 KB\n"));

    // A second count, which makes the texture used, so removeUnused() has to leave it in the
    // cache.
    const RefPtr<Texture2D> kept = texture;
    textures().removeUnused();
    EXPECT_EQ(textures().getTexture(file), texture);
    writePng("a.png", 16, 16);
    // Reloading fills the same object, so whoever holds the texture gets the new picture without
    // being told.
    EXPECT_EQ(textures().reloadImage(file), texture);
    EXPECT_EQ(texture->getPixelWidth(), 16);
    textures().removeTexture(file);
    // A new object has to be loaded. As kept still holds the old one, its address cannot be taken
    // again and the comparison is sound.
    EXPECT_NE(textures().addImage(file), texture);
}

TEST_F(PicturesTest, aMissingPictureIsReplacedByThePlaceholder)
{
    EXPECT_FALSE(textures().addImage(folder.writable() + "none.png"));
    VestraConfig::setDefaultEmptyPic(folder.writable() + "0.png");
    // The placeholder's own file does not exist yet, and the answer is null. The failure is not
    // remembered: as soon as the file is there, the same request gets it.
    EXPECT_FALSE(textures().addImage(folder.writable() + "none.png")); // missing itself
    writePng("0.png", 2, 2);
    Texture2D* placeholder = textures().addImage(folder.writable() + "none.png");
    ASSERT_TRUE(placeholder);
    EXPECT_EQ(placeholder->getPixelWidth(), 2);
    // These two names get null even now that a placeholder is available.
    EXPECT_FALSE(textures().addImage("(null).tiff"));
    EXPECT_FALSE(textures().addImage(""));
}

TEST_F(PicturesTest, backgroundLoadsAnswerInTheirOrderAndNeverAtOnce)
{
    // The big picture takes longest and is asked for first. If answers came as each load finished,
    // the small one would overtake it.
    const std::string big = writePng("big.png", 900, 900), small = writePng("small.png");
    std::vector<std::string> answers;
    auto load = [&](const std::string& path, const std::string& name) {
        // The name is captured by value because the callback runs after load() has returned. The
        // list is captured by reference and has to outlive all the answers.
        textures().addImageAsync(
            path, [&answers, name](Texture2D* texture) { answers.push_back(name + (texture ? "" : " none")); });
    };
    load(big, "big");
    load("", "empty");
    load(small, "small");
    load(small, "again");
    load(folder.writable() + "missing.png", "missing");
    // Even the request that needs no loading must not answer from within addImageAsync().
    EXPECT_TRUE(answers.empty());
    // Answers arrive while frames run, so this alternates frames with pauses for the background
    // work. It stops at five answers, or after 500 pauses of 10 ms, about five seconds.
    for (int i = 0; i < 500 && answers.size() < 5; ++i) {
        advance(0);
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
    EXPECT_THAT(answers, ElementsAre("big", "empty none", "small", "again", "missing none"));
    // Asked for twice, yet held once: neither request leaves a count behind.
    EXPECT_EQ(textures().getTexture(small)->getReferenceCount(), 1u);
}

// --- Sheets -----------------------------------------------------------------------------------------------------------

namespace {

// The first frame is rotated, trimmed and has a name beyond ASCII. The second has an offset that
// cannot be read. NAME stands for the picture and is filled in by sheetWithPicture().
const char* const sheetText = R"(<?xml version="1.0" encoding="UTF-8"?>
<plist version="1.0"><dict>
<key>frames</key><dict>
  <key>花.png</key><dict>
    <key>frame</key><string>{{2,3},{10,20}}</string><key>offset</key><string>{1,-2}</string>
    <key>rotated</key><true/><key>sourceSize</key><string>{16, 30}</string></dict>
  <key>b.png</key><dict>
    <key>frame</key><string>{{0,0},{4,4}}</string><key>offset</key><string>broken</string>
    <key>rotated</key><false/><key>sourceSize</key><string>{4,4}</string></dict>
</dict>
<key>metadata</key><dict><key>format</key><integer>2</integer><key>textureFileName</key><string>NAME</string></dict>
</dict></plist>)";

std::string sheetWithPicture(const std::string& picture)
{
    std::string text = sheetText;
    return text.replace(text.find("NAME"), 4, picture);
}

}

TEST_F(PicturesTest, sheetsGiveTheirFramesByName)
{
    SpriteFrameCache& frames = *SpriteFrameCache::getInstance();
    const std::string sheet = write("s.plist", sheetWithPicture("s.png"));
    // The picture must exist before the sheet is added, or the sheet would not count as loaded.
    writePng("s.png", 64, 64);
    frames.addSpriteFramesWithFile(sheet);
    ASSERT_TRUE(frames.isSheetLoaded(sheet));
    const RefPtr<SpriteFrame> flower = frames.getSpriteFrameByName("花.png");
    ASSERT_TRUE(flower);
    EXPECT_EQ(flower->getRect(), Rect(2, 3, 10, 20));
    EXPECT_TRUE(flower->isRotated());
    EXPECT_EQ(flower->getOffset(), (Vec2 { 1, -2 }));
    EXPECT_EQ(flower->getOriginalSize(), (Size { 16, 30 }));
    // An unreadable offset counts as zero and does not cost the frame.
    EXPECT_EQ(frames.getSpriteFrameByName("b.png")->getOffset(), Vec2());
    EXPECT_FALSE(frames.getSpriteFrameByName("c.png"));

    // A lost frame comes back with the next adding; the others stay the same objects.
    SpriteFrame* other = frames.getSpriteFrameByName("b.png");
    frames.removeSpriteFrame("花.png");
    // One lost frame is enough for the sheet to count as not loaded, so the next adding reads it
    // again.
    EXPECT_FALSE(frames.isSheetLoaded(sheet));
    frames.addSpriteFramesWithFile(sheet);
    EXPECT_TRUE(frames.getSpriteFrameByName("花.png"));
    // The frame that was still there is not replaced, so sprites that hold it stay in step with
    // the cache.
    EXPECT_EQ(frames.getSpriteFrameByName("b.png"), other);
}

TEST_F(PicturesTest, theNewestFrameOfANameWinsUnlessSheetsAreNamed)
{
    SpriteFrameCache& frames = *SpriteFrameCache::getInstance();
    RefPtr<Texture2D> texture = plain(Color4B::WHITE);
    SpriteFrame *single = SpriteFrame::create(texture, {}), *merged = SpriteFrame::create(texture, {});
    // Ties this frame to a sheet. The other has none, so the two can share a name and still be
    // told apart.
    merged->setPlist("merged.plist");
    frames.addSpriteFrame(single, "a.png");
    frames.addSpriteFrame(merged, "a.png");
    EXPECT_EQ(frames.getSpriteFrameByName("a.png"), merged);
    // A list of sheets limits the search to frames from them. An unknown sheet in the list does no
    // harm, but if no listed sheet has the frame the answer is null, not the newest one.
    EXPECT_EQ(frames.getSpriteFrameByName("a.png", { "merged.plist", "x" }), merged);
    EXPECT_FALSE(frames.getSpriteFrameByName("a.png", { "x" }));
    frames.removeSheet("merged.plist");
    // The older frame was only covered, not overwritten, and shows again once the newer one's
    // sheet is gone.
    EXPECT_EQ(frames.getSpriteFrameByName("a.png"), single);
}

TEST_F(PicturesTest, aSheetFindsItsPictureInAnotherFormat)
{
    SpriteFrameCache& frames = *SpriteFrameCache::getInstance();
    // The sheet asks for s.pvr, which is never written. Its picture is found only when s.webp lies
    // beside it, and the first failure does not keep the second try from working.
    const std::string sheet = write("s.plist", sheetWithPicture("s.pvr"));
    frames.addSpriteFramesWithFile(sheet);
    EXPECT_FALSE(frames.isSheetLoaded(sheet));
    write("s.webp", webpOf(*paint(64, 64, [](int, int) { return Color4B::WHITE; })));
    frames.addSpriteFramesWithFile(sheet);
    EXPECT_TRUE(frames.isSheetLoaded(sheet));

    // The first 300 bytes end in the middle of the XML. The sheet is refused although its picture
    // is there by now.
    const std::string damaged = write("d.plist", sheetWithPicture("s.webp").substr(0, 300));
    frames.addSpriteFramesWithFile(damaged);
    EXPECT_FALSE(frames.isSheetLoaded(damaged));
}

TEST_F(PicturesTest, aSheetWithADamagedPictureIsLeftOutWithOneLine)
{
    const std::string sheet = write("s.plist", sheetWithPicture("s.png"));
    write("s.png", "no picture");
    const LogLines log;
    SpriteFrameCache::getInstance()->addSpriteFramesWithFile(sheet);
    EXPECT_FALSE(SpriteFrameCache::getInstance()->isSheetLoaded(sheet));
    // The fault is told once, not a second time for the sheet.
    EXPECT_EQ(log.size(), 1u);
}

TEST_F(PicturesTest, anUnknownFrameNameMayBeAPicture)
{
    const std::string file = writePng("single.png", 12, 6);
    Sprite* sprite = Sprite::create();
    sprite->setSpriteFrame(file);
    // With the setting off, a name the cache does not know leaves the sprite without a texture,
    // even if a file of that name exists.
    EXPECT_FALSE(sprite->getTexture());
    VestraConfig::setAutoAddSingleImage2Cache(true);
    sprite->setSpriteFrame(file);
    ASSERT_TRUE(sprite->getSpriteFrame());
    EXPECT_EQ(sprite->getContentSize(), (Size { 12, 6 }));
    // The picture has become a frame in the cache under its whole path, so the next request for it
    // finds the same frame.
    EXPECT_EQ(SpriteFrameCache::getInstance()->getSpriteFrameByName(file), sprite->getSpriteFrame());
    sprite->setSpriteFrame(folder.writable() + "missing.png");
    // A name that leads to nothing leaves the sprite with the frame it had.
    EXPECT_EQ(sprite->getContentSize(), (Size { 12, 6 }));
}

TEST_F(PicturesTest, aSmallScreenKeepsOnlyHalfOfASheetUntilTheWindowGrows)
{
    constexpr int side = 600;
    GLView& view = *director->getGLView();
    FileUtils& files = *FileUtils::getInstance();
    // The search paths belong to the one FileUtils shared by all tests, so they are kept here and
    // put back at the end.
    const std::vector<std::string> searchPaths = files.getSearchPaths();
    files.addSearchPath(folder.writable());
    // Pictures named in this list keep their full size even if they are sheets.
    write("enlarged_pictures.json", R"(["enlarged.png"])");
    // A .plist of the same name makes a picture count as a sheet, even an empty one.
    // background.png has none and so stays whole.
    write("sheet.plist", "");
    write("enlarged.plist", "");
    // Two design units now share one pixel of the window, so at scale 1 a sheet needs only half
    // its size.
    view.setDesignResolutionSize(2 * width, 2 * height, ResolutionPolicy::WidthFixed);

    // At twice its size a stripe is one pixel of the screen. The smaller levels have only the mean of the stripes.
    const RefPtr<Image> stripes = paint(side, side, [](int x, int) { return Color4B(x % 2 ? white : black); });
    for (const auto& [name, isSharp] : { std::pair("sheet.png", false), { "enlarged.png", true }, { "background.png", true } }) {
        stripes->savePng(folder.writable() + name);
        Sprite* sprite = Sprite::create(name);
        sprite->setScale(2);
        scene->addChild(sprite);
        draw();
        // Halving the stored picture must not change the layout: the sprite still measures 600.
        EXPECT_EQ(sprite->getContentSize().width, side) << name;
        // Neighbouring stripes add up to 255 either way, as 255 + 0 when sharp and as about 127 +
        // 128 when only the mean is left. The difference between them tells the two apart.
        EXPECT_NEAR(pixel(100, 100).r + pixel(101, 100).r, 255, 4) << name;
        EXPECT_EQ(std::abs(pixel(100, 100).r - pixel(101, 100).r) > 200, isSharp) << name;
    }

    view.setDesignResolutionSize(width, height, ResolutionPolicy::WidthFixed);
    // Reports a changed window size through SDL's own queue, the way a real change arrives.
    SDL_Event enlarged { .window = { .type = SDL_WINDOWEVENT, .event = SDL_WINDOWEVENT_SIZE_CHANGED } };
    SDL_PushEvent(&enlarged);
    scene->removeAllChildren();
    // Created before a frame has run, so the event is still waiting and is taken in only after
    // this sprite exists.
    scene->addChild(Sprite::create("sheet.png"));
    director->runFrame(0);
    draw();
    // At one unit to a pixel and scale 1 each stripe is again one pixel wide. Clear contrast means
    // that the whole picture is back.
    EXPECT_GT(std::abs(pixel(100, 100).r - pixel(101, 100).r), 200);
    files.setSearchPaths(searchPaths);
}
