/*
 * Checks that labels and sprites on the stage change text, font and picture when the current
 * language changes. The language lives in the shared LocalizationMgrV2, which the tests set
 * through speak; nodes placed in the scene then update themselves, so expectations can follow at
 * once. LabelPlus adds stacked layers and a switch to a single optimised font for chosen
 * languages. Because the manager outlives a test, TearDown puts its settings back.
 */
#include "src/engine_ext/text/kiv_label.h"
#include "src/engine_ext/text/label_plus.h"
#include "src/engine_ext/text/localization_mgr_v2.h"
#include "src/engine_ext/text/localized_texts.h"
#include "src/engine_ext/text/number_increase.h"
#include "src/engine_ext/text/sprite_i18n.h"

#include "platform/engine/texture/sprite_frame_cache.h"
#include "tests/support/package.h"
#include "tests/support/stage.h"

using namespace vestra;

namespace {

// The key is left empty here and given to each label by setLocalizationString.
const LocalizationModelV2 common { true, "Z5P_通用language.plist", "" };

// Builds names such as zh-cn_48.fnt. French has no entry, which the tests use to reach the English
// fallback.
LocalizationFonts fonts(const std::string& kind)
{
    return { true, { { "en", "en_" + kind + ".fnt" }, { "zh-cn", "zh-cn_" + kind + ".fnt" }, { "ar", "ar_" + kind + ".fnt" } } };
}

class LabelLanguageTest : public Stage {
protected:
    void SetUp() override
    {
        Stage::SetUp();
        // The texts are hooked into the labels after the stage is up and before the first language
        // is chosen.
        installLocalizedTexts();
        speak("en");
    }
    void TearDown() override
    {
        // The language is reset while the stage still stands, and the text hook is taken out last,
        // after the stage has gone.
        LocalizationMgrV2::getInstance()->setOptLans({});
        speak("en");
        Stage::TearDown();
        setLabelTexts(nullptr);
    }
    void speak(const std::string& code) { LocalizationMgrV2::getInstance()->setCurrentLanguageCode(code); }

    // Adding the node to the scene matters: a label outside it does not follow the language. The
    // scene holds the node, so the returned pointer stays usable.
    template <typename T> T* place(T* node, float y)
    {
        node->setPosition(20, y);
        scene->addChild(node);
        return node;
    }

    ContentPackage package;
};

TEST_F(LabelLanguageTest, textFontAndPlaceholdersFollowTheLanguage)
{
    Label* label = place(Label::create(), 100);
    label->setLocalizationFonts(fonts("48"));
    label->setLocalizationModelV2(common);
    label->setLocalizationString("level");
    // The placeholder is filled once, yet the number must reappear in each language's sentence
    // below.
    label->updatePlaceHolderContent("12", "", "", "");

    RefPtr<Label> away = Label::create(); // off the stage nothing follows
    away->setLocalizationModelV2(common);
    away->setLocalizationString("play");

    // French has neither text nor font in these tables and so shows the English ones.
    for (auto [code, text] :
        { std::pair("en", "Level 12"), { "zh-cn", "第12关" }, { "ar", "المستوى 12" }, { "fr", "Level 12" } }) {
        speak(code);
        EXPECT_EQ(label->getString(), text);
        EXPECT_EQ(label->getBitmapFont(), (std::string(code) == "fr" ? "en" : code) + std::string("_48.fnt"));
        // A real width shows that glyphs were laid out, beyond the string having been stored.
        EXPECT_GT(label->getContentSize().width, 100) << code;
        EXPECT_EQ(away->getString(), "Play");
    }
}

TEST_F(LabelLanguageTest, placeholdersAreFilledOneAfterTheOther)
{
    Label* label = Label::create();
    label->setString("#!1 #!1 #!2");
    // Each value replaces the first match in the result so far. The first step gives "<#!2> #!1
    // #!2"; the second then finds the #!2 that the first value brought in.
    label->updatePlaceHolderContent("<#!2>", "b", "", "");
    EXPECT_EQ(label->getString(), "<b> #!1 #!2");
    // Filling again starts from the original string, or no placeholder would be left for x.
    label->updatePlaceHolderContent("x", "y", "", "");
    EXPECT_EQ(label->getString(), "x #!1 y");
}

TEST_F(LabelLanguageTest, languagesWithoutBitmapFontUseTheOptimisedOne)
{
    LabelPlus* label = place(LabelPlus::create(), 100);
    label->setLabelConfigs({ { "en_48.fnt", fonts("48") }, { "en_48_shadow.fnt", fonts("48_shadow"), {}, 128, { 2, -2 } } });
    label->setLocalizationModelV2(common);
    label->setFontOptConfig({ "quicksand.ttf", Color4B::WHITE, 40, Color4B::BLACK, 2 });
    label->setLocalizationString("play");
    EXPECT_EQ(label->getLabels()[1]->getString(), "Play");

    // Languages listed here give up their bitmap font, hence the empty font name below.
    LocalizationMgrV2::getInstance()->setOptLans({ "ar" });
    speak("ar");
    EXPECT_EQ(label->getLabels()[0]->getBitmapFont(), "");
    EXPECT_EQ(label->getLabels()[0]->getString(), "العب");
    EXPECT_GT(label->getContentSize().height, 10);
    // With the optimised font the first layer shows alone, and the box shrinks to that layer.
    EXPECT_FALSE(label->getLabels()[1]->isVisible());
    EXPECT_EQ(label->getContentSize(), label->getLabels()[0]->getContentSize());
    speak("en");
    // Going back must bring the hidden shadow layer into view again.
    EXPECT_TRUE(label->getLabels()[1]->isVisible());
}

TEST_F(LabelLanguageTest, aLabelWithoutAnOptimisedFontOfItsOwnStillShows)
{
    LabelPlus* label = place(LabelPlus::create(), 100);
    label->setLabelConfigs({ { "en_48.fnt", fonts("48") } });
    label->setLocalizationModelV2(common);
    label->setLocalizationString("play");
    LocalizationMgrV2::getInstance()->setOptLans({ "ar" });
    speak("ar");
    EXPECT_EQ(label->getLabels()[0]->getBitmapFont(), "");
    // Without a font configuration the defaults have to give opaque text of a readable height.
    EXPECT_EQ(label->getLabels()[0]->getTextColor().a, 255);
    EXPECT_GE(label->getContentSize().height, 10);
}

TEST_F(LabelLanguageTest, layersKeepTheirOrderAndTheBoxBeginsAtTheOrigin)
{
    LabelPlus* label = LabelPlus::create();
    label->getLabels()[0]->setDefaultFont("en_48.fnt");
    label->setLocalizationString("Play");
    label->setLabelConfigs({ { "en_48.fnt" }, { "en_48.fnt", {}, {}, 255, { 2, -2 } }, { "en_36.fnt" } });
    // The text was set while the third layer did not exist yet, so new layers must take it over.
    EXPECT_EQ(label->getLabels()[2]->getString(), "Play");

    Size one = label->getLabels()[0]->getContentSize();
    // The second layer is shifted by (2, -2), which puts the lowest corner of the stack at (0,
    // -2). Moving everything by (0, 2) brings that corner to the origin, so the layers land at (0,
    // 2) and (2, 0).
    EXPECT_EQ(label->getContentSize(), (Size { one.width + 2, one.height + 2 }));
    EXPECT_EQ(label->getOffset(0), (Vec2 { 0, 2 }));
    EXPECT_EQ(label->getOffset(1), (Vec2 { 2, 0 }));

    // References are held so that the layers can be recognised after their places have changed.
    RefPtr<Label> first = label->getLabels()[0], second = label->getLabels()[1];
    label->moveLabelTo(0, 2);
    EXPECT_EQ(label->getLabels()[2], first);
    // The z-order falls as the index rises: index 2 has 2 and index 0 has 4, which draws the first
    // layer on top.
    EXPECT_EQ(first->getLocalZOrder(), 2);
    EXPECT_EQ(second->getLocalZOrder(), 4);

    label->setLabelConfigs(std::vector<STLabelConfig>(7));
    // Seven configurations are cut to four layers.
    EXPECT_EQ(label->getLabelCount(), 4);
    label->setLabelConfigs({});
    label->removeLabel(0);
    // One layer is left even after an empty list and a removal.
    EXPECT_EQ(label->getLabelCount(), 1);
}

TEST_F(LabelLanguageTest, aSpriteShowsThePictureOfItsLanguage)
{
    SpriteI18n* sprite = place(SpriteI18n::create(), 100);
    // A picture is a pair of sheet and frame name. With "Use regular file" as the sheet, the name
    // is an image file of its own.
    auto picture = [](const char* sheet, const char* name) { return Value(ValueVector { Value(sheet), Value(name) }); };
    sprite->setSpriteFrameI18n({ { "en", picture("ui.plist", "heart.png") }, { "zh-cn", picture("Use regular file", "0.png") },
        { "ar", picture("ui.plist", "absent.png") } });
    speak("en");
    SpriteFrame* heart = SpriteFrameCache::getInstance()->getSpriteFrameByName("heart.png");
    // Stops here if the frame is missing, since two null pointers would compare equal below.
    ASSERT_TRUE(heart);
    EXPECT_EQ(sprite->getSpriteFrame(), heart);
    speak("ar");
    // A frame that cannot be found leaves the former picture in place.
    EXPECT_EQ(sprite->getSpriteFrame(), heart);
    speak("zh-cn");
    EXPECT_NE(sprite->getSpriteFrame(), heart);
    EXPECT_EQ(sprite->getTexture()->getPath().substr(sprite->getTexture()->getPath().rfind('/') + 1), "0.png");
}

TEST_F(LabelLanguageTest, numbersCountByFramesAndEndExactly)
{
    KivLabel* label = place(KivLabel::create(), 100);
    label->runAction(kivaction::LbNumberIncrease::create(1, 10, 0));
    label->setFrontBMFontFilePath("en_48.fnt");
    director->runFrame(1 / 60.f);
    director->runFrame(1 / 60.f);
    director->runFrame(1 / 60.f);
    // Three frames are 0.05 of the one second, so the value is 10 - 10 * 0.05.
    EXPECT_EQ(label->getString(), "9"); // 9.5, cut
    advance(1);
    // Running past the end must land on the target itself.
    EXPECT_EQ(label->getString(), "0");
    EXPECT_GT(label->getContentSize().width, 10);
}

}
