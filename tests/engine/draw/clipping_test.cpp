// Masks, and drawing into textures: what shows where.

#include "platform/engine/draw/clipping.h"
#include "platform/engine/draw/draw_node.h"
#include "platform/engine/draw/render_texture.h"
#include "platform/engine/scene/layer.h"
#include "tests/engine/draw/pictures.h"
#include "tests/support/stage.h"

using namespace vestra;

class ClippingTest : public Stage {
protected:
    // The position is the lower left corner, not the middle: box(100, 100, 50, 50) covers x and y
    // from 100 to 150. The coordinates in these tests are worked out from that.
    static LayerColor* box(float x, float y, float width, float height, const Color3B& color = white, uint8_t opacity = 255)
    {
        LayerColor* layer = LayerColor::create(Color4B(color, opacity), width, height);
        layer->setPosition(x, y);
        return layer;
    }
};

TEST_F(ClippingTest, showsContentInsideTheMaskOnly)
{
    ClippingNode* node = ClippingNode::create(box(100, 100, 50, 50, white, 0)); // unseen, and yet a mask
    // Far larger than the mask, so a black pixel near the mask's edge can only come from clipping.
    node->addChild(box(0, 0, 400, 600, green));
    scene->addChild(node);
    scene->addChild(box(10, 10, 10, 10, red));
    draw();
    EXPECT_EQ(pixel(125, 125), green);
    // The mask ends at 100 and 150, so 98 and 152 lie two pixels outside it on either side.
    EXPECT_EQ(pixel(98, 125), black);
    EXPECT_EQ(pixel(152, 125), black);
    EXPECT_EQ(pixel(15, 15), red); // what comes later is free again

    // The same node and mask, now turned round: a hole where the mask is, and content wherever
    // else the green box reaches.
    node->setInverted(true);
    draw();
    EXPECT_EQ(pixel(125, 125), black);
    EXPECT_EQ(pixel(98, 125), green);
}

TEST_F(ClippingTest, withoutMaskNothingShowsOrInvertedEverything)
{
    // With no mask given nothing passes, and inverting that lets everything through, so the one
    // content pixel turns from black to green.
    ClippingNode* node = ClippingNode::create();
    node->addChild(box(0, 0, 400, 600, green));
    scene->addChild(node);
    draw();
    EXPECT_EQ(pixel(200, 300), black);
    node->setInverted(true);
    draw();
    EXPECT_EQ(pixel(200, 300), green);
}

TEST_F(ClippingTest, nestedMasksAllCount)
{
    // Each mask narrows what the ones around it leave. Outer gives x 0 to 200, inner x 100 to 300
    // below y 300, and the inverted hole takes out x 150 to 170. Green remains at x 100 to 150 and
    // 170 to 200, below y 300.
    ClippingNode* outer = ClippingNode::create(box(0, 0, 200, 600));
    ClippingNode* inner = ClippingNode::create(box(100, 0, 200, 300));
    ClippingNode* hole = ClippingNode::create(box(150, 0, 20, 600));
    hole->setInverted(true);
    hole->addChild(box(0, 0, 400, 600, green));
    inner->addChild(hole);
    outer->addChild(inner);
    outer->addChild(box(0, 400, 400, 20, red)); // after the inner masks only the outer one counts
    scene->addChild(outer);
    draw();
    EXPECT_EQ(pixel(120, 100), green);
    EXPECT_EQ(pixel(50, 100), black); // outside the inner one
    EXPECT_EQ(pixel(220, 100), black); // outside the outer one
    EXPECT_EQ(pixel(120, 350), black);
    EXPECT_EQ(pixel(160, 100), black); // in the hole
    // This point is above the inner mask and within the hole's x range, so red shows that both
    // have been undone after inner's visit, while outer still cuts at 200.
    EXPECT_EQ(pixel(160, 410), red);
    EXPECT_EQ(pixel(220, 410), black);
}

// Draws a picture of its own while the scene is visited.
class TextureInScene : public Node {
public:
    // Owned by the node, because draw() only queues the sprite that shows the target and the
    // texture is needed after it returns.
    RefPtr<RenderTexture> target = RenderTexture::create(40, 40);

    void draw(Renderer* renderer, const Mat4& transform, uint32_t flags) override
    {
        // The whole target turns blue, then a red box covers 20 x 20 of its 40 x 40 from the
        // origin.
        target->beginWithClear(0, 0, 1, 1);
        LayerColor* inside = LayerColor::create(Color4B(red), 20, 20);
        inside->visit(renderer, Director::getInstance()->getMatrix(), TransformChanged);
        target->end();
        // Renders in the middle of the scene's visit. What was queued so far is drawn now, so the
        // mask must still hold for the commands queued afterwards.
        renderer->render();
        // Flipped, the red corner drawn at the target's origin also shows at the lower left of the
        // sprite.
        target->getSprite()->setFlippedY(true);
        target->getSprite()->visit(renderer, transform, flags);
    }
};

TEST_F(ClippingTest, aTextureDrawnInTheMiddleOfAMaskLeavesTheMaskInPlace)
{
    // The mask covers x 100 to 130. The 40 x 40 sprite around (120, 150) covers x 100 to 140, so
    // its right quarter is cut off.
    ClippingNode* node = ClippingNode::create(box(100, 100, 30, 100));
    node->addChild(box(0, 100, 400, 100, green));
    auto* inside = new TextureInScene;
    // The count that comes with new goes to the pool, and the parent then keeps the node alive by
    // its own.
    inside->autorelease();
    inside->setPosition(120, 150);
    node->addChild(inside);
    node->addChild(box(0, 180, 400, 5, yellow));
    scene->addChild(node);
    // Outside the clipping node, and at x 300 far from the mask: it shows only if clipping has
    // ended with the node.
    scene->addChild(box(0, 300, 400, 5, white));
    draw();
    EXPECT_EQ(pixel(105, 120), green); // queued before
    EXPECT_EQ(pixel(105, 140), red); // the texture's lower left
    EXPECT_EQ(pixel(105, 160), blue);
    EXPECT_EQ(pixel(125, 140), blue);
    EXPECT_EQ(pixel(135, 160), black); // cut off by the mask
    EXPECT_EQ(pixel(105, 182), yellow); // queued afterwards
    EXPECT_EQ(pixel(135, 182), black);
    EXPECT_EQ(pixel(300, 302), white);
}

TEST_F(ClippingTest, aRenderTextureKeepsTheFirstRowOnTop)
{
    // Clipping works on the stencil buffer, so the target is made with one.
    RefPtr<RenderTexture> target = RenderTexture::create(40, 60, PixelFormat::RGBA8888, RenderTexture::depth24Stencil8);
    Sprite* sprite = Sprite::create(quarters(40, 60));
    sprite->setPosition(20, 30);
    // Leaves y 0 to 50 of 60. The ten rows cut off are the uppermost, which are rows 0 to 9 of the
    // image read back.
    ClippingNode* clipped = ClippingNode::create(box(0, 0, 40, 50));
    clipped->addChild(sprite);
    target->beginWithClear(0, 0, 0, 0);
    clipped->visit();
    target->end();
    // Visiting only queues, so the commands have to be carried out before the target is read.
    director->getRenderer()->render();

    const RefPtr<Image> image = target->readImage();
    auto at = [&](int x, int y) {
        // Rows lie without gaps, four bytes a pixel, the top row first: at(5, 15) starts at byte
        // (15 * 40 + 5) * 4 = 2420.
        const uint8_t* bytes = image->getData() + (y * 40 + x) * 4;
        return Color4B(bytes[0], bytes[1], bytes[2], bytes[3]);
    };
    EXPECT_EQ(at(5, 15), Color4B(red));
    EXPECT_EQ(at(35, 15), Color4B(green));
    EXPECT_EQ(at(5, 55), Color4B(blue));
    EXPECT_EQ(at(35, 55), Color4B(yellow));
    EXPECT_EQ(at(5, 5), Color4B(0, 0, 0, 0)); // clipped
}

TEST_F(ClippingTest, shapesAddUpAndFadeWithTheNode)
{
    DrawNode* shapes = DrawNode::create(2);
    shapes->solidRect({ 10, 10 }, { 50, 50 }, { 127, 0, 0, 100 }); // bytes by mistake are full red
    shapes->line({ 100, 100 }, { 200, 100 }, Color4F::GREEN);
    // The 10 is a radius and also lengthens the ends: blue reaches from x 90 to 210 and from y 190
    // to 210, hence the checks at 93, 207, 208 and 212.
    shapes->segment({ 100, 200 }, { 200, 200 }, 10, Color4F::BLUE);
    // An outline only: the middle at (320, 320) stays black.
    shapes->rect({ 300, 300 }, { 340, 340 }, Color4F::WHITE);
    scene->addChild(shapes);
    draw();
    EXPECT_EQ(pixel(30, 30), red);
    EXPECT_EQ(pixel(150, 100), green);
    EXPECT_EQ(pixel(150, 102), black);
    EXPECT_EQ(pixel(93, 200), blue);
    EXPECT_EQ(pixel(207, 200), blue);
    EXPECT_EQ(pixel(150, 208), blue);
    EXPECT_EQ(pixel(150, 212), black);
    EXPECT_EQ(pixel(320, 320), black);
    EXPECT_EQ(pixel(320, 300), white);
    EXPECT_EQ(pixel(299, 299), white);
    // Fades shapes that were added before, without adding them again: 255 * 128 / 255 gives 128
    // over black.
    shapes->setOpacity(128);
    draw();
    EXPECT_NEAR(pixel(30, 30).r, 128, 1);
    shapes->clear();
    draw();
    EXPECT_EQ(pixel(30, 30), black);
}
