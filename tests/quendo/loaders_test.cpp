/*
 * Tests what loaders do beyond setting a value: calling back to the owner, going on after a
 * property they cannot use, choosing between two kinds of text and exchanging pictures later. Most
 * tests put a node into the inherited message, have showAs() read it and look at the object that
 * comes out. The last one reads its file with a reader of its own, because it needs the batch
 * ending in the name.
 */
#include "platform/engine/draw/progress_timer.h"
#include "platform/engine/widget/button.h"
#include "src/engine_ext/control/kiv_edit_box.h"
#include "src/engine_ext/text/label_plus.h"
#include "src/engine_ext/wqzqs_particle_system.h"
#include "src/quendo/reader/batch_node.h"
#include "tests/quendo/red_pictures.h"

#include <gmock/gmock.h>

using namespace quendo;
using namespace vestra;
using testing::ElementsAre;
using Type = PropertyType;

namespace {

class LoadersTest : public PictureTest {
protected:
    // Of the only child of the root.
    template <typename Class> Class* showAs(Ref* owner = nullptr)
    {
        // A test may show several files in turn. Without this, the reader could be given the
        // message of the one before.
        QuendoProtobufCache::getInstance()->removeAllQuendoInfo();
        Node* root = show(owner);
        return root && root->getChildrenCount() == 1 ? dynamic_cast<Class*>(root->getChildren()[0].get()) : nullptr;
    }

    void callback(QuendoInfo::Node& node, const std::string& event, const std::string& handler)
    {
        QuendoInfo::Callbacks* callbacks = property(node, Type::Callbacks, event).mutable_callbacks();
        callbacks->set_callbackname(cached(handler));
        callbacks->set_callbacktarget(2); // the owner
    }
};

// An owner that answers only for edit boxes. The handler holds its own copy of the name and shares
// the list, not the screen, so the list would still record a call made after the screen is gone.
struct Screen : Ref, KIVSelectorResolver {
    MenuItemHandler onResolveKIVQSMenuItemSelector(Ref*, const char*) override { return {}; }
    CallFuncHandler onResolveKIVQSCallFuncSelector(Ref*, const char*) override { return {}; }
    ControlHandler onResolveKIVQSControlSelector(Ref*, const char*) override { return {}; }
    WidgetHandler onResolveKIVUIEditBoxSelector(Ref*, const char* name) override
    {
        return [name = std::string(name), heard = heard](Ref*, int) { heard->push_back(name); };
    }
    std::shared_ptr<std::vector<std::string>> heard = std::make_shared<std::vector<std::string>>();
};

TEST_F(LoadersTest, anEditBoxCallsItsScreenAsLongAsThatLives)
{
    QuendoInfo::Node& node = addNode(*file.mutable_root(), "UIEditBox");
    callback(node, "textChangedEvent", "改名");
    callback(node, "returnEvent", "确定");
    // Comes second under the same event and must neither replace the handler before it nor add an
    // entry to the list.
    callback(node, "returnEvent", ""); // says nothing
    auto screen = makeRef<Screen>();
    const auto heard = screen->heard;
    auto* box = showAs<KIVEditBox>(screen);
    ASSERT_TRUE(box);
    box->getDelegate()->editBoxTextChanged(box, "x");
    box->getDelegate()->editBoxReturn(box);
    EXPECT_THAT(*heard, ElementsAre("改名", "确定"));

    // The reader was given the screen as owner, so both references are dropped. The box stays in
    // the scene and its delegate can still be called, but nothing may be added to the two entries.
    reader = nullptr;
    screen = nullptr;
    box->getDelegate()->editBoxReturn(box);
    EXPECT_EQ(heard->size(), 2u);
}

TEST_F(LoadersTest, aValueThatIsTooShortCostsThatPropertyAlone)
{
    QuendoInfo::Node& node = addNode(*file.mutable_root(), "UICheckBox");
    // One picture, where the gallery gives this property three. The list is too short to be used,
    // but the property after it still has to arrive.
    pictures(node, "backgrounds", 1);
    property(node, Type::Check, "isSelected").set_boolvalue(true);
    auto* box = showAs<CheckBox>();
    ASSERT_TRUE(box);
    EXPECT_TRUE(box->isSelected());

    file.mutable_root()->clear_children();
    QuendoInfo::Node& particles = addNode(*file.mutable_root(), "WQZParticleSystem");
    // The same for a picture that does not exist: the speed that follows must still be set.
    text(particles, Type::Texture, "texture", "missing.png");
    pair(particles, Type::FloatVar, "speed", 100, 20);
    auto* system = showAs<WQZQSParticleSystem>();
    ASSERT_TRUE(system);
    EXPECT_EQ(system->getSpeedVar(), 20);
}

TEST_F(LoadersTest, theSecondKindOfTextWinsInEitherOrder)
{
    for (const char* className : { "QSLabelTTF", "QSLabelPlus" }) {
        for (bool secondFirst : { false, true }) {
            file.mutable_root()->clear_children();
            QuendoInfo::Node& node = addNode(*file.mutable_root(), className);
            // Writes both kinds into the node, in the order the outer loop chose. With secondFirst
            // false the first kind comes first and is overwritten; with true it comes last and
            // must be ignored.
            for (bool second : { secondFirst, !secondFirst }) {
                if (second) {
                    auto* model = property(node, Type::LocalizationV2, "localizationV2").mutable_localizationv2();
                    model->set_enabled(true);
                    model->set_lankey("second");
                } else {
                    auto* model = property(node, Type::Localization, "localization").mutable_localization();
                    model->set_enabled(true);
                    model->set_key("first");
                }
            }
            Node* made = showAs<Node>();
            ASSERT_TRUE(made);
            auto* stack = dynamic_cast<LabelPlus*>(made);
            const Label* label = stack ? stack->getLabels()[0].get() : dynamic_cast<Label*>(made);
            EXPECT_EQ(label->getString(), "second") << className << secondFirst;
        }
    }
}

TEST_F(LoadersTest, aBatchedFileShowsTheMergedPicturesOnceTheyExist)
{
    QuendoInfo::Node& sprite = addNode(*file.mutable_root(), "QSSprite");
    picture(sprite, "displayFrame", "step_1.png");
    // This blend function and the 60 percent of the bar are set so that the checks below can tell
    // whether they survive the exchange of the picture.
    property(sprite, Type::BlendFunc, "blendFunc").mutable_mode()->set_src(1);
    QuendoInfo::Node& bar = addNode(*file.mutable_root(), "QSProgressTimer");
    picture(bar, "displayFrame", "step_1.png");
    property(bar, Type::Float, "percentage").set_floatvalue(60);
    picture(addNode(*file.mutable_root(), "WQZParticleSystem"), "displayFrame", "step_1.png");
    save("screen.batchquendo");

    auto batched = makeRef<KIVReader>(NodeLoaderLibrary::getInstance());
    const RefPtr<Node> root = batched->readNodeGraphFromFile("screen.batchquendo");
    ASSERT_TRUE(root);
    SpriteFrameCache* cache = SpriteFrameCache::getInstance();
    const RefPtr<SpriteFrame> merged = SpriteFrame::create("blue.png", { 0, 0, side, side }, false, {}, { side, side });
    // The new frame takes the place of the old one under the same name. Nodes already made keep
    // what they have until the event for their file comes.
    cache->removeSpriteFrame("step_1.png");
    cache->addSpriteFrame(merged, "step_1.png");

    // The event carries the name of a file, and one for another file must leave these nodes alone.
    KIVBatchNodeManager::getInstance()->dispatchEvent("other.batchquendo");
    auto* shown = dynamic_cast<Sprite*>(root->getChildren()[0].get());
    EXPECT_NE(shown->getSpriteFrame(), merged.get());
    KIVBatchNodeManager::getInstance()->dispatchEvent("screen.batchquendo");
    EXPECT_EQ(shown->getSpriteFrame(), merged.get());
    EXPECT_EQ(shown->getBlendFunc().src, 1u);
    auto* timer = dynamic_cast<ProgressTimer*>(root->getChildren()[1].get());
    EXPECT_EQ(timer->getSprite()->getSpriteFrame(), merged.get());
    EXPECT_EQ(timer->getPercentage(), 60);
    // A particle system is compared by its texture, as it draws from that and the sprite frame
    // only leads to it.
    EXPECT_EQ(dynamic_cast<ParticleNode*>(root->getChildren()[2].get())->getTexture(), merged->getTexture());
}

}
