// Baked animations on stage.
#include "src/spine_bake/command_buff.h"
#include "src/spine_bake/kiv_bake_node.h"
#include "src/spine_bake/kiv_spine_bake_manage.h"
#include "tests/support/stage.h"

#include "platform/engine/texture/sprite_frame_cache.h"
#include "platform/engine/texture/texture_cache.h"

using namespace vestra;

namespace {

// A white texel lets the vertex colours through unchanged, and black is what a pixel holds where
// nothing was drawn.
constexpr Color3B white { 255, 255, 255 }, black { 0, 0, 0 };

// Plays recordings made by hand under the key squares, with no file involved. The expected places
// follow from ten pixels a frame and fifteen frames a second.
class BakeNode : public Stage {
protected:
    void SetUp() override
    {
        Stage::SetUp();
        CommandBuff::destroyInstance(); // hears the end of this stage's frames
        page = picture1x1(white, "page");
        manager().startBake("squares");
        // Two squares of 40 that walk to the right, ten a frame; in the middle their order changes.
        record("walk", 21, 0);
        // A hundred higher than walk, so the height tells the two animations apart.
        record("stand", 4, 100);
        node = KivBakeNode::create("squares");
        node->setTexture(page);
        // A message is the animation's name, the number of the state and a space, so tests can
        // compare whole strings such as "walk1 ".
        node->setRBNListener(
            [this](const std::string& animation, RBN_STATE state) { log += animation + std::to_string(state) + " "; });
        scene->addChild(node);
    }
    void TearDown() override
    {
        node = nullptr;
        page = nullptr;
        CommandBuff::destroyInstance();
        KivSpineBakeManage::destoryInstance();
        // The frame added as green.png must not be found by a later test.
        SpriteFrameCache::getInstance()->removeAll();
        Stage::TearDown();
    }
    KivSpineBakeManage& manager() { return *KivSpineBakeManage::getInstance(); }

    // One texel is enough: wherever it is sampled the colour is the same, so the corners in record
    // need no texture coordinates.
    static Texture2D* picture1x1(Color3B color, const std::string& name)
    {
        const uint8_t bytes[] { color.r, color.g, color.b, 255 };
        const RefPtr<Image> image = makeRef<Image>();
        image->loadRaw(bytes, 4, 1, 1, 8, true);
        return Director::getInstance()->getTextureCache()->addImage(image, name);
    }

    // Frame n puts the squares at x = 10 * n, counted from 0, so the 21 frames of walk end at 200.
    void record(const std::string& name, int frames, float height)
    {
        auto model = std::make_shared<KivAnimationBakeModel>("squares", name);
        const char* const names[] = { "low", "high" };
        std::shared_ptr<KivSlotBakeModel> slots[2];
        for (int i : { 0, 1 })
            model->addSlotByName(slots[i] = std::make_shared<KivSlotBakeModel>(names[i], i));
        // Starting at the origin makes the recorded offsets equal to the points themselves.
        model->bakeAModePointBeginPos("hand", {});
        for (int frame = 0; frame < frames; ++frame) {
            // The slot named last is painted on top: high is in front up to frame 9, low from
            // frame 10 on.
            model->updateDrawOrder(frame < 10 ? std::vector { 0, 1 } : std::vector { 1, 0 });
            if (frame == 3)
                model->addEventData("step");
            model->drawOneFrame();
            model->bakeAModePoint("hand", { frame * 10.f, height });
            for (int i : { 0, 1 }) {
                Vertex corners[4];
                for (int corner = 0; corner < 4; ++corner) {
                    corners[corner].x = frame * 10.f + (corner == 1 || corner == 2 ? 40.f : 0.f);
                    // The low square fills heights 0 to 40 and the high one 20 to 60. So row 5
                    // shows low alone, row 50 high alone, and row 30 whichever is in front.
                    corners[corner].y = height + i * 20.f + (corner < 2 ? 40.f : 0.f);
                    corners[corner].color = i == 0 ? Color4B(0, 0, 200, 255) : Color4B(200, 0, 0, 255);
                }
                uint16_t indices[] { 0, 1, 2, 2, 3, 0 };
                slots[i]->bakeFrameInfo("square", "page", page, BlendFunc::ALPHA_PREMULTIPLIED, { corners, indices, 4, 6 });
            }
        }
        model->setBakeFinish(1);
    }

    // The left edge of the lower square.
    int place()
    {
        draw();
        // Row 5 misses the stand animation, which begins at 100. A row without colour gives -1.
        for (int x = 0; x < width; ++x) {
            if (pixel(x, 5) != black)
                return x;
        }
        return -1;
    }
    // Updates the node directly, past the stage's clock, so a test can place it between two
    // frames.
    void step(float frames) { node->update(frames / 15); }
    // Reading replaces the log, so an expectation sees just what was told since the call before.
    std::string heard() { return std::exchange(log, ""); }

    RefPtr<KivBakeNode> node;
    RefPtr<Texture2D> page;
    std::string log;
};

}

TEST_F(BakeNode, showsEachFrameAndWhatLiesBetween)
{
    EXPECT_TRUE(node->playAnimation("walk", false));
    EXPECT_EQ(place(), 0);
    step(1);
    EXPECT_EQ(place(), 10);
    step(0.5f);
    EXPECT_EQ(place(), 15);
    EXPECT_EQ(pixel(20, 30), Color3B(200, 0, 0)); // the second square is in front
    // The next pixel is still that of the picture drawn at 15, because update moves the time and
    // draws nothing. 13.5 frames then give 135, after the change of order.
    step(12);
    EXPECT_EQ(pixel(140, 30), black);
    EXPECT_EQ(place(), 135);
    EXPECT_EQ(pixel(140, 30), Color3B(0, 0, 200));
    EXPECT_EQ(heard(), "");
    // 21.5 frames are past the last one, at 20, so the animation ends, says so once and rests at
    // 200.
    step(8);
    EXPECT_EQ(heard(), "walk1 ");
    EXPECT_EQ(place(), 200);
    step(1);
    EXPECT_EQ(heard(), "");
    EXPECT_FALSE(node->pauseCurrentAnimation());
}

TEST_F(BakeNode, loopsBeginWithTheirFirstOrder)
{
    node->playAnimation("walk", true);
    step(15);
    // Draws once in the later order, so that the loop has something to turn back from.
    place();
    step(5.5f); // twenty lead back to the start
    EXPECT_EQ(place(), 5);
    EXPECT_EQ(pixel(20, 30), Color3B(200, 0, 0));
}

TEST_F(BakeNode, advancesOnceAFrameWhoeverSchedulesIt)
{
    node->playAnimation("walk", true);
    advance(0.4f);
    // 0.4 seconds are six frames, and frames count from 1, hence 7. Two updates in each stage
    // frame would give 13.
    EXPECT_NEAR(node->getRealCurrentBakeFrame(), 7, 0.3f);
    KivBakeNode* fromFile = KivBakeNode::create();
    fromFile->scheduleUpdate(); // as scene files do
    scene->addChild(fromFile);
    // The recording is known as squares, so the ending has to be left out of the key.
    fromFile->setBakeDataFile("squares.rb");
    fromFile->setBakeFrame({ "walk", 0, true });
    fromFile->playAnimation("walk", true);
    advance(0.4f);
    EXPECT_NEAR(fromFile->getRealCurrentBakeFrame(), 7, 0.3f);
}

TEST_F(BakeNode, momentsOfAnAnimation)
{
    manager().getAnimateByName("squares", "walk")->setCurrentFrameRate(15);
    // Half a second at fifteen frames a second is 7.5 frames, hence 75.
    node->setBakeFrame({ "walk", 0.5f, false });
    EXPECT_EQ(place(), 75);
    advance(0.2f);
    EXPECT_EQ(place(), 75); // stands
    // Nine seconds lie far behind the end, at 20 / 15 seconds, so the last frame is shown.
    node->setBakeFrame({ "walk", 9, false });
    EXPECT_EQ(place(), 200);
    EXPECT_EQ(heard(), "walk2 walk1 ");
    node->setBakeFrame({ "", 0, false });
    EXPECT_EQ(place(), -1);
}

TEST_F(BakeNode, opacityAndTintsDoNotWearOff)
{
    node->playAnimation("walk", false);
    // The tint takes the place of the recorded blue and is cut to the range of a colour: 2 gives
    // 255, 0.5 gives 127 and -1 gives 0.
    node->setBakeColor("low", { 2, 0.5f, -1, 1 });
    node->setOpacity(128);
    // Opacity 128 turns these into 128 and 63. If a draw wrote its result back into the stored
    // colours, the next one would halve them again.
    for (int i = 0; i < 5; ++i)
        draw();
    EXPECT_EQ(pixel(5, 5), Color3B(128, 63, 0));
    node->setOpacity(255);
    draw();
    EXPECT_EQ(pixel(5, 5), Color3B(255, 127, 0));
    EXPECT_EQ(node->getBakeColor("high"), Color4F());
    EXPECT_EQ(pixel(5, 50), Color3B(200, 0, 0)); // asking changed nothing
}

TEST_F(BakeNode, slotsChangeTheirPictureAndHide)
{
    node->playAnimation("walk", false);
    draw();
    Texture2D* green = picture1x1({ 0, 255, 0 }, "green");
    SpriteFrameCache::getInstance()->addSpriteFrame(SpriteFrame::create(green, { 0, 0, 1, 1 }), "green.png");
    // Without the white tint the recorded blue times a green texel would come out black, just like
    // a hidden slot.
    node->setBakeColor("low", { 1, 1, 1, 1 });
    KivSkinInfo skin;
    skin.frameName = "green.png";
    node->changeSlotTex("low", skin);
    draw();
    EXPECT_EQ(pixel(5, 5), Color3B(0, 255, 0));
    node->changeSlotTex("low", {});
    draw();
    EXPECT_EQ(pixel(5, 5), black);
    EXPECT_EQ(pixel(5, 50), Color3B(200, 0, 0));
}

TEST_F(BakeNode, fadesIntoAnotherAnimation)
{
    node->playAnimation("stand", true);
    node->playAnimation("walk", true);
    draw();
    node->playMixAnimation("stand", true, 0.4f); // six frames, from height 0 to 100
    EXPECT_FALSE(node->playMixAnimation("walk", true, 0.4f));
    heard();
    // Halfway the low square covers 50 to 90, so row 45 is bare and row 55 is not.
    step(3);
    draw();
    EXPECT_EQ(pixel(5, 45), black);
    EXPECT_NE(pixel(5, 55), black);
    step(3);
    EXPECT_EQ(heard(), "5 ");
    draw();
    EXPECT_EQ(pixel(5, 95), black);
    EXPECT_NE(pixel(5, 105), black);

    node->playMixAnimation("walk", true, 1);
    node->removeFromParent(); // dies in the middle of it
    node = nullptr;
}

TEST_F(BakeNode, tellsTheEventsOfItsFrames)
{
    node->setEventCallBack([this](const std::string& event) { log += event + " "; });
    node->playAnimation("walk", false);
    // The event lies on frame 3, at 0.2 seconds: 0.19 falls short of it and 0.22 is past it.
    advance(0.19f);
    EXPECT_EQ(heard(), "");
    advance(0.03f);
    EXPECT_EQ(heard(), "step ");
    node->playAnimation("walk", false);
    node->stopCurrentAnimation();
    // Drops the state messages, which go to the same log. The half second that follows would have
    // passed frame 3 if the animation still ran.
    heard();
    advance(0.5f);
    EXPECT_EQ(heard(), "");
}

TEST_F(BakeNode, otherNodesAreAttachedAndFollow)
{
    KivBakeNode* rider = KivBakeNode::create("squares");
    rider->setTexture(page);
    node->addAttachNodeBeforeSlot("high", rider);
    node->playAnimation("walk", false);
    rider->playAnimation("stand", true);
    rider->_stopSelfDraw();
    scene->addChild(rider);
    draw();
    EXPECT_NE(pixel(5, 105), black);
    rider->removeFromParent(); // gone without a word
    // Empties the pool now, so that the next draw comes after the rider has lost this reference
    // too.
    ReleasePool::getInstance().clear();
    step(1);
    draw();
    EXPECT_EQ(pixel(5, 105), black);

    KivBakeNode* follower = KivBakeNode::create("squares");
    follower->setTexture(page);
    scene->addChild(follower);
    follower->addFatherNodeBindMove("hand", node);
    // With the 100 of its own animation this puts the low square at 300, hence row 305.
    follower->setDisPos({ 0, 200 });
    follower->playAnimation("stand", true);
    // One frame went by above, so the hand stands at 5.5 frames, x = 55. The follower itself is
    // not updated and stays in its first frame.
    step(4.5f);
    draw();
    EXPECT_EQ(pixel(54, 305), black);
    EXPECT_NE(pixel(56, 305), black);
    step(30.3f); // to the end, and there it stays
    EXPECT_EQ(node->getFatherBoneOffset("hand"), Vec2(200, 0));
}

TEST_F(BakeNode, jumpsBackToTheOrderOfThatFrame)
{
    node->playAnimation("walk", false);
    step(15);
    place();
    // Frames count from 1, so 2 is the one at x = 10. The order must be looked up from the start
    // again, since a later one was already in use.
    node->updateRealCurrentBakeFrame(2);
    EXPECT_EQ(place(), 10);
    EXPECT_EQ(pixel(20, 30), Color3B(200, 0, 0));
}

TEST_F(BakeNode, mergedVerticesLieBetweenTwoFramesAndAreMovedByTheOffset)
{
    node->playAnimation("walk", false);
    // The fraction 0.25 is what the merge uses: x is 40 * 0.25 + 1 = 11, y is -80 * 0.25 + 2 =
    // -18, and red is 102 * 0.25, cut to 25.
    step(1.25f);
    Vertex from[2] {}, to[2] {};
    from[0].color = Color4B(0, 200, 0, 255);
    to[0].color = Color4B(102, 98, 0, 255);
    to[0].x = 40;
    to[0].y = -80;
    to[1].x = 400;
    node->mergeTwoVert(from, to, 1, { 1, 2 });
    EXPECT_NEAR(from[0].x, 11, 0.01f);
    EXPECT_NEAR(from[0].y, -18, 0.01f);
    EXPECT_EQ(from[0].color, Color4B(25, 174, 0, 255));
    EXPECT_EQ(from[1].x, 0) << "beyond the count";
}
