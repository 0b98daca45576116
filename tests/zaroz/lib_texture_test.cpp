/*
 * Checks when pictures, sprite frames and font atlases enter the engine's caches and when they
 * leave them. Tests write tiny files to a folder of their own on the search path, load them, ask
 * for their release, let frames pass and look into the caches. Such a release is a request: the
 * sprite frame goes at once, while the picture waits until its last user is gone. Loads with a
 * callback finish later and need frames to arrive. The text helpers are tested at the end without
 * a stage.
 */
#include "src/zaroz/tools/lib_texture.h"

#include "platform/engine/draw/sprite.h"
#include "platform/engine/file/file_utils.h"
#include "platform/engine/text/bitmap_font.h"
#include "platform/engine/texture/sprite_frame_cache.h"
#include "platform/engine/texture/texture_cache.h"
#include "tests/support/stage.h"

#include <filesystem>
#include <fstream>
#include <gmock/gmock.h>
#include <thread>
#include <unistd.h>

using testing::ElementsAre;
using vestra::FileUtils;

namespace {

class LibTextureTest : public Stage {
protected:
    void SetUp() override
    {
        Stage::SetUp();
        std::filesystem::create_directories(folder);
        FileUtils::getInstance()->addSearchPath(folder, true);
    }
    void TearDown() override
    {
        // The frame cache is shared by the whole process. Frames left in it would be found by the
        // next test that uses the same name, such as page.png.
        vestra::SpriteFrameCache::getInstance()->removeAll();
        FileUtils::getInstance()->setSearchPaths({ "assets/" });
        std::filesystem::remove_all(folder);
        Stage::TearDown();
    }

    // Writes 4 x 4 white pixels of four bytes each. The content is PNG whatever the name says,
    // also for b.webp.
    void writePicture(const std::string& name)
    {
        const std::vector<uint8_t> white(4 * 4 * 4, 255);
        auto image = vestra::makeRef<vestra::Image>();
        image->loadRaw(white.data(), white.size(), 4, 4, 8, false);
        image->savePng(folder + name);
    }
    void writeText(const std::string& name, const std::string& text) { std::ofstream(folder + name) << text; }
    // Sleeps so that background loading gets real time, then advances a frame so that its result
    // can be delivered. It gives up after 500 rounds, at least a second, without failing, so the
    // expectations after it have to notice a timeout.
    void waitFor(const std::function<bool()>& condition)
    {
        for (int i = 0; i < 500 && !condition(); ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
            advance(1 / 60.f);
        }
    }
    bool isCached(const std::string& name) { return director->getTextureCache()->getTexture(name); }
    static vestra::SpriteFrame* frame(const std::string& name)
    {
        return vestra::SpriteFrameCache::getInstance()->getSpriteFrameByName(name);
    }

    // The process id keeps test runs side by side from deleting each other's files in TearDown.
    const std::string folder = testing::TempDir() + "lib_texture_test_" + std::to_string(getpid()) + "/";
    LibTexture textures;
};

TEST_F(LibTextureTest, pictureGoesWhenNobodyShowsItAnyMore)
{
    writePicture("图.png");
    // A bare suffix names no picture and is refused.
    EXPECT_FALSE(textures.loadTexture(".png", true, {}));
    // There is no such list on disk, just the picture. Loading falls back to it and makes one
    // frame with the picture's name. With an empty callback this is done on return, as the next
    // line needs.
    EXPECT_TRUE(textures.loadTexture("图.plist", true, {}));
    ASSERT_TRUE(frame("图.png"));
    scene->addChild(vestra::Sprite::createWithSpriteFrame(frame("图.png")));
    textures.removeTexture("图", true);
    // The same picture under its other spelling, already released by the line before; asking twice
    // must change nothing.
    textures.removeTexture("图.png", true);
    EXPECT_FALSE(frame("图.png"));
    advance(0.1f);
    EXPECT_TRUE(isCached("图.png"));
    // The sprite was the last user. The earlier request is now carried out without being repeated.
    scene->removeAllChildren();
    advance(0.1f);
    EXPECT_FALSE(isCached("图.png"));
}

TEST_F(LibTextureTest, sheetsThatShareAPictureReleaseItByAnyOfTheirNames)
{
    writePicture("page.png");
    // One 4 x 4 frame called coin, cut from page.png. Both lists get this text, so both lead to
    // the same picture.
    const std::string list = "<plist><dict><key>frames</key><dict><key>coin</key><dict><key>frame</key><string>{{0,0},{4,4}}"
                             "</string></dict></dict><key>metadata</key><dict><key>textureFileName</key><string>page.png"
                             "</string></dict></dict></plist>";
    writeText("page.plist", list);
    writeText("other.plist", list);
    for (const char* loaded : { "page.plist", "other.plist" }) {
        textures.loadTexture(loaded, true, {});
        ASSERT_TRUE(frame("coin") && isCached("page.png"));
        // In the first round other.plist was not loaded, so the release has to find the picture
        // through what that list names.
        textures.removeTexture("other.plist", true);
        advance(0.1f);
        EXPECT_FALSE(frame("coin") || isCached("page.png")) << loaded;
    }
}

TEST_F(LibTextureTest, pictureThatIsReleasedWhileItLoadsGoesUnlessItIsAskedForAgain)
{
    writePicture("page.png");
    int arrived = 0;
    const auto load = [&] { textures.loadTexture("page.plist", true, [&](vestra::Texture2D*) { ++arrived; }); };
    load();
    load();
    // Both loads are still on their way. Their callbacks must come all the same, but what arrives
    // must not stay in the caches.
    textures.removeTexture("page.plist", true);
    waitFor([&] { return arrived == 2; });
    advance(0.1f);
    EXPECT_FALSE(frame("page.png") || isCached("page.png"));
    load();
    textures.removeTexture("page.plist", true);
    // Asking again after the release takes the release back, so this time the picture stays.
    load();
    waitFor([&] { return arrived == 4; });
    advance(0.1f);
    EXPECT_TRUE(frame("page.png") && isCached("page.png"));
}

TEST_F(LibTextureTest, groupIsCompleteWhateverItsFilesAre)
{
    writePicture("a.png");
    writePicture("b.webp");
    writePicture("b.png");
    int completed = 0;
    // "a" is found without its suffix, and for b.png the b.webp beside it is taken. The last three
    // cannot be loaded but must count as finished, or the group would never complete.
    textures.asyncLoadTextures("页", { { "a", "b.png", "missing", ".png", "" }, [&] { ++completed; } });
    // The group of this name is still loading, so this call is dropped. Adding 100 would show if
    // its callback ran.
    textures.asyncLoadTextures("页", { {}, [&] { completed += 100; } });
    waitFor([&] { return completed; });
    EXPECT_EQ(completed, 1);
    EXPECT_TRUE(frame("a.png"));
    EXPECT_TRUE(frame("b.webp"));
    textures.asyncLoadTextures("页", { { ".jpg" }, [&] { ++completed; } });
    // Checked without waiting: a group with nothing to load completes within the call, and the
    // name is free again after the first group is done.
    EXPECT_EQ(completed, 2);
}

TEST_F(LibTextureTest, fontGoesWithItsPictures)
{
    writePicture("数字.png");
    writeText("数字.fnt",
        "info face=\"x\" size=4\ncommon lineHeight=4 base=4 scaleW=4 scaleH=4 pages=1\npage id=0 file=\"数字.png\"\n"
        "chars count=1\nchar id=49 x=0 y=0 width=4 height=4 xoffset=0 yoffset=0 xadvance=4 page=0\n");
    auto label = vestra::FontAtlasCache::getInstance()->getAtlas("数字.fnt");
    ASSERT_TRUE(label);
    // The label still holds the atlas, so font and picture stay until it is cleared below.
    textures.releaseBMFontTexture("数字.fnt");
    advance(0.1f);
    EXPECT_TRUE(isCached("数字.png"));
    label = nullptr;
    advance(0.1f);
    EXPECT_FALSE(vestra::FontAtlasCache::getInstance()->findAtlas("数字.fnt"));
    EXPECT_FALSE(isCached("数字.png"));
}

TEST_F(LibTextureTest, everythingUnused)
{
    writePicture("a.png");
    writePicture("b.png");
    const vestra::RefPtr<vestra::Texture2D> shown = director->getTextureCache()->addImage("a.png");
    // The result is not kept, so the cache is the picture's one owner, whereas shown holds on to
    // a.png.
    director->getTextureCache()->addImage("b.png");
    textures.autoRemoveUnused();
    EXPECT_TRUE(isCached("a.png"));
    EXPECT_FALSE(isCached("b.png"));
}

TEST(LibTextureTextTest, pieces)
{
    const auto lengths = [](const std::string& text) {
        std::vector<size_t> result;
        for (const auto& piece : _LibTexture.safeSplitStr(text, '\n', 300))
            result.push_back(piece.size());
        return result;
    };
    EXPECT_THAT(lengths(std::string(700, 'x')), ElementsAre(300, 300, 100));
    EXPECT_THAT(lengths("abc\n"), ElementsAre(3));
    // 298 letters and two characters of three bytes. The limit of 300 falls inside the first of
    // them, so the piece runs on to 301 bytes rather than cut it.
    EXPECT_THAT(lengths(std::string(298, 'x') + "图图"), ElementsAre(301, 3));
    // Blanks around a piece go, an empty piece in the middle stays, and the one after the last
    // comma is dropped.
    EXPECT_THAT(_LibTexture.splitStr(" a ,,b,", ','), ElementsAre("a", "", "b"));
    EXPECT_EQ(_LibTexture.removeSuffix("a.b.png"), "a.b");
    EXPECT_EQ(_LibTexture.removeSuffix("a."), "a.");
    EXPECT_EQ(_LibTexture.removePathFast("a/b/"), "");
    EXPECT_EQ(_LibTexture.removePathFast("a"), "a");
}

}
