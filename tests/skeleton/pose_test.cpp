/*
 * Checks where bones, pictures and liquid end up, against places worked out by hand from the small
 * skeleton or from tiny ones written in the test. Some tests pose a Skeleton directly and read the
 * triangles it adds to a Mesh; others go through a SkeletonAnimation node, where update moves time
 * on and writes the animation into bones and slots. Values set by hand stay until an animation or
 * a reset touches them, which several tests rely on. The liquid tests turn the up direction of the
 * pose, or feed a Slosh one matrix per frame and read its angle.
 */
#include "tests/skeleton/small_skeleton.h"

#include "platform/engine/texture/sprite_frame_cache.h"

#include <cmath>

using namespace vestra;
using spine4::SkeletonAnimation;

static void expectPlace(skeleton::Bone* bone, float x, float y)
{
    EXPECT_NEAR(bone->getWorldX(), x, 1e-3f);
    EXPECT_NEAR(bone->getWorldY(), y, 1e-3f);
}

TEST(Pose, bonesFollowTheirParents)
{
    auto* node = SkeletonAnimation::createWithData(smallData());
    // The upper bone stands at (100, 50) and is turned by 90 degrees, so the 40 along it lead
    // straight up to (100, 90).
    expectPlace(node->findBone("lower"), 100, 90);

    // World places are read before and after these changes with no update between, so a place
    // worked out earlier must not be given again. Turned by 180 degrees, the 40 lead left from (0,
    // 50) to (-40, 50).
    node->findBone("upper")->setX(0);
    node->findBone("upper")->setRotation(180);
    expectPlace(node->findBone("lower"), -40, 50);

    // The scale of the data shrinks the offsets of all bones: (100, 90) becomes (50, 45).
    expectPlace(SkeletonAnimation::createWithData(smallData(0.5f))->findBone("lower"), 50, 45);
}

TEST(Pose, trianglesOfAPicture)
{
    skeleton::Skeleton pose(smallData());
    skeleton::Mesh mesh;
    pose.addTriangles(*pose.findSlot("hand"), { 1, 1, 1, 0.5f }, mesh);
    ASSERT_EQ(mesh.vertices.size(), 4u);

    // The bone stands upright and is twice as long: the picture's right side, at 20, is 40 above it.
    const Vertex& topRight = mesh.vertices[1];
    EXPECT_NEAR(topRight.x, 100 - 10, 1e-3f);
    EXPECT_NEAR(topRight.y, 90 + 40, 1e-3f);
    // The square covers 10 to 30 across and 20 to 40 down on a page of 100, so its top right
    // corner is at 0.3 and 0.2, with v counted from the top.
    EXPECT_FLOAT_EQ(topRight.texCoord.u, 0.3f);
    EXPECT_FLOAT_EQ(topRight.texCoord.v, 0.2f);
    // The slot's #FF800080 times the given alpha of 0.5 leaves an alpha of about 0.25, or 64. Red
    // is full and becomes 64 as well, green is half and becomes 32.
    EXPECT_EQ(topRight.color, Color4B(64, 32, 0, 64)); // premultiplied
}

TEST(Pose, meshPointsFollowSeveralBones)
{
    std::string error;
    // A point of two numbers belongs to the slot's own bone. A longer one lists bone, x, y and
    // weight for each bone that pulls at it.
    auto data = skeleton::SkeletonData::parse(R"({
        "bones": [{"name": "a", "x": 10}, {"name": "b", "x": 30, "rotation": 90}], "slots": [{"name": "s", "bone": "a", "attachment": "m"}],
        "skins": [{"name": "d", "attachments": {"s": {"m": {"region": "square", "uvs": [[0, 0], [1, 0], [1, 1]], "triangles": [0, 1, 2],
            "points": [[1, 2], ["a", 0, 0, 0.5, "b", 4, 0, 0.5], ["b", 0, 0, 1]]}}}}]})",
        skeleton::Atlas::parse(smallAtlas, error), 1, error);
    ASSERT_TRUE(data) << error;
    skeleton::Skeleton pose(data);
    skeleton::Mesh mesh;
    pose.addTriangles(*pose.findSlot("s"), { 1, 1, 1, 1 }, mesh);
    // The second point is half of a's (10, 0) and half of b's (30, 4), because b is turned and its
    // x of 4 points up: together (20, 2).
    const float expected[][2] = { { 11, 2 }, { 20, 2 }, { 30, 0 } };
    for (size_t i = 0; i < 3; ++i) {
        EXPECT_NEAR(mesh.vertices[i].x, expected[i][0], 1e-4f);
        EXPECT_NEAR(mesh.vertices[i].y, expected[i][1], 1e-4f);
    }
}

TEST(Pose, aStreamShowsOnlyWhileItHangsDown)
{
    std::string error;
    auto data = skeleton::SkeletonData::parse(R"({
        "bones": [{"name": "mouth", "y": 50}, {"name": "drop"}], "slots": [{"name": "s", "bone": "drop", "attachment": "m"}],
        "skins": [{"name": "d", "attachments": {"s": {"m": {"region": "square", "uvs": [[0, 0], [1, 0], [1, 1]],
            "triangles": [0, 1, 2], "points": [[0, 0], [9, 0], ["mouth", 0, 0, 1]], "hangs": ["mouth", "drop"]}}}}]})",
        skeleton::Atlas::parse(smallAtlas, error), 1, error);
    ASSERT_TRUE(data) << error;
    skeleton::Skeleton pose(data);
    // The mouth is at 50. With the drop at 60 the stream would run upwards, so nothing is added;
    // at 0 the same pose shows it again, so hiding leaves no trace.
    for (float height : { 60.f, 0.f }) {
        skeleton::Mesh mesh;
        pose.findBone("drop")->setY(height);
        pose.addTriangles(*pose.findSlot("s"), { 1, 1, 1, 1 }, mesh);
        EXPECT_EQ(mesh.vertices.empty(), height > 50);
    }
}

TEST(Pose, animationsKeyOnlyWhatTheyName)
{
    auto* node = SkeletonAnimation::createWithData(smallData());
    skeleton::Slot* hand = node->findSlot("hand");
    // The blue of 5 is out of range on purpose: it is read back as 1 below.
    hand->setColor({ 0.2f, 0.3f, 5, 1 });
    node->findBone("lower")->setY(3);
    ASSERT_TRUE(node->setAnimation(0, "wave", false));

    // A quarter of the way from 90 to 0 is 67.5. Of the colour only alpha has keys, so it falls to
    // 0.75 while the other channels keep what was set by hand.
    node->update(0.25f);
    EXPECT_FLOAT_EQ(node->findBone("upper")->getRotation(), 67.5f);
    EXPECT_EQ(hand->getColor(), (Color4F { 0.2f, 0.3f, 1, 0.75f }));
    EXPECT_EQ(hand->getAttachment()->name, "hand");
    node->update(0.5f);
    EXPECT_FLOAT_EQ(node->findBone("upper")->getX(), 100); // a step waits for the next key
    EXPECT_EQ(hand->getAttachment()->name, "fist");
    EXPECT_EQ(node->getSkeleton()->getDrawOrder()[0]->getName(), "water");
    // Far beyond the end the last keys hold. The lower bone keeps its 3, as "wave" has no keys for
    // it.
    node->update(10);
    EXPECT_FLOAT_EQ(node->findBone("upper")->getX(), 0);
    EXPECT_FLOAT_EQ(node->findBone("lower")->getY(), 3);

    // The next animation puts back what this one has moved, and nothing else.
    node->setAnimation(0, "point", false);
    node->update(0);
    EXPECT_FLOAT_EQ(node->findBone("upper")->getRotation(), 90);
    EXPECT_FLOAT_EQ(node->findBone("lower")->getY(), 7);
    EXPECT_EQ(node->getSkeleton()->getDrawOrder()[0]->getName(), "hand");
    // Alpha returns to the 0x80 of the file, not to the 1 set by hand before "wave" took it over;
    // red, green and blue were never keyed and stay.
    EXPECT_EQ(hand->getColor(), (Color4F { 0.2f, 0.3f, 1, 128 / 255.f }));
}

TEST(Pose, stoppingKeepsThePoseAndTheEmptyAnimationDropsIt)
{
    auto* node = SkeletonAnimation::createWithData(smallData());
    node->setAnimation(0, "point", false);
    node->update(0);
    // With the track cleared, update has nothing to apply and y stays at 7. The empty animation is
    // what puts the bone back to its 0 from the file.
    node->clearTrack();
    node->update(1);
    EXPECT_FLOAT_EQ(node->findBone("lower")->getY(), 7);
    node->setEmptyAnimations(0);
    node->update(0);
    EXPECT_FLOAT_EQ(node->findBone("lower")->getY(), 0);
}

TEST(Pose, skinsShowAtOnce)
{
    auto* node = SkeletonAnimation::create();
    // The name has to be kept until initWithData brings the skins, and take effect then.
    node->setSkin("glove"); // before there is a skeleton
    node->initWithData(smallData());
    skeleton::Slot* hand = node->findSlot("hand");
    const skeleton::Attachment* glove = hand->getAttachment();
    EXPECT_EQ(glove, node->getAttachment("hand", "hand"));
    EXPECT_TRUE(node->getAttachment("hand", "fist")); // the first skin has what this one lacks

    // An unknown name leaves the skin as it was.
    node->setSkin("unknown");
    EXPECT_EQ(hand->getAttachment(), glove);
    node->setSkin("default");
    EXPECT_NE(hand->getAttachment(), glove);
    // A slot emptied by hand stays empty when the skin changes, though "glove" has a picture for
    // it.
    hand->setAttachment(nullptr);
    node->setSkin("glove");
    EXPECT_EQ(hand->getAttachment(), nullptr);
}

// The slot asks for "hat", which only "red" has. Under "default" it shows nothing but must
// remember the name, or the second "red" would find nothing to show. That sets it apart from a
// slot emptied with setAttachment(nullptr).
TEST(Pose, aSkinShowsWhatTheFirstOneLacks)
{
    std::string error;
    skeleton::Skeleton pose(skeleton::SkeletonData::parse(R"({
        "bones": [{"name": "root"}], "slots": [{"name": "s", "bone": "root", "attachment": "hat"}],
        "skins": [{"name": "default"}, {"name": "red", "attachments": {"s": {"hat": {"region": "hat"}}}}]})",
        skeleton::Atlas::parse(smallAtlas, error), 1, error));
    for (const char* skin : { "red", "default", "red" }) {
        pose.setSkin(skin);
        EXPECT_EQ(pose.findSlot("s")->getAttachment() != nullptr, skin == std::string("red"));
    }
}

TEST(Pose, regionsBecomeSpriteFrames)
{
    std::string error;
    // A region's frame is entered under its name with ".png" added.
    spine::createSpriteFrame(*skeleton::Atlas::parse(smallAtlas, error));
    const SpriteFrame* frame = SpriteFrameCache::getInstance()->getSpriteFrameByName("hat.png");
    ASSERT_TRUE(frame);
    EXPECT_EQ(frame->getTextureFileName(), "page.png");
    // On the page the hat lies turned and takes 20 by 40; the frame's rectangle gives the upright
    // 40 by 20.
    EXPECT_EQ(frame->getRectInPixels(), Rect(50, 50, 40, 20));
    EXPECT_TRUE(frame->isRotated());
    EXPECT_EQ(frame->getOffset(), Vec2(3, -2));
    EXPECT_EQ(frame->getOriginalSize(), (Size { 50, 30 }));
    // The cache is shared by the whole process, so a frame left here would be seen by other tests.
    SpriteFrameCache::getInstance()->removeAll();
}

// --- Liquid -----------------------------------------------------------------------------------------------------------

// How high the surface stands in a glass tilted by so many degrees. All of the water must be in the glass and below it.
static float surfaceHeight(skeleton::Skeleton& pose, float degrees)
{
    // The glass bone sits unturned at the origin, so world places can be compared with the outline
    // directly. Up is (0, 1) at 0 degrees, (1, 0) at 90 and (0, -1) at 180; edge is the leeway for
    // the mesh's border.
    const float turn = degreesToRadians(degrees), edge = 1.5f;
    const Vec2 up { std::sin(turn), std::cos(turn) };
    pose.setUp(up);
    const skeleton::Bone* surface = pose.findBone("surface");
    const float height = up.dot({ surface->getWorldX(), surface->getWorldY() });
    skeleton::Mesh mesh;
    pose.addTriangles(*pose.findSlot("water"), { 1, 1, 1, 1 }, mesh);
    for (const Vertex& vertex : mesh.vertices) {
        EXPECT_TRUE(std::abs(vertex.x) < 20 + edge && vertex.y > -edge && vertex.y < 100 + edge) << vertex.x << " " << vertex.y;
        EXPECT_LT(up.dot({ vertex.x, vertex.y }), height + edge);
    }
    return height;
}

TEST(Liquid, keepsItsAmountInATiltedGlass)
{
    skeleton::Skeleton pose(smallData()); // 40 wide, 100 high, half full
    // A line through the middle (0, 50) halves the glass at any tilt, so the height is 50 times
    // the cosine: 43.3 at 30 degrees, 0 at 90, -50 upside down.
    const float slant = std::cos(degreesToRadians(30));
    for (auto [degrees, height] : { std::pair(0.f, 50.f), { 30.f, 50 * slant }, { 90.f, 0.f }, { 180.f, -50.f } })
        EXPECT_NEAR(surfaceHeight(pose, degrees), height, 0.01f) << degrees;

    // A tenth, at 60 degrees, is a triangle in the lower corner.
    pose.findBone("surface")->setY(10);
    // The lowest point is the corner (-20, 0). A triangle of depth d there has the area d² *
    // (steep + 1 / steep) / 2, which gives d = 18.6 for 400. It meets the floor after 21.5 and the
    // wall after 37.2, so it does fit into the corner.
    const float steep = std::tan(degreesToRadians(60)), lowest = -20 * std::sin(degreesToRadians(60));
    EXPECT_NEAR(surfaceHeight(pose, 60) - lowest, std::sqrt(2 * 400 / (steep + 1 / steep)), 0.01f);
}

TEST(Liquid, theSurfaceBoneRidesOnIt)
{
    skeleton::Skeleton pose(smallData());
    const skeleton::Bone* surface = pose.findBone("surface");
    EXPECT_NEAR(surface->getWorldY(), 50, 0.01f);
    // With the glass on its side the surface runs from (0, 0) to (0, 100), and the bone moves to
    // the middle of that line.
    pose.setUp({ 1, 0 });
    EXPECT_NEAR(surface->getWorldX(), 0, 0.01f);
    EXPECT_NEAR(surface->getWorldY(), 50, 0.01f); // the middle of a surface as long as the glass
}

TEST(Liquid, swingsWithTheGlassAndSettles)
{
    skeleton::Slosh slosh;
    float x = 0, speed = 0, most = 0, least = 0;
    for (int frame = 0; frame < 120; ++frame) {
        // Fourteen frames of 100 more each bring the speed to 1400 before it drops to 0 in frame
        // 20. Slosh is told no speed; it has to find the motion from one matrix to the next.
        speed = frame > 5 && frame < 20 ? speed + 100 : frame == 20 ? 0 : speed; // flies off to the right and stops at once
        x += speed / 60;
        slosh.update(1 / 60.f, Mat4::translation({ x, 0, 0 }));
        if (frame == 19) {
            EXPECT_LT(slosh.getAngle(), 0); // it lags behind: its left side is the higher one
        }
        most = std::max(most, slosh.getAngle());
        least = std::min(least, slosh.getAngle());
    }
    // After the stop the liquid must swing over to the other side, stay within 0.3 either way, and
    // come to rest at exactly 0 before the two seconds are over.
    EXPECT_GT(most, 0.02f);
    EXPECT_LE(std::max(most, -least), 0.3f);
    EXPECT_EQ(slosh.getAngle(), 0);
}

TEST(Liquid, liesStillInAGlassThatPours)
{
    skeleton::Slosh slosh;
    const Mat4 leaning = Mat4::rotation(vestra::Quaternion::fromAxisAngle({ 0, 0, 1 }, -0.95f));
    for (int frame = 0; frame < 60; ++frame) {
        // The glass leans by about 54 degrees, stands for 30 frames, then jumps to 1200 and moves
        // on by 40 a frame. Even that must not stir the liquid while it leans so far.
        slosh.update(1 / 60.f, Mat4::translation({ frame < 30 ? 0 : frame * 40.f, 0, 0 }) * leaning);
        EXPECT_EQ(slosh.getAngle(), 0);
    }
}
