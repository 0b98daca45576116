// What scroll views and widgets look like, by their pixels.

#include "platform/engine/texture/sprite_frame_cache.h"
#include "platform/engine/widget/button.h"
#include "platform/engine/widget/control_button.h"
#include "platform/engine/widget/edit_box.h"
#include "platform/engine/widget/scroll_view.h"
#include "tests/engine/draw/pictures.h"
#include "tests/support/touch_stage.h"

using namespace vestra;

namespace {

class LookTest : public TouchStage {
protected:
    // The frame covers the whole picture, so a widget showing it has one plain colour that a
    // single pixel can prove.
    static SpriteFrame* frameOf(Color4B color, int width, int height)
    {
        return SpriteFrame::create(plain(color, width, height), { 0, 0, static_cast<float>(width), static_cast<float>(height) });
    }
    static void nameFrame(const std::string& name, Color4B color, int width, int height)
    {
        SpriteFrameCache::getInstance()->addSpriteFrame(frameOf(color, width, height), name);
    }
    // The cache outlives the test, so its names are removed before another test can find them.
    ~LookTest() override { SpriteFrameCache::getInstance()->removeAll(); }
};

TEST_F(LookTest, nestedViewsClipToWhatBothShow)
{
    ScrollView* outer = ScrollView::create({ 100, 100 });
    outer->setPosition(50, 50);
    outer->setContentSize({ 300, 300 });
    outer->addChild(LayerColor::create(Color4B(red), 300, 300));
    ScrollView* inner = ScrollView::create({ 100, 100 });
    inner->setPosition(50, 50);
    inner->setContentSize({ 300, 300 });
    inner->addChild(LayerColor::create(Color4B(green), 300, 300));
    outer->addChild(inner);
    scene->addChild(outer);
    scene->addChild(LayerColor::create(Color4B(blue), 10, 10)); // after the clipping
    draw();
    // The outer view shows 50 to 150. The inner one stands at 50 inside it, which is 100 to 200 in
    // the scene, so both together show 100 to 150. The pixels lie one or two inside or outside
    // these edges.
    EXPECT_EQ(pixel(49, 49), black);
    EXPECT_EQ(pixel(51, 51), red);
    EXPECT_EQ(pixel(101, 101), green);
    EXPECT_EQ(pixel(148, 148), green);
    // Inside the inner view but beyond the outer one, so a clip that merely replaced the outer one
    // would leave green here.
    EXPECT_EQ(pixel(152, 148), black);
    EXPECT_EQ(pixel(148, 152), black);
    // Stays blank if the clipping is not undone after the views are drawn.
    EXPECT_EQ(pixel(5, 5), blue);
}

TEST_F(LookTest, widgetsShowTheirStates)
{
    nameFrame("box", Color4B(blue), 20, 20);
    nameFrame("cross", Color4B(red), 10, 10);
    auto* box = CheckBox::create();
    box->loadTextureFrontCross("cross", Widget::FrameName);
    box->loadTextureBackGround("box", Widget::FrameName);
    box->setPosition(50, 50);
    scene->addChild(box);
    // The box takes its size from the background, even though the smaller cross was loaded first.
    EXPECT_EQ(box->getContentSize(), (Size { 20, 20 }));
    draw();
    EXPECT_EQ(pixel(50, 50), blue);
    tap({ 50, 50 });
    draw();
    EXPECT_EQ(pixel(50, 50), red);
    // The box covers 40 to 60 and the cross 45 to 55, so 42 shows the background beside the cross.
    EXPECT_EQ(pixel(42, 42), blue);

    nameFrame("bar", Color4B(white), 10, 4);
    nameFrame("progress", Color4B(green), 10, 4);
    nameFrame("ball", Color4B(red), 6, 6);
    auto* slider = Slider::create();
    slider->ignoreContentAdaptWithSize(false);
    slider->loadBarTexture("bar", Widget::FrameName);
    slider->loadProgressBarTexture("progress", Widget::FrameName);
    slider->loadSlidBallTextureNormal("ball", Widget::FrameName);
    slider->setContentSize({ 100, 10 });
    slider->setPosition(150, 150);
    slider->setPercent(30);
    scene->addChild(slider);
    draw();
    // The slider is centred on 150 and runs from 100 to 200, which puts 30 percent and the ball at
    // 130. The progress colour lies to the left of it and the bare bar to the right.
    EXPECT_EQ(pixel(110, 150), green);
    EXPECT_EQ(pixel(130, 150), red);
    EXPECT_EQ(pixel(180, 150), white);
}

TEST_F(LookTest, buttonAndEditBox)
{
    auto* button = ControlButton::create();
    button->setBackgroundSpriteFrameForState(frameOf(Color4B(blue), 4, 4), Control::Normal);
    button->setBackgroundSpriteFrameForState(frameOf(Color4B(red), 4, 4), Control::Disabled);
    button->setTitleForState("Play", Control::Normal);
    button->setTitleTTFSizeForState(30, Control::Normal);
    button->setPreferredSize({ 120, 60 });
    button->setPosition(200, 300);
    scene->addChild(button);
    auto* box = EditBox::create({ 150, 40 }, Scale9Sprite::createWithSpriteFrame(frameOf(Color4B(yellow), 4, 4)));
    // Black like the empty scene, so text running out of the box would not show up at 278. What
    // that pixel can reveal is the yellow background reaching too far.
    box->setFontColor(Color4B(black));
    box->setPlaceHolder("name");
    box->setPosition(200, 200);
    scene->addChild(box);
    box->openKeyboard();
    static_cast<TextInputReceiver*>(box)->insertText("a long text that does not fit into it");
    draw();
    // The button covers 140 to 260 by 270 to 330. Two opposite corners show that the small frame
    // is stretched over the whole of it.
    EXPECT_EQ(pixel(142, 272), blue);
    EXPECT_EQ(pixel(258, 328), blue);
    // The edit box covers 125 to 275 by 180 to 220, so this is just inside its lower left corner,
    // and 278 is just past its right edge.
    EXPECT_EQ(pixel(127, 182), yellow);
    EXPECT_EQ(pixel(278, 200), black) << "the text stays inside";
    button->setEnabled(false);
    draw();
    // Disabling has to change the picture of a button that has already been drawn.
    EXPECT_EQ(pixel(142, 272), red);
}

TEST_F(LookTest, whatStandsInAnEditBoxBeginsWhereItsScriptDoes)
{
    auto* box = EditBox::create({ 200, 40 }, Scale9Sprite::createWithSpriteFrame(frameOf(Color4B(yellow), 4, 4)));
    box->setFontColor(Color4B(black));
    box->setPlaceholderFontColor(Color4B(black));
    box->setPosition(200, 200);
    scene->addChild(box);
    // Looks for a pixel that is not the yellow of the background, inside a strip that keeps clear
    // of the box's upper and lower edges.
    const auto isWrittenIn = [this](int from, int to) {
        for (int x = from; x < to; ++x)
            for (int y = 184; y < 216; ++y)
                if (!(pixel(x, y) == yellow))
                    return true;
        return false;
    };
    // The text decides the side when there is one, and the hint when the text is empty. So an
    // Arabic hint with "Ann" begins at the left, and a Latin hint with an Arabic name at the
    // right.
    for (const auto& [hint, text, isAtTheRight] :
        { std::tuple("name", "", false), { "اسم", "", true }, { "اسم", "Ann", false }, { "name", "سارة", true } }) {
        box->setPlaceHolder(hint);
        box->setText(text);
        draw();
        // The box reaches from 100 to 300. Both ends are checked, since writing at one end alone
        // would not prove that the other is empty.
        EXPECT_EQ(isWrittenIn(104, 140), !isAtTheRight) << hint << text;
        EXPECT_EQ(isWrittenIn(260, 296), isAtTheRight) << hint << text;
    }
}

}
