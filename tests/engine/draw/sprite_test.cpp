// What a sprite shows where, told by the pixels.

#include "platform/engine/draw/progress_timer.h"
#include "platform/engine/draw/sprite.h"
#include "platform/engine/input/event_dispatcher.h"
#include "platform/engine/texture/sprite_frame_cache.h"
#include "platform/engine/texture/texture_cache.h"
#include "tests/engine/draw/pictures.h"
#include "tests/support/stage.h"

using namespace vestra;

class SpriteTest : public Stage {
protected:
    // The scene keeps the sprite alive; the pointer returned is good for as long as the sprite
    // stays in it.
    Sprite* add(Texture2D* texture, float x, float y)
    {
        Sprite* sprite = Sprite::create(texture);
        sprite->setPosition(x, y);
        scene->addChild(sprite);
        return sprite;
    }

    // The four quarters as seen around a point: upper left, upper right, lower left, lower right.
    std::array<Color3B, 4> seenAround(int x, int y, int distance = 10) const
    {
        // Here y grows upwards, so the upper pixels are those with + distance. An unturned picture
        // of quarters gives red, green, blue, yellow.
        return { pixel(x - distance, y + distance), pixel(x + distance, y + distance), pixel(x - distance, y - distance),
            pixel(x + distance, y - distance) };
    }
};

TEST_F(SpriteTest, standsUprightWithItsMiddleAtThePosition)
{
    // Covers x 80 to 120 and y 170 to 230. The single pixels checked lie just inside and just
    // outside these edges.
    add(quarters(40, 60), 100, 200);
    draw();
    EXPECT_EQ(seenAround(100, 200), (std::array { red, green, blue, yellow }));
    EXPECT_EQ(pixel(81, 171), blue);
    EXPECT_EQ(pixel(118, 228), green);
    EXPECT_EQ(pixel(79, 200), black);
    EXPECT_EQ(pixel(121, 200), black);
    EXPECT_EQ(pixel(100, 231), black);
    EXPECT_EQ(pixel(100, 169), black);
}

TEST_F(SpriteTest, turnsClockwiseAboutItsAnchor)
{
    Sprite* turned = add(quarters(40, 40), 100, 200);
    turned->setRotation(90);
    Sprite* hanging = add(quarters(40, 40), 200, 200);
    // Anchored at its lower left corner, the picture swings to the right and down: it then covers
    // x 200 to 240 and y 160 to 200, with its middle at (220, 180).
    hanging->setAnchorPoint({ 0, 0 });
    hanging->setRotation(90);
    draw();
    EXPECT_EQ(seenAround(100, 200), (std::array { blue, red, yellow, green }));
    EXPECT_EQ(seenAround(220, 180), (std::array { blue, red, yellow, green }));
}

TEST_F(SpriteTest, flipsAndStretches)
{
    Sprite* sprite = add(quarters(40, 40), 100, 200);
    sprite->setFlippedX(true);
    // Stretches the picture from 40 to 80 wide about the same middle, so it reaches from x 60 to
    // 140 and 62 and 138 are covered.
    sprite->setContentSize({ 80, 40 });
    draw();
    EXPECT_EQ(seenAround(100, 200), (std::array { green, red, yellow, blue }));
    EXPECT_EQ(pixel(62, 210), green);
    EXPECT_EQ(pixel(138, 190), blue);

    sprite->setFlippedX(false);
    sprite->setFlippedY(true);
    draw();
    EXPECT_EQ(seenAround(100, 200), (std::array { blue, yellow, red, green }));
}

TEST_F(SpriteTest, drawsByLocalThenGlobalOrder)
{
    Sprite* low = add(plain(Color4B(red), 20, 20), 100, 200);
    Sprite* high = add(plain(Color4B(green), 20, 20), 100, 200);
    draw();
    EXPECT_EQ(pixel(100, 200), green);
    // At equal order the sprite added later lies on top; a higher local order lifts the earlier
    // one above it.
    low->setLocalZOrder(1);
    draw();
    EXPECT_EQ(pixel(100, 200), red);
    // The global order outranks the local one: 0.5 beats 0, although the other sprite has the
    // higher local order.
    high->setGlobalZOrder(0.5f);
    draw();
    EXPECT_EQ(pixel(100, 200), green);
}

TEST_F(SpriteTest, premultipliedColoursFadeOnce)
{
    // Half transparent white, as it comes out of the decoder.
    Sprite* sprite = add(plain({ 128, 128, 128, 128 }, 20, 20), 100, 200);
    scene->addChild(Sprite::create()); // an empty one draws nothing and harms nobody
    draw();
    // The colour already contains its alpha. Multiplying by alpha once more while blending would
    // give 64 here.
    EXPECT_NEAR(pixel(100, 200).r, 128, 1);
    sprite->setOpacity(128);
    draw();
    // The opacity scales colour and alpha together, once: 128 * 128 / 255 is about 64.
    EXPECT_NEAR(pixel(100, 200).r, 64, 1);
    sprite->setColor({ 255, 0, 0 });
    draw();
    EXPECT_NEAR(pixel(100, 200).r, 64, 1);
    EXPECT_EQ(pixel(100, 200).g, 0);
}

TEST_F(SpriteTest, showsTrimmedAndTurnedFramesAsIfTheyWereWhole)
{
    // A sheet with the picture of quarters, 20 x 40, lying on its side at (5, 3).
    RefPtr<Texture2D> sheet = textureOf(*paint(64, 32, [](int x, int y) {
        // Coordinates within the lying picture, which takes 40 x 20 of the sheet. All around it is
        // white, so a read beyond the frame would show.
        const int lyingX = x - 5, lyingY = y - 3;
        if (lyingX < 0 || lyingX >= 40 || lyingY < 0 || lyingY >= 20)
            return Color4B(white);
        // Turned clockwise, the former top is at the right, the former left above.
        const bool below = lyingX < 20, right = lyingY >= 10;
        return Color4B(below ? (right ? yellow : blue) : (right ? green : red));
    }));
    // Trimmed from 60 x 60; its middle lies 10 to the left and 5 up.
    SpriteFrame* frame = SpriteFrame::create(sheet, { 5, 3, 20, 40 }, true, { -10, 5 }, { 60, 60 });
    Sprite* sprite = Sprite::createWithSpriteFrame(frame);
    sprite->setPosition(100, 200);
    scene->addChild(sprite);
    draw();
    // The sprite measures as much as the picture before trimming, not the 20 x 40 that are left.
    EXPECT_EQ(sprite->getContentSize(), (Size { 60, 60 }));
    // The middle (100, 200) moved by (-10, 5) is (90, 205). The visible part covers x 80 to 100,
    // so 79 and 101 are black.
    EXPECT_EQ(seenAround(90, 205, 8), (std::array { red, green, blue, yellow }));
    EXPECT_EQ(pixel(79, 205), black);
    EXPECT_EQ(pixel(101, 205), black);

    sprite->setFlippedX(true);
    draw();
    // Flipping mirrors the offset as well as the picture, so the visible part moves from x 90 to x
    // 110.
    EXPECT_EQ(seenAround(110, 205, 8), (std::array { green, red, yellow, blue }));
}

TEST_F(SpriteTest, manyOfOneTextureTakeOneCall)
{
    RefPtr<Texture2D> texture = quarters(4, 4);
    for (int i = 0; i < 10000; ++i)
        add(texture, static_cast<float>(i % 400), static_cast<float>(i % 600))->setRotation(static_cast<float>(i));
    draw();
    // Each sprite has its own place and rotation, and still they share a call. That works only if
    // the corners are transformed before they are gathered.
    EXPECT_EQ(director->getRenderer()->getDrawnBatches(), 1);
    // Four corners for each of the 10000 sprites.
    EXPECT_EQ(director->getRenderer()->getDrawnVertices(), 40000);
}

TEST_F(SpriteTest, aSpriteThatDiesWhileItWaitsIsNotDrawn)
{
    draw(); // Clears what an earlier test has left in the window.
    Sprite* sprite = add(plain(Color4B(red), 20, 20), 100, 200);
    add(plain(Color4B(green), 20, 20), 200, 200);
    // Visits and renders in separate steps, not through draw(), so that the sprite can go away
    // between being queued and being drawn.
    scene->visit();
    sprite->removeFromParent();
    // The pool may still hold the count from create(). Clearing it makes sure the sprite is
    // destroyed before the queue is carried out.
    ReleasePool::getInstance().clear();
    director->getRenderer()->render();
    picture = director->getGLView()->capture();
    EXPECT_EQ(pixel(100, 200), black);
    EXPECT_EQ(pixel(200, 200), green);
}

TEST_F(SpriteTest, aTextureThatDiesWhileItWaitsIsNotDrawn)
{
    Sprite* sprite = add(plain(Color4B(red), 20, 20), 100, 200);
    scene->visit();
    // The sprite held the only count of the red texture, so it is freed while a queued command
    // still refers to it.
    sprite->setTexture(plain(Color4B(green), 20, 20));
    // Carries out that older command, which has to get by without its texture. The draw() after it
    // queues the sprite anew with the green one.
    director->getRenderer()->render();
    draw();
    EXPECT_EQ(pixel(100, 200), green);
}

TEST_F(SpriteTest, canBeDrawnLaterThanItsTurn)
{
    Sprite* late = add(plain(Color4B(red), 20, 20), 100, 200);
    late->enableDelayDraw(true);
    add(plain(Color4B(green), 20, 20), 100, 200);
    draw();
    // The visit has passed over the red sprite, which waits for delayDraw().
    EXPECT_EQ(pixel(100, 200), green);
    scene->visit();
    // Queued after the whole scene, so red now covers the green sprite that was added later.
    late->delayDraw();
    late->delayDraw(); // once only
    director->getRenderer()->render();
    picture = director->getGLView()->capture();
    EXPECT_EQ(pixel(100, 200), red);
}

TEST_F(SpriteTest, aFinishedMergeShowsTheMergedFrames)
{
    struct Merger : MergeService {
        bool enabled() override { return true; }
        MergeResult getMergeResult(const std::string&) override { return { 0, 1, { "merged.plist" } }; }
    } merger;
    // The service is a local object, so it has to be unset before this function ends.
    setMergeService(&merger);
    SpriteFrameCache& frames = *SpriteFrameCache::getInstance();
    // Puts a frame of one colour into the cache, always under the same name. The newest wins, so
    // sprites made now show red, and a lookup after the merged sheet has come gives green.
    auto enter = [&](const Color3B& color, const std::string& sheet) {
        SpriteFrame* frame = SpriteFrame::create(plain(Color4B(color), 20, 20), { 0, 0, 20, 20 });
        frame->setPlist(sheet);
        frames.addSpriteFrame(frame, "a.png");
        return frame;
    };
    Sprite* plainSprite = Sprite::createWithSpriteFrame(enter(red, "a.plist"));
    plainSprite->setBlendFunc(BlendFunc::ADDITIVE);
    // The timer draws through a sprite of its own, which has to be reached by the change as well.
    ProgressTimer* timer = ProgressTimer::create(Sprite::createWithFrameName("a.png"));
    timer->setPercentage(100);
    Node* nested = Node::create(); // a root of its own answers its own event
    nested->isMergeRoot = true;
    nested->addChild(Sprite::createWithFrameName("a.png"));
    float x = 100;
    for (Node* node : { static_cast<Node*>(plainSprite), static_cast<Node*>(timer), nested }) {
        node->setPosition(x, 200);
        x += 100;
    }
    Node* root = Node::create();
    root->isMergeRoot = true;
    root->setMergeID("area");
    root->addChild(plainSprite);
    root->addChild(timer);
    root->addChild(nested);
    scene->addChild(root);

    // The merged frame is in the cache from here on, but existing sprites keep their red one until
    // the event comes.
    enter(green, "merged.plist");
    std::string other = "other", area = "area";
    // The event carries a pointer to the ID of the finished area. One that does not match the
    // root's leaves its sprites alone.
    director->getEventDispatcher()->dispatchCustomEvent("K_EventForMergeFinish", &other);
    draw();
    EXPECT_EQ(pixel(100, 200), red);
    director->getEventDispatcher()->dispatchCustomEvent("K_EventForMergeFinish", &area);
    draw();
    EXPECT_EQ(pixel(100, 200), green);
    EXPECT_EQ(pixel(200, 200), green);
    // The nested root does not bear this ID, and the outer root's change stops at it.
    EXPECT_EQ(pixel(300, 200), red);
    // Changing the frame must not reset a blend function that was set by hand.
    EXPECT_EQ(plainSprite->getBlendFunc(), BlendFunc::ADDITIVE);
    setMergeService(nullptr);
    frames.removeAll();
}
