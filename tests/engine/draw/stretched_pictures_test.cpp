// Nine-slice sprites and progress timers: which part of the picture lies where.

#include "platform/engine/draw/progress_timer.h"
#include "platform/engine/draw/scale9_sprite.h"
#include "tests/engine/draw/pictures.h"
#include "tests/support/stage.h"

using namespace vestra;

// The fixture paints one framed picture and checks it after stretching. Its colours lie at known
// distances from the edges, so a few pixels tell whether a border grew, moved or was turned.
class StretchedPicturesTest : public Stage {
protected:
    // Borders of 10 points: red on the left, green on the right, blue above, yellow below; white in the middle.
    static Color4B frameColor(int x, int y, int width, int height)
    {
        // Rows count downwards here, so small y is the upper edge. Rows are tested before columns,
        // which gives the corners to blue and yellow.
        if (y < 10)
            return Color4B(blue);
        if (y >= height - 10)
            return Color4B(yellow);
        return Color4B(x < 10 ? red : x >= width - 10 ? green : white);
    }

    void expectFrameAround(int left, int bottom, int right, int top)
    {
        // The samples run through the middle of the frame, away from the corners, and here y
        // counts upwards. For 100, 250, 300, 350 the columns 108 and 112 must be red and white;
        // evenly stretched from 40 to 200, the red border would reach 150.
        const int x = (left + right) / 2, y = (bottom + top) / 2;
        EXPECT_EQ(pixel(left + 1, y), red);
        EXPECT_EQ(pixel(left + 8, y), red);
        EXPECT_EQ(pixel(left + 12, y), white);
        EXPECT_EQ(pixel(right - 12, y), white);
        EXPECT_EQ(pixel(right - 9, y), green);
        EXPECT_EQ(pixel(x, top - 2), blue);
        EXPECT_EQ(pixel(x, top - 12), white);
        EXPECT_EQ(pixel(x, bottom + 8), yellow);
        EXPECT_EQ(pixel(x, bottom + 12), white);
        EXPECT_EQ(pixel(left - 2, y), black);
        EXPECT_EQ(pixel(right + 1, y), black);
    }
};

TEST_F(StretchedPicturesTest, bordersKeepTheirWidth)
{
    RefPtr<Texture2D> texture = textureOf(*paint(40, 50, [](int x, int y) { return frameColor(x, y, 40, 50); }));
    // The inner rectangle leaves 10 points on each side: 40 - 10 - 20 and 50 - 10 - 30. At 200 x
    // 100 only the middle grows, to 180 x 80.
    Scale9Sprite* sprite
        = Scale9Sprite::createWithSpriteFrame(SpriteFrame::create(texture, { 0, 0, 40, 50 }), { 10, 10, 20, 30 });
    sprite->setPreferredSize({ 200, 100 });
    sprite->setPosition(200, 300);
    scene->addChild(sprite);
    draw();
    expectFrameAround(100, 250, 300, 350);
}

TEST_F(StretchedPicturesTest, aFrameLyingInItsSheetStandsUpright)
{
    // The picture, 40 x 50, turned clockwise at (2, 3).
    RefPtr<Texture2D> sheet = textureOf(*paint(64, 64, [](int x, int y) {
        // Undoes the turn: sheet pixel (51, 3) is the upper left corner of the upright picture,
        // (2, 3) its lower left one.
        const int upX = y - 3, upY = 49 - (x - 2);
        return upX < 0 || upX >= 40 || upY < 0 || upY >= 50 ? Color4B(0, 0, 0, 0) : frameColor(upX, upY, 40, 50);
    }));
    // The rectangle gives the upright size, though the turned picture covers 50 columns and 40
    // rows of the sheet.
    SpriteFrame* frame = SpriteFrame::create(sheet, { 2, 3, 40, 50 }, true, {}, { 40, 50 });
    Scale9Sprite* sprite = Scale9Sprite::createWithSpriteFrame(frame, { 10, 10, 20, 30 });
    sprite->setPreferredSize({ 200, 100 });
    sprite->setPosition(200, 300);
    scene->addChild(sprite);
    draw();
    expectFrameAround(100, 250, 300, 350);
}

TEST_F(StretchedPicturesTest, aRadialTimerRunsClockwiseFromTwelve)
{
    RefPtr<Sprite> sprite = Sprite::create(quarters(80, 80)); // stands nowhere
    ProgressTimer* timer = ProgressTimer::create(sprite);
    timer->setPosition(200, 300);
    scene->addChild(timer);
    draw();
    EXPECT_EQ(pixel(220, 320), black); // 0 percent
    // 40 percent sweeps 144 degrees. From the centre (200, 300), pixel (230, 290) lies at about
    // 108 degrees and shows, while (205, 265) at about 172 does not.
    timer->setPercentage(40);
    draw();
    EXPECT_EQ(pixel(220, 320), green);
    EXPECT_EQ(pixel(238, 338), green);
    EXPECT_EQ(pixel(230, 290), yellow);
    EXPECT_EQ(pixel(205, 265), black);
    EXPECT_EQ(pixel(180, 320), black);
    timer->setReverseDirection(true);
    draw();
    EXPECT_EQ(pixel(180, 320), red);
    EXPECT_EQ(pixel(220, 320), black);
    timer->setPercentage(1000);
    EXPECT_EQ(timer->getPercentage(), 100);
    draw();
    EXPECT_EQ(pixel(162, 262), blue);
    EXPECT_EQ(pixel(238, 338), green);
}

TEST_F(StretchedPicturesTest, aBarGrowsFromTheEdgeThatTheMidpointNames)
{
    ProgressTimer* timer = ProgressTimer::create(Sprite::create(quarters(80, 80)));
    timer->setPosition(200, 300);
    timer->setType(ProgressTimer::BAR);
    // Midpoint x = 1 anchors the bar at the right edge. A change rate of 0 for y keeps the full
    // height, so 25 percent shows columns 220 to 240 of 160 to 240.
    timer->setMidpoint({ 1, 0 });
    timer->setBarChangeRate({ 1, 0 });
    timer->setPercentage(25);
    scene->addChild(timer);
    draw();
    EXPECT_EQ(pixel(225, 320), green);
    EXPECT_EQ(pixel(225, 262), yellow);
    EXPECT_EQ(pixel(215, 320), black);
}
