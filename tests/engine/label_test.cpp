#include "platform/engine/text/label.h"

#include "platform/base/log.h"
#include "platform/engine/text/bitmap_font.h"
#include "platform/engine/texture/sprite_frame_cache.h"
#include "platform/engine/texture/texture_cache.h"
#include "tests/engine/temporary_folder.h"
#include "tests/support/stage.h"

using namespace vestra;

namespace {

// A bitmap font of two letters, "A" 8 wide and red, "B" 12 wide and green, in lines 20 high.
class LabelTest : public Stage {
protected:
    void SetUp() override
    {
        Stage::SetUp();
        writeFont("font.fnt", 8);
        Image page;
        std::vector<uint8_t> pixels;
        for (int i = 0; i < 32 * 16; i++)
            pixels.insert(pixels.end(), { uint8_t(i % 32 < 16 ? 255 : 0), uint8_t(i % 32 < 16 ? 0 : 255), 0, 255 });
        page.loadRaw(pixels.data(), pixels.size(), 32, 16, 8, false);
        page.savePng(folder.packaged() + "page.png");
        os::setLogSink([this](int, const std::string&, const std::string& text) { log.push_back(text); });
    }
    void TearDown() override
    {
        os::setLogSink({});
        if (FontAtlas* atlas = FontAtlasCache::getInstance()->findAtlas("font.fnt"))
            FontAtlasCache::getInstance()->releaseAtlas(atlas);
        director->getTextureCache()->removeTexture("page.png");
        Stage::TearDown();
    }

    void writeFont(const std::string& name, int advance)
    {
        folder.write(folder.packaged() + name,
            "info face=\"x\" size=10\ncommon lineHeight=20 base=15\npage id=0 file=\"page.png\"\n"
            "char id=65 x=0 y=0 width=8 height=16 xoffset=0 yoffset=2 xadvance="
                + std::to_string(advance)
                + " page=0\n"
                  "char id=66 x=16 y=0 width=12 height=16 xoffset=0 yoffset=2 xadvance=12 page=0\n");
    }

    Label* add(const std::string& text, const std::string& font, float size, float y)
    {
        Label* label = Label::create(text, font, size);
        label->setPosition(200, y);
        scene->addChild(label);
        return label;
    }

    TemporaryFolder folder;
    std::vector<std::string> log;
};

TEST_F(LabelTest, isMeasuredAtOnceInABitmapFont)
{
    Label* label = Label::create();
    label->setString("AB\nA");
    EXPECT_EQ(label->getContentSize(), Size());
    ASSERT_TRUE(label->setBitmapFont("font.fnt"));
    EXPECT_EQ(label->getContentSize(), (Size { 20, 40 }));
    label->setLineSpacing(6);
    EXPECT_EQ(label->getContentSize(), (Size { 20, 46 }));
    label->setDimensions(15, 0);
    EXPECT_EQ(label->getContentSize(), (Size { 15, 72 }));
    label->setDimensions(0, 0);
    label->setBitmapFontSize(20);
    EXPECT_EQ(label->getContentSize(), (Size { 40, 86 }));
    label->setString("A?A"); // a character that the font lacks takes no room
    EXPECT_EQ(label->getContentSize(), (Size { 32, 40 }));
    label->setString("");
    EXPECT_EQ(label->getContentSize(), Size());
}

TEST_F(LabelTest, drawsGlyphsWhereTheFontSaysAndFadesThem)
{
    Label* label = Label::create();
    label->setBitmapFont("font.fnt");
    label->setString("AB");
    label->setAnchorPoint({});
    label->setPosition(100, 100);
    scene->addChild(label);
    draw();
    EXPECT_EQ(pixel(101, 117), (Color3B { 255, 0, 0 })); // the glyph begins 2 below the line's top
    EXPECT_EQ(pixel(101, 118), Color3B());
    EXPECT_EQ(pixel(107, 102), (Color3B { 255, 0, 0 }));
    EXPECT_EQ(pixel(108, 102), (Color3B { 0, 255, 0 }));
    EXPECT_EQ(pixel(108, 101), Color3B());

    label->setOpacity(128);
    draw();
    EXPECT_EQ(pixel(101, 110), (Color3B { 128, 0, 0 }));
}

TEST_F(LabelTest, aFontThatCannotBeLoadedLeavesTheFormer)
{
    folder.write(folder.packaged() + "damaged.fnt", "\x89PNG\r\n no font");
    folder.write(
        folder.packaged() + "pageless.fnt", "common lineHeight=20\npage id=0 file=\"absent.png\"\nchar id=65 xadvance=9\n");
    folder.write(folder.packaged() + "damaged.ttf", "no font either");
    Label* label = Label::create();
    label->setBitmapFont("font.fnt");
    label->setString("A");

    for (const char* font : { "missing.fnt", "damaged.fnt", "pageless.fnt" }) {
        log.clear();
        EXPECT_FALSE(label->setBitmapFont(font));
        EXPECT_EQ(log.size(), 1u) << font;
    }
    log.clear();
    EXPECT_FALSE(label->setTrueTypeFont({ "damaged.ttf", 20 }));
    EXPECT_EQ(log.size(), 1u);
    EXPECT_EQ(label->getBitmapFont(), "font.fnt");
    EXPECT_EQ(label->getContentSize(), (Size { 8, 20 }));
}

TEST_F(LabelTest, labelsAndCacheHoldTheAtlasAndANewFileIsReadAnew)
{
    auto* cache = FontAtlasCache::getInstance();
    RefPtr<Label> label = Label::create();
    label->setBitmapFont("font.fnt");
    label->setString("A");
    BitmapFontAtlas* atlas = cache->findAtlas("font.fnt");
    ASSERT_TRUE(atlas);
    EXPECT_EQ(atlas->getReferenceCount(), 2u);

    writeFont("font.fnt", 9);
    std::filesystem::last_write_time(
        folder.packaged() + "font.fnt", std::filesystem::file_time_type::clock::now() + std::chrono::seconds(5));
    EXPECT_EQ(label->getContentSize().width, 8);
    label->updateLabelWithBatchEnd();
    EXPECT_EQ(label->getContentSize().width, 9);
    label->setSystemFontSize(20);
    label->setSystemFontName("Arial");
    EXPECT_EQ(cache->findAtlas("font.fnt")->getReferenceCount(), 1u);
}

// The page lies trimmed by 4 on its right side and turned clockwise in a sheet. Its letters must look as before.
TEST_F(LabelTest, findsGlyphsOfAPageThatWasPackedIntoASheet)
{
    constexpr int side = 64, left = 5, top = 7, pageWidth = 28, pageHeight = 16;
    std::vector<uint8_t> pixels(side * side * 4);
    for (int x = 0; x < pageWidth; x++) {
        for (int y = 0; y < pageHeight; y++) {
            uint8_t* pixel = &pixels[((top + x) * side + left + pageHeight - 1 - y) * 4];
            pixel[0] = static_cast<uint8_t>(100 + x);
            pixel[1] = static_cast<uint8_t>(100 + y);
            pixel[3] = 255;
        }
    }
    auto sheet = makeRef<Texture2D>();
    sheet->load(pixels.data(), pixels.size(), PixelFormat::RGBA8888, side, side);
    sheet->setPremultiplied(true);
    auto* frame = SpriteFrame::create(sheet, { left, top, pageWidth, pageHeight }, true, { -2, 0 }, { 32, 16 });
    SpriteFrameCache::getInstance()->addSpriteFrame(frame, "page.png");

    struct : MergeService {
        bool enabled() override { return true; }
    } service;
    setMergeService(&service);
    Label* label = Label::create();
    label->setMergeID("area");
    label->setBitmapFont("font.fnt");
    label->setString("AB");
    label->setAnchorPoint({});
    scene->addChild(label);
    draw();
    EXPECT_EQ(pixel(0, 17), (Color3B { 100, 100, 0 })); // the upper left of "A"
    EXPECT_EQ(pixel(7, 2), (Color3B { 107, 115, 0 })); // its lower right
    EXPECT_EQ(pixel(8, 17), (Color3B { 116, 100, 0 })); // "B" begins at 16 on the page
    EXPECT_EQ(pixel(19, 2), (Color3B { 127, 115, 0 }));
    SpriteFrameCache::getInstance()->removeSpriteFrame("page.png");
    setMergeService(nullptr);
}

TEST_F(LabelTest, showsEveryScriptInFontsOfTheSystem)
{
    struct {
        const char* text;
        float least; // width, when no character is missing
    } cases[] = { { "Pour the glass", 200 }, { "倒满每一个瓶子", 330 }, { "مستوى 12 من ABC", 250 } };
    float y = 540;
    for (const auto& [text, least] : cases) {
        Label* label = add(text, "Arial", 48, y -= 70);
        label->setOutline({ 255, 0, 0, 255 }, 3);
        EXPECT_GT(label->getContentSize().width, least) << text;

        draw();
        int white = 0, red = 0;
        for (int x = 0; x < width; x++) {
            for (int dy = -30; dy < 30; dy++) {
                white += pixel(x, static_cast<int>(y) + dy) == Color3B::WHITE;
                red += pixel(x, static_cast<int>(y) + dy) == Color3B { 255, 0, 0 };
            }
        }
        EXPECT_GT(white, 600) << text;
        EXPECT_GT(red, 600) << text;
    }
}

TEST_F(LabelTest, aReadingAlignmentFollowsTheFirstLetterOfTheText)
{
    const std::pair<const char*, bool> cases[] { { "Hello", false }, { "مرحبا Ann", true }, { "Ann مرحبا", false },
        { "12", false } };
    for (const auto& [text, beginsAtTheRight] : cases) {
        Label* label = add(text, "", 20, 100);
        label->setDimensions(300, 0);
        label->setReadingAlignment(0);
        label->setVerticalAlignment(1);
        EXPECT_EQ(label->getLayout().lines.at(0).x > 100, beginsAtTheRight) << text;
        label->setHorizontalAlignment(0);
        EXPECT_LT(label->getLayout().lines.at(0).x, 1) << text;
    }
}

TEST_F(LabelTest, emojiKeepTheirOwnColoursBetweenLetters)
{
    add("a🍏b", "Arial", 48, 300)->setTextColor({ 255, 0, 0, 255 });
    draw();
    int green = 0, red = 0;
    for (int x = 0; x < width; x++) {
        for (int y = 270; y < 330; y++) {
            green += pixel(x, y).g > 120 && pixel(x, y).g > pixel(x, y).r;
            red += pixel(x, y) == Color3B { 255, 0, 0 };
        }
    }
    EXPECT_GT(green, 800);
    EXPECT_GT(red, 100);
}

}
