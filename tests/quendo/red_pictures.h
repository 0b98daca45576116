// A folder of red things: a picture, numbered frames, a bitmap font, a mesh, a skeleton.
#pragma once

#include "platform/engine/file/file_utils.h"
#include "platform/engine/texture/sprite_frame_cache.h"
#include "platform/engine/texture/texture_cache.h"
#include "platform/skeleton/spine4.h"
#include "src/engine_ext/triangle_info.pb.h"
#include "src/spine_bake/bake_recorder.h"
#include "src/spine_bake/kiv_spine_bake_manage.h"
#include "tests/engine/draw/pictures.h"
#include "tests/quendo/scene_source.h"

// Fixture for tests that look at pixels. It fills the folder with small assets in plain colors,
// which the tests then name without a path, and adds short helpers for describing properties.
class PictureTest : public SceneTest {
protected:
    // The font, atlas and skeleton below repeat this size as plain numbers, 40 and its half 20, so
    // they have to change with it.
    static constexpr float side = 40; // of the picture

    void SetUp() override
    {
        SceneTest::SetUp();
        vestra::paint(side, side, [](int, int) { return vestra::Color4B(vestra::red); })->savePng(folder + "red.png");
        vestra::paint(side, side, [](int, int) { return vestra::Color4B(vestra::blue); })->savePng(folder + "blue.png");
        vestra::paint(side, side, [](int, int) { return vestra::Color4B(vestra::white); })->savePng(folder + "white.png");
        // Frames 0 to 4 are red and 5 to 9 blue, so going from step_1.png to step_7.png, or from
        // index 2 to 5, can be seen on the screen.
        for (int i = 0; i < 10; ++i)
            vestra::SpriteFrameCache::getInstance()->addSpriteFrame(
                vestra::SpriteFrame::create(
                    folder + (i < 5 ? "red.png" : "blue.png"), { 0, 0, side, side }, false, {}, { side, side }),
                "step_" + std::to_string(i) + ".png");

        vestra::FileUtils* files = vestra::FileUtils::getInstance();
        // The font has a single character, 65, which is "A", and its glyph is the whole red
        // picture. Other letters have nothing to draw.
        files->writeStringToFile("info face=\"x\" size=10\ncommon lineHeight=40 base=40\npage id=0 file=\"red.png\"\n"
                                 "char id=65 x=0 y=0 width=40 height=40 xoffset=0 yoffset=0 xadvance=40 page=0\n",
            folder + "red.fnt");
        PrototTriangle::TriangleInfo square;
        // Two triangles that share the edge between corners 1 and 2. The coordinates below are
        // pairs of x and y: corner 0 is (0, 0), 1 is (40, 0), 2 is (0, 40) and 3 is (40, 40).
        for (int corner : { 0, 1, 2, 2, 1, 3 })
            square.add_vertexindex(corner);
        for (float coordinate : { 0.f, 0.f, side, 0.f, 0.f, side, side, side })
            square.add_vertexcoords(coordinate);
        files->writeStringToFile(square.SerializeAsString(), folder + "square.verts");
        files->writeStringToFile(
            R"({"pages": [{"name": "red.png", "size": [40, 40], "regions": [{"name": "square", "x": 0, "y": 0, "width": 40, "height": 40}]}]})",
            folder + "red.atlas");
        // The two skins differ in width alone, so changing them is visible. "rest" holds 45
        // degrees from its very first key, so the picture differs from the unposed skeleton as
        // soon as the animation is applied.
        files->writeStringToFile(R"({
            "bones": [{"name": "root", "x": 20, "y": 20}],
            "slots": [{"name": "body", "bone": "root", "attachment": "body"}],
            "skins": [{"name": "default", "attachments": {"body": {"body": {"region": "square"}}}},
                      {"name": "thin", "attachments": {"body": {"body": {"region": "square", "scaleX": 0.5}}}}],
            "animations": [{"name": "rest", "duration": 9, "bones": {"root": {"rotation": [[0, 45], [1, 45]]}}}]
        })",
            folder + "red.skel");
    }

    // The frame cache is shared by the whole process, so the step frames would otherwise remain
    // for the next test.
    void TearDown() override
    {
        vestra::SpriteFrameCache::getInstance()->removeAll();
        SceneTest::TearDown();
    }

    // Recording has to be started before the animation is baked and ended after it, as the end is
    // what writes the file. The ASSERT leaves only this method on failure; the calling test goes
    // on.
    void bake() // the skeleton's animation, as red.rb
    {
        auto* node = vestra::createWith<spine4::SkeletonAnimation>(&spine4::SkeletonAnimation::init);
        node->setAtlasFile("red.atlas");
        node->setDataFile("red.skel");
        KivSpineBakeManage::getInstance()->startBake("red");
        ASSERT_TRUE(bakeAnimation(*node, "red", "rest", 15));
        KivSpineBakeManage::getInstance()->endBakeSaveToFile(folder);
    }

    // --- Properties in a few words ------------------------------------------------------------------------------------
    void text(QuendoInfo::Node& node, int type, const std::string& propertyName, const std::string& value)
    {
        property(node, type, propertyName).set_intvalue(cached(value));
    }
    void picture(QuendoInfo::Node& node, const std::string& propertyName, const std::string& fileName = "red.png")
    {
        QuendoInfo::SpriteFrame* frame = property(node, quendo::PropertyType::SpriteFrame, propertyName).mutable_spriteframe();
        frame->set_spritesheet(cached(""));
        frame->set_spriteframename(cached(fileName));
    }
    // All frames are the same red picture, so the count matters and not the order. A count of 0
    // leaves an empty set.
    void pictures(QuendoInfo::Node& node, const std::string& propertyName, int count)
    {
        QuendoInfo::FrameSet* frames = property(node, quendo::PropertyType::FrameSet, propertyName).mutable_frameset();
        for (int i = 0; i < count; ++i)
            frames->add_frames()->set_spriteframename(cached("red.png"));
    }
    void size(QuendoInfo::Node& node, const std::string& propertyName, float width = side, float height = side)
    {
        QuendoInfo::Size* value = property(node, quendo::PropertyType::Size, propertyName).mutable_size();
        value->set_width(width);
        value->set_height(height);
    }
    void pair(QuendoInfo::Node& node, int type, const std::string& propertyName, float x, float y)
    {
        QuendoInfo::Vec2* value = property(node, type, propertyName).mutable_vec2();
        value->set_x(x);
        value->set_y(y);
    }
    // Sets the red channel alone; green and blue are not written.
    void red(QuendoInfo::Node& node, const std::string& propertyName)
    {
        property(node, quendo::PropertyType::Color3, propertyName).mutable_color3()->set_r(255);
    }
    // Makes a node visible that draws nothing itself. With its anchor at (0, 0), the picture
    // reaches from the node's origin to (40, 40).
    void redChild(QuendoInfo::Node& node)
    {
        QuendoInfo::Node& child = addNode(node, "QSSprite");
        picture(child, "displayFrame");
        pair(child, quendo::PropertyType::Point, "anchorPoint", 0, 0);
    }
};
