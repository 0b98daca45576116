// Polygon clipping, tiled polygons, mattes and safe-area layers.

#include "platform/engine/scene/gl_view.h"
#include "platform/engine/texture/sprite_frame_cache.h"
#include "src/engine_ext/matte_node.h"
#include "src/engine_ext/polygon_clipping_node.h"
#include "src/engine_ext/safe_area_layer.h"
#include "src/engine_ext/tiled_polygon_sprite.h"
#include "src/engine_ext/triangle_info.pb.h"
#include "tests/engine/draw/pictures.h"
#include "tests/engine/temporary_folder.h"
#include "tests/support/stage.h"

#include <gmock/gmock.h>

using namespace vestra;
using testing::ElementsAre;
using Points = PolygonClippingNode::Points;

// Shared by the tests for clipping, mattes and safe areas, and extended below for tiled polygons.
class DrawingNodesTest : public Stage {
protected:
    // GoogleTest builds the fixture anew for each test, so every test works with a folder object
    // of its own.
    TemporaryFolder folder;

    // Gives a plain coloured rectangle whose lower left corner lies at x, y in its parent: box(0,
    // 50, 100, 50, red) is the upper half of a 100 by 100 square. Pixel checks rely on that corner
    // and on the flat colour.
    static LayerColor* box(float x, float y, float width, float height, const Color3B& color)
    {
        LayerColor* layer = LayerColor::create(Color4B(color), width, height);
        layer->setPosition(x, y);
        return layer;
    }
};

// --- Polygon clipping -------------------------------------------------------------------------------------------------

TEST_F(DrawingNodesTest, polygonsAreCutIntoTrianglesFromEitherOrder)
{
    // Three points in a row make one triangle. The unit square is cut along the diagonal from (1,
    // 0) to (0, 1), which is why these two corners occur twice among the six points. The
    // comparison is exact, so a different cut or starting corner would fail even if it covered the
    // same area.
    const Points expected { { 0, 1 }, { 0, 0 }, { 1, 0 }, { 1, 0 }, { 1, 1 }, { 0, 1 } };
    PolygonClippingNode* node = PolygonClippingNode::create();
    node->setPolygonVerts({ { 0, 0 }, { 1, 0 }, { 1, 1 }, { 0, 1 } });
    EXPECT_EQ(node->getTriangles(), expected);
    // The first corner repeated at the end closes the outline. It must be dropped, or it would add
    // a triangle without area.
    node->setPolygonVerts({ { 0, 0 }, { 1, 0 }, { 1, 1 }, { 0, 1 }, { 0, 0 } });
    EXPECT_EQ(node->getTriangles(), expected);
    // The same square clockwise. The order has to be brought into line before cutting, since the
    // expected triangles stay the same.
    node->setPolygonVerts({ { 0, 1 }, { 1, 1 }, { 1, 0 }, { 0, 0 } });
    EXPECT_EQ(node->getTriangles(), expected);

    // The file combines the difficulties: clockwise order, a repeated closing corner and a third
    // number in one point, which is ignored.
    TemporaryFolder::write(folder.writable() + "p.json",
        R"({"verts": [[0, 1], [1, 1], [1, 0, 7], [0, 0], [0, 1]], "close": true, "clockwise": true})");
    node->setPolygonFile(folder.writable() + "p.json");
    EXPECT_EQ(node->getTriangles(), expected);
    EXPECT_EQ(node->getPolygonFile(), folder.writable() + "p.json");

    // The readable ones among these fail by their shape: a list where an object is expected, or
    // verts that hold a lone number, a bare value and a string instead of pairs. A damaged file
    // must also remove the triangles of the file loaded before it.
    for (const char* damaged : { "", "{", "[1]", R"({"verts": [[1], 2, "x"], "close": true, "clockwise": false})" }) {
        TemporaryFolder::write(folder.writable() + "d.json", damaged);
        node->setPolygonFile(folder.writable() + "d.json");
        EXPECT_TRUE(node->getTriangles().empty());
    }
    // Two points enclose no area, so the result is empty rather than half a triangle.
    node->setPolygonVerts({ { 0, 0 }, { 1, 0 } });
    EXPECT_TRUE(node->getTriangles().empty());
    EXPECT_EQ(node->getPolygonFile(), "");
}

TEST_F(DrawingNodesTest, aHollowPolygonClipsByItsShape)
{
    // An L: the upper right quarter is missing.
    PolygonClippingNode* node = PolygonClippingNode::create();
    // The node stands at (100, 100), so the L reaches from there to (200, 200). The box covers far
    // more than that, from (0, 0) to (300, 500), so whatever is black has been clipped.
    node->setPolygonVerts({ { 0, 0 }, { 0, 100 }, { 50, 100 }, { 50, 50 }, { 100, 50 }, { 100, 0 } });
    node->setPosition(100, 100);
    node->addChild(box(-100, -100, 400, 600, green));
    scene->addChild(node);
    draw();
    // Taking off the node's position gives (20, 80) in the upright arm and (80, 20) in the foot.
    // The next two are (70, 70) in the missing quarter and (-10, 20) left of the shape.
    EXPECT_EQ(pixel(120, 180), green);
    EXPECT_EQ(pixel(180, 120), green);
    EXPECT_EQ(pixel(170, 170), black);
    EXPECT_EQ(pixel(90, 120), black);
    // Inverting swaps inside and outside: the arm turns black and the missing quarter shows the
    // box.
    node->setInverted(true);
    node->setDebugVertsEnabled(true); // its outline is a child: it shows where children do
    draw();
    draw();
    EXPECT_EQ(pixel(120, 180), black);
    EXPECT_EQ(pixel(170, 170), green);
    // This is (50, 70) in the node, on the inner edge from (50, 100) to (50, 50), where the
    // outline runs.
    EXPECT_EQ(pixel(150, 170), red);
    node->setDebugVertsEnabled(false);
    draw();
    // Switching the outline off has to take its child away again, which leaves the box alone.
    EXPECT_EQ(node->getChildrenCount(), 1u);
}

// --- Tiled polygons ---------------------------------------------------------------------------------------------------

class TiledPolygonTest : public DrawingNodesTest {
protected:
    // Writes a mesh as a serialized protobuf message and returns its path. Three indices make a
    // triangle, and each index counts pairs of coordinates, not single numbers. Nothing is checked
    // here, so that tests can write faulty meshes too.
    std::string writeMesh(const std::string& name, std::initializer_list<int> indices, std::initializer_list<float> coordinates)
    {
        PrototTriangle::TriangleInfo info;
        for (int index : indices)
            info.add_vertexindex(index);
        for (float value : coordinates)
            info.add_vertexcoords(value);
        TemporaryFolder::write(folder.writable() + name, info.SerializeAsString());
        return folder.writable() + name;
    }
    // Two triangles share the diagonal from corner 0 to corner 2 and together cover 80 by 80
    // points around the sprite's origin.
    std::string writeSquare() { return writeMesh("m.bin", { 0, 1, 2, 0, 2, 3 }, { -40, -40, 40, -40, 40, 40, -40, 40 }); }
};

TEST_F(TiledPolygonTest, repeatsAFrameOfASheetFromTheUpperLeft)
{
    // The frame of four quarters lies at (20, 10), turned clockwise for the second sprite.
    RefPtr<Texture2D> sheet = textureOf(*paint(64, 64, [](int x, int y) {
        // The colours meet at (30, 20), the middle of the frame that reaches from (20, 10) to (40,
        // 30). Rows count downwards here, so a larger y is lower in the picture.
        const bool right = x >= 30, below = y >= 20;
        return Color4B(below ? (right ? yellow : blue) : (right ? green : red));
    }));
    const std::string mesh = writeSquare();
    // The turned sprite gets its frame before the mesh, the other one after it. Either order must
    // give a complete picture, as texture coordinates need both.
    for (const bool turned : { false, true }) {
        TiledPolygonSprite* sprite = TiledPolygonSprite::create();
        // The frame takes 20 by 20 pixels of the sheet but stands for 40 by 40 points. One tile is
        // therefore 40 points wide, each quarter 20, and the square of 80 holds two by two tiles.
        SpriteFrame* frame = SpriteFrame::create(sheet, { 20, 10, 20, 20 }, turned, {}, { 40, 40 });
        if (turned)
            sprite->setSpriteFrame(frame);
        sprite->setPbvertsFile(mesh);
        if (!turned)
            sprite->setSpriteFrame(frame);
        sprite->setPosition(turned ? 300 : 100, 300);
        scene->addChild(sprite);
    }
    draw();
    // The squares start at x = 60 and x = 260, and 339 is their topmost pixel row. Steps of 10 and
    // 30 hit the middle of the quarters: for column 40 and row 0 the red one is read at (110,
    // 329).
    for (int column : { 0, 40 }) {
        for (int row : { 0, 40 }) {
            EXPECT_EQ(pixel(60 + column + 10, 339 - row - 10), red);
            EXPECT_EQ(pixel(60 + column + 30, 339 - row - 10), green);
            EXPECT_EQ(pixel(60 + column + 10, 339 - row - 30), blue);
            EXPECT_EQ(pixel(60 + column + 30, 339 - row - 30), yellow);
            // What lies in the sheet turned clockwise stands upright again.
            EXPECT_EQ(pixel(260 + column + 10, 339 - row - 10), green);
            // Turning back moves each colour one quarter against the clock: green goes from the
            // upper right to the upper left, yellow from the lower right to the upper right.
            EXPECT_EQ(pixel(260 + column + 30, 339 - row - 10), yellow);
            EXPECT_EQ(pixel(260 + column + 10, 339 - row - 30), red);
            EXPECT_EQ(pixel(260 + column + 30, 339 - row - 30), blue);
        }
    }
    // Two points left of the square, where repeating must not continue past the mesh.
    EXPECT_EQ(pixel(58, 300), black);
}

TEST_F(TiledPolygonTest, anUnusableFileChangesNothingAndAMissingOneClears)
{
    TiledPolygonSprite* sprite = TiledPolygonSprite::create();
    // This good mesh with its six indices has to survive the four bad files that follow.
    sprite->setPbvertsFile(writeSquare());
    // Six coordinates make three corners, numbered 0 to 2, so index 4 points past the end. The
    // next file fails below zero, and the third has seven coordinates, which leaves half a corner.
    sprite->setPbvertsFile(writeMesh("index.bin", { 0, 1, 4 }, { 0, 0, 1, 0, 1, 1 }));
    sprite->setPbvertsFile(writeMesh("negative.bin", { 0, 1, -1 }, { 0, 0, 1, 0, 1, 1 }));
    sprite->setPbvertsFile(writeMesh("odd.bin", { 0, 1, 2 }, { 0, 0, 1, 0, 1, 1, 5 }));
    // Not a protobuf message: its first byte, 'n' or 110, asks for wire type 6 (110 modulo 8),
    // which the format does not have.
    TemporaryFolder::write(folder.writable() + "noise.bin", "noise");
    sprite->setPbvertsFile(folder.writable() + "noise.bin");
    EXPECT_EQ(sprite->getIndices().size(), 6u);
    // A file that cannot be found is treated differently from a bad one: the old mesh goes.
    sprite->setPbvertsFile("missing.bin");
    EXPECT_TRUE(sprite->getIndices().empty());
}

// --- Mattes -----------------------------------------------------------------------------------------------------------

TEST_F(DrawingNodesTest, aMatteShowsTheBackgroundThroughTheMask)
{
    // Left half of the mask opaque white, right half opaque black, the upper quarter free.
    auto matte = [&](AlgorithmType type, float x) {
        // The 100 by 100 picture ends up centred on the node, so a matte at x = 100 covers 50 to
        // 150 across and 250 to 350 upwards. The mask ends at 325.
        MatteNode* node = MatteNode::create();
        node->setAlgorithmType(type);
        node->addBackgroundNode(box(0, 0, 100, 50, green));
        node->addBackgroundNode(box(0, 50, 100, 50, red));
        node->addMaskNode(box(0, 0, 50, 75, white));
        node->addMaskNode(box(50, 0, 50, 75, black));
        node->setPosition(x, 300);
        scene->addChild(node);
    };
    matte(AlgorithmType::Alpha, 100);
    matte(AlgorithmType::Luma, 300);
    draw();
    // Alpha looks at coverage alone, so the white and the black half of the mask both let the
    // green through. At y = 340 there is no mask and nothing is shown.
    EXPECT_EQ(pixel(75, 275), green);
    EXPECT_EQ(pixel(125, 275), green);
    EXPECT_EQ(pixel(75, 310), red);
    EXPECT_EQ(pixel(75, 340), black);
    EXPECT_EQ(pixel(275, 275), green);
    // Luma goes by brightness: black lets nothing through although it is opaque.
    EXPECT_EQ(pixel(325, 275), black);

    // The new mattes take the same places, so the old ones must go first or their pictures would
    // still be seen.
    scene->removeAllChildren();
    matte(AlgorithmType::InvertAlpha, 100);
    matte(AlgorithmType::InvertLuma, 300);
    draw();
    EXPECT_EQ(pixel(75, 275), black);
    // Inverted, the strip without a mask shows the background, while the covered part is hidden.
    EXPECT_EQ(pixel(75, 340), red);
    EXPECT_EQ(pixel(275, 275), black);
    EXPECT_EQ(pixel(325, 275), green);
}

TEST_F(DrawingNodesTest, aMatteTakesTwoRenderNodesOnly)
{
    // A child of another type is refused without an error, and so is a third render node. The two
    // that are accepted serve as background and mask.
    MatteNode* node = MatteNode::createFromQuendo();
    node->addChild(Node::create());
    EXPECT_EQ(node->getChildrenCount(), 0u);
    for (int i = 0; i < 3; ++i)
        node->addChild(MatteRenderNode::create());
    EXPECT_EQ(node->getChildrenCount(), 2u);
    node->setContentSize({ 30, 40 });
    // A new size is passed on to the render nodes, checked here on the second one.
    EXPECT_EQ(node->getChildren()[1]->getContentSize(), (Size { 30, 40 }));
    scene->addChild(node);
    draw();
    node->removeAllChildren();
    draw(); // nothing to show any more
}

// --- Safe area --------------------------------------------------------------------------------------------------------

TEST_F(DrawingNodesTest, safeAreaLayersStayWhereTheyBelong)
{
    const Rect safe = director->getGLView()->getSafeAreaRect();
    KivSafeAreaLayer* layer = KivSafeAreaLayer::create();
    // The layer takes its place from the view and holds on to it: position and size set from
    // outside have no effect.
    layer->setPosition(100, 100);
    layer->setContentSize({ 50, 50 });
    EXPECT_EQ(Rect(layer->getPosition(), layer->getContentSize()), safe);

    // The reference keeps the layer alive, as it is in no scene.
    RefPtr<EditorKivSafeAreaLayer> first = EditorKivSafeAreaLayer::create();
    EXPECT_EQ(first->getContentSize(), Size());
    {
        // Ends with this block, before the manager sends out the next rectangle. A layer still
        // listed after its end would be written to when it no longer exists.
        auto second = makeRef<EditorKivSafeAreaLayer>();
    }
    EditorKivSafeAreaManager::getInstance()->updateSafeAreaRect({ 1, 2, 3, 4 });
    EXPECT_EQ(Rect(first->getPosition(), first->getContentSize()), Rect(1, 2, 3, 4));
    // The manager is shared and outlives this test, so the empty rectangle is put back for tests
    // that expect to start with it.
    EditorKivSafeAreaManager::getInstance()->updateSafeAreaRect({});
}
