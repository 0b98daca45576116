// One node of every class that scene files may name, side by side: in the tree with its properties, and on the screen.

#include "platform/engine/draw/particle_system.h"
#include "platform/engine/widget/button.h"
#include "platform/engine/widget/control_button.h"
#include "platform/engine/widget/table_view.h"
#include "src/engine_ext/control/kiv_edit_box.h"
#include "src/engine_ext/control/node_button.h"
#include "src/engine_ext/matte_node.h"
#include "src/engine_ext/particles/r_particle_system.h"
#include "src/engine_ext/safe_area_layer.h"
#include "src/engine_ext/text/kiv_label.h"
#include "src/engine_ext/text/label_plus.h"
#include "src/engine_ext/text/sprite_i18n.h"
#include "src/engine_ext/video/media_player.h"
#include "src/quendo/loaders/class_loaders.h"
#include "src/spine_bake/kiv_bake_node.h"
#include "tests/quendo/damage.h"
#include "tests/quendo/red_pictures.h"

using namespace quendo;
using namespace vestra;
using Type = PropertyType;
using Message = QuendoInfo::Node;

namespace {

// One class of the gallery: describe writes its properties into the message before the file is
// saved, and check looks at the node that the reader made of it. A class without a check of its
// own still has to appear in the tree and, if visible, in red.
struct Exhibit {
    std::string className;
    std::function<void(Message&)> describe;
    std::function<void(Node*)> check = [](Node*) {};
    bool visible = true; // shows red in its cell
};

// Turns a check for one class into a check for any node. The ASSERT leaves only the returned
// function, so a node of the wrong class fails the test while the other exhibits are still looked
// at. An empty check is useful too: it tests the class alone.
template <typename Class> std::function<void(Node*)> as(std::function<void(Class&)> check)
{
    return [check](Node* node) {
        auto* made = dynamic_cast<Class*>(node);
        ASSERT_TRUE(made);
        check(*made);
    };
}

// Puts the exhibits into one file and finds them again by their index, which is at once the place
// in the list, the child of the root and the cell on the screen. These three must stay in step, so
// a cell is added for each exhibit, in the order of the list.
class GalleryTest : public PictureTest {
protected:
    static constexpr int cell = 50, columns = width / cell;

    // The functions in the list hold this and write through the fixture's helpers, so the list
    // must not outlive the fixture. Calling exhibits() alone writes nothing; the file changes only
    // when describe is called.
    std::vector<Exhibit> exhibits()
    {
        return {
            { "QSNode",
                [this](Message& node) {
                    pair(node, Type::FloatXY, "skew", 1, 2);
                    property(node, Type::Degrees, "rotationX").set_floatvalue(3);
                    redChild(node);
                },
                [](Node* node) {
                    EXPECT_EQ(node->getSkewY(), 2);
                    EXPECT_EQ(node->getRotationSkewX(), 3);
                } },
            { "QSLayer", [this](Message& node) { redChild(node); } },
            { "QSLayerColor", [this](Message& node) { describeLayer(node); } },
            { "QSLayerGradient",
                [this](Message& node) {
                    size(node, "contentSize");
                    // Both ends are red, so the cell is red whichever way the gradient runs.
                    red(node, "startColor");
                    red(node, "endColor");
                    property(node, Type::Byte, "startOpacity").set_intvalue(255);
                    property(node, Type::Byte, "endOpacity").set_intvalue(255);
                    pair(node, Type::Point, "vector", 0, -1);
                } },
            { "QSSprite",
                [this](Message& node) {
                    picture(node, "displayFrame");
                    // Only one of the two directions is set. The check wants the other to stay
                    // off, so swapped axes would be noticed.
                    property(node, Type::Flip, "flip").mutable_flip()->set_flipy(true);
                    property(node, Type::ToggleGroup, "copyFlipXDir").set_togglegroup(0);
                },
                as<Sprite>([](Sprite& sprite) { EXPECT_TRUE(sprite.isFlippedY() && !sprite.isFlippedX()); }) },
            { "QSLabelBMFont",
                [this](Message& node) {
                    text(node, Type::FntFile, "fntFile", "red.fnt");
                    text(node, Type::Text, "string", "A");
                },
                as<Label>([](Label& label) { EXPECT_EQ(label.getString(), "A"); }) },
            { "QSLabelTTF",
                [this](Message& node) {
                    text(node, Type::FontTTF, "fontName", "Arial");
                    // showsRed counts pixels that are exactly red, not the blended ones at the
                    // edge of a letter, so the letter has to be big enough to leave more than 100
                    // of them.
                    property(node, Type::FloatScale, "fontSize").set_floatvalue(40);
                    text(node, Type::Text, "string", "M");
                    red(node, "color");
                } },
            { "QSScale9Sprite",
                [this](Message& node) {
                    picture(node, "spriteFrame");
                    size(node, "contentSize", 1, 1); // the other one counts
                    size(node, "preferedSize");
                    property(node, Type::Float, "insetLeft").set_floatvalue(4);
                },
                as<Scale9Sprite>([](Scale9Sprite& sprite) {
                    EXPECT_EQ(sprite.getContentSize().width, side);
                    EXPECT_EQ(sprite.getInsetLeft(), 4);
                }) },
            { "QSScrollView",
                [this](Message& node) {
                    // For this class the size in the file is that of the window, not of what
                    // scrolls in it; the check therefore asks for the view size.
                    size(node, "contentSize");
                    property(node, Type::Check, "clipsToBounds").set_boolvalue(true);
                    text(node, Type::KIVFile, "container", "inner.quendo");
                    property(node, Type::IntegerLabeled, "direction").set_intvalue(1);
                },
                as<ScrollView>([](ScrollView& view) {
                    EXPECT_EQ(view.getViewSize().height, side);
                    EXPECT_EQ(view.getDirection(), ScrollView::Vertical);
                    // An animation manager on the container shows that it came out of a file of
                    // its own, here the one that saveInner() wrote.
                    EXPECT_TRUE(KIVAnimationManager::fromNode(view.getContainer()));
                }) },
            { "KIVFile", [this](Message& node) { text(node, Type::KIVFile, "kivFile", "inner"); } },
            { "QSMenu",
                [this](Message& node) {
                    // The menu has no picture of its own and shows red only through an item. With
                    // its anchor in the corner the item covers the cell from the lower left,
                    // instead of lying around that corner.
                    Message& item = addNode(node, "QSMenuItemImage");
                    pair(item, Type::Point, "anchorPoint", 0, 0);
                    picture(item, "normalSpriteFrame");
                    property(item, Type::Check, "isEnabled").set_boolvalue(true);
                } },
            { "QSMenuItemImage", [this](Message& node) { picture(node, "normalSpriteFrame"); } },
            { "QSControlButton",
                [this](Message& node) {
                    picture(node, "backgroundSpriteFrame|1");
                    size(node, "preferedSize");
                    text(node, Type::String, "title|3", "off");
                    property(node, Type::Check, "enabled").set_boolvalue(true);
                },
                as<ControlButton>([](ControlButton& button) { EXPECT_EQ(button.getPreferredSize().width, side); }) },
            { "QSParticleSystemQuad", [this](Message& node) { describeParticles(node, "texture", Type::Texture); },
                as<ParticleSystemQuad>([](ParticleSystemQuad& system) { EXPECT_EQ(system.lifeVar, 1); }) },
            { "WQZParticleSystem", [this](Message& node) { describeParticles(node, "displayFrame", Type::SpriteFrame); },
                as<ParticleNode>([](ParticleNode& system) { EXPECT_EQ(system.startColor.r, 1); }) },
            { "RParticleSystem", [this](Message& node) { describeModuleParticles(node); },
                as<RRP::RParticleSystem>([](RRP::RParticleSystem& system) {
                    EXPECT_EQ(system.properties().size(), 103u); // The loader has four more, of the node itself.
                    EXPECT_EQ(system.getTag(), 7);
                    EXPECT_EQ(system.readOnlyState.randomSeed, 0xfffffffeu);
                    EXPECT_EQ(system.readOnlyState.lengthInSec, 5) << "it came under the wrong type";
                    EXPECT_EQ(system.getRotation3D().z, 30);
                    // The burst asks for 65539 particles, of which 16 bits keep 3. Room for 4
                    // quads is enough for those; room for the full number would show that the
                    // count had not been cut.
                    EXPECT_EQ(system.getRenderer().getQuadCapacity(), 4u);
                    // The size lies between two curves that are multiplied by the scalar: 2 * 0.5
                    // = 1 and 4 * 0.5 = 2. The random value 0.5 picks the middle, 1.5.
                    EXPECT_EQ(RRP::Evaluate(system.initialModule.startSize, 0, 0.5f), 1.5f);
                    // Times are kept in 16 bits, so 70000 becomes 70000 - 65536 = 4464.
                    EXPECT_EQ(system.colorModule.gradient.maxGradient.colorTimes[1], 4464);
                    EXPECT_EQ(system.colorModule.gradient.Evaluate(1, 0), Color4B(255, 0, 0, 255));
                }) },
            { "VYQFrameActionSprite",
                [this](Message& node) {
                    text(node, Type::String, "frameNamePrefix", "step_");
                    // A byte keeps 3 of 259. The cell turns red only if the sprite finds a picture
                    // for that index.
                    property(node, Type::Byte, "frameIndex").set_intvalue(256 + 3);
                } },
            { "KIVNodeButton",
                [this](Message& node) {
                    size(node, "preferedSize");
                    property(node, Type::Float, "touchMoveCancelDistance").set_floatvalue(30);
                    property(node, Type::Check, "touchMoveCancel").set_boolvalue(true);
                    redChild(node);
                },
                as<KIVNodeButton>([](KIVNodeButton& button) {
                    EXPECT_TRUE(button.isTouchMoveCancel());
                    EXPECT_EQ(button.getTouchMoveCancelDistance(), 30);
                }) },
            { "QSProgressTimer",
                [this](Message& node) {
                    property(node, Type::IntegerLabeled, "type").set_intvalue(1);
                    picture(node, "displayFrame");
                    pair(node, Type::Point, "barChangeRate", 1, 0);
                    // The bar has to be full, as the part of the picture beyond the percentage is
                    // not drawn.
                    property(node, Type::Float, "percentage").set_floatvalue(100);
                },
                as<ProgressTimer>([](ProgressTimer& timer) { EXPECT_EQ(timer.getType(), ProgressTimer::BAR); }) },
            { "UICheckBox",
                [this](Message& node) {
                    pictures(node, "backgrounds", 3);
                    pictures(node, "frontCross", 2);
                    property(node, Type::Check, "isSelected").set_boolvalue(true);
                },
                as<CheckBox>([](CheckBox& box) { EXPECT_TRUE(box.isSelected()); }) },
            { "UISlider",
                [this](Message& node) {
                    size(node, "contentSize");
                    pictures(node, "bar", 2);
                    pictures(node, "ball", 1);
                    property(node, Type::Percent, "percent").mutable_percent()->set_percent(60);
                },
                as<Slider>([](Slider& slider) { EXPECT_EQ(slider.getPercent(), 60); }) },
            { "UIEditBox",
                [this](Message& node) {
                    pictures(node, "background", 1);
                    size(node, "contentSize");
                    text(node, Type::String, "placeHolder", "?");
                    property(node, Type::Integer, "maxLength").set_intvalue(8);
                },
                as<KIVEditBox>([](KIVEditBox& box) { EXPECT_EQ(box.getMaxLength(), 8); }) },
            { "QSTableView",
                [this](Message& node) {
                    size(node, "contentSize", side, 50);
                    property(node, Type::IntegerLabeled, "vordering").set_intvalue(0);
                    text(node, Type::TableviewKivFile, "tableviewKivFile", "inner.quendo");
                    property(node, Type::Check, "clipsToBounds").set_boolvalue(true);
                },
                as<TableView>([](TableView& table) { EXPECT_EQ(table.getContentSize().height, 150); }) },
            { "QSBlockTouchLayer", [this](Message& node) { redChild(node); } },
            { "TiledPolygonSprite",
                [this](Message& node) {
                    text(node, Type::PbVertsFile, "pbVertsFile", "square.verts");
                    picture(node, "displayFrame");
                } },
            { "KIVPolygonClippingNode", [this](Message& node) { describePolygon(node); } },
            { "KIVPolygonClippingNode2", [this](Message& node) { describePolygon(node); } },
            { "MatteNode",
                [this](Message& node) {
                    size(node, "contentSize");
                    // Two parts together have to show red here, while a single MatteRenderNode
                    // outside a MatteNode, the next exhibit, has to show none.
                    for (int i = 0; i < 2; ++i) {
                        Message& part = addNode(node, "MatteRenderNode");
                        size(part, "contentSize");
                        redChild(part);
                    }
                } },
            { "MatteRenderNode", [this](Message& node) { redChild(node); }, as<MatteRenderNode>([](MatteRenderNode&) {}), false },
            { "FittedSprite",
                [this](Message& node) {
                    size(node, "box", 30, 90);
                    picture(node, "displayFrame");
                },
                [](Node* node) { EXPECT_FLOAT_EQ(node->getContentSize().width, 30); } },
            { "CellButton", [this](Message& node) { redChild(node); } },
            { "StackNode", [this](Message& node) { redChild(node); } },
            { "StretchedBar", [this](Message& node) { redChild(node); }, as<ProgressTimer>([](ProgressTimer&) {}) },
            { "KivSafeAreaLayer",
                [this](Message& node) {
                    // The size in the file has no effect: the check expects the width of the whole
                    // screen and not 3.
                    size(node, "contentSize", 3, 3);
                    redChild(node);
                },
                as<KivSafeAreaLayer>([](KivSafeAreaLayer& layer) { EXPECT_EQ(layer.getContentSize().width, width); }) },
            { "QSKivLabel",
                [this](Message& node) {
                    text(node, Type::FntFile, "frontBMFntFile", "red.fnt");
                    text(node, Type::FntFile, "backBMFntFile", "red.fnt");
                    text(node, Type::Text, "string", "A");
                    property(node, Type::Byte, "backOpacity").set_intvalue(7);
                    property(node, Type::Color3, "color"); // not this one's
                },
                as<KivLabel>([](KivLabel& label) {
                    EXPECT_EQ(label.getBackOpacity(), 7);
                    // The property was written without a value, which would read as black. White
                    // shows that it was passed over and not applied.
                    EXPECT_EQ(label.getColor(), white);
                }) },
            { "QSLabelPlus",
                [this](Message& node) {
                    QuendoInfo::LabelConfig* config = property(node, Type::LabelConfig, "labelConfig").mutable_labelconfig();
                    // Three labels lie on top of each other, each with its own font, opacity and
                    // colour. Only the red part of the colour is set, as the others are 0 by
                    // themselves.
                    for (int i = 0; i < 3; ++i) {
                        QuendoInfo::LabelConfigItem* item = config->add_items();
                        item->set_fontfile(cached("red.fnt"));
                        item->set_opacity(255);
                        item->mutable_fontcolor()->set_r(255);
                    }
                    text(node, Type::Text, "string", "A");
                    property(node, Type::Byte, "opacity_2").set_intvalue(9);
                    property(node, Type::Byte, "opacity_12").set_intvalue(9); // there is no such label
                },
                as<LabelPlus>([](LabelPlus& stack) {
                    ASSERT_EQ(stack.getLabelCount(), 3);
                    EXPECT_EQ(stack.getLabels()[2]->getOpacity(), 9);
                    // The number in the name counts from 0, so opacity_2 is the last of three
                    // labels. This one must keep its 255: it would have become 9 if opacity_12 had
                    // been read by its first digit.
                    EXPECT_EQ(stack.getLabels()[1]->getOpacity(), 255);
                }) },
            { "QSSpriteI18n",
                [this](Message& node) {
                    auto& frames
                        = *property(node, Type::SpriteFrameI18n, "spriteFrameI18n").mutable_spriteframei18n()->mutable_value();
                    // The map goes from language to picture. With a single entry, red in the cell
                    // means that the sprite found the one for "en".
                    frames["en"].set_spriteframename(cached("red.png"));
                },
                as<SpriteI18n>([](SpriteI18n& sprite) { EXPECT_EQ(sprite.getSpriteFrameI18n().size(), 1u); }) },
            { "SkeletonAnimation", [this](Message& node) { describeSkeleton(node); } },
            { "SkeletonAnimation4", [this](Message& node) { describeSkeleton(node); } },
            { "KivBakeNode",
                [this](Message& node) {
                    text(node, Type::BakeDataFile, "bakeDataFile", "red.rb");
                    text(node, Type::Texture, "texture", "red.png");
                    property(node, Type::BakeAnimation, "bakeAnimation").mutable_bakeanimation()->set_animationname("rest");
                },
                as<KivBakeNode>([](KivBakeNode& node) { EXPECT_GT(node.getAnimDuration("rest"), 0); }) },
            { "QSVideoPlayer", [this](Message& node) { property(node, Type::Check, "keepAspectRatio").set_boolvalue(true); },
                as<MediaPlayer>([](MediaPlayer& player) { EXPECT_TRUE(player.isKeepAspectRatioEnabled()); }), false },
        };
    }

    void describeLayer(Message& node)
    {
        size(node, "contentSize");
        red(node, "color");
        property(node, Type::Byte, "opacity").set_intvalue(255);
    }

    // Many of these values do not fit the field they end up in, or come under another type than
    // the loader expects. What has to become of them stands in the check of this exhibit, so a
    // value changed here needs a change there.
    void describeModuleParticles(Message& node)
    {
        picture(node, "displayFrame", "white.png");
        property(node, Type::IntegerLabeled, "tag").set_intvalue(7);
        // The seed is unsigned, so -2 has to arrive as 2^32 - 2, which is 0xfffffffe.
        property(node, Type::Integer, "RandomSeed").set_intvalue(-2);
        // The loader knows this name under another type. The property then has to be skipped, and
        // the length keeps its default of 5 instead of 1.
        property(node, Type::Integer, "LengthInSec").set_intvalue(1);
        property(node, Type::IntegerLabeled, "ShapeModuleType").set_intvalue(6);
        property(node, Type::FloatXYZ, "Rotation3D").mutable_vec3()->set_z(30);
        property(node, Type::Float, "RendererScale").set_floatvalue(20);
        property(node, Type::EmissionData, "EmissionModuleBurst").mutable_emissiondata()->add_bursts()->set_count(65536 + 3);

        auto* size = property(node, Type::MinMaxCurveData, "InitialModuleSize").mutable_minmaxcurvedata();
        size->set_minmaxstate(3);
        size->set_scalar(0.5f);
        size->mutable_mincurve()->add_curve()->set_value(2);
        size->mutable_maxcurve()->add_curve()->set_value(4);

        property(node, Type::SeparatorCheck, "ColorModuleEnabled").set_boolvalue(true);
        auto* color = property(node, Type::MinMaxGradientData, "ColorModuleGradient").mutable_minmaxgradientdata();
        color->set_minmaxstate(1);
        // Both keys have the same red and full opacity, so the gradient gives red at any time,
        // even though the second time is cut.
        for (const uint32_t time : { 0, 70000 }) {
            auto* colorKey = color->mutable_maxgradient()->add_colorkeys();
            colorKey->set_time(time);
            colorKey->mutable_color()->set_r(255);
            auto* alphaKey = color->mutable_maxgradient()->add_alphakeys();
            alphaKey->set_time(time);
            alphaKey->set_alpha(255);
        }
    }

    // Serves two classes that differ in how they name their picture: a texture goes by its file,
    // anything else by a sprite frame.
    void describeParticles(Message& node, const std::string& propertyName, int type)
    {
        if (type == Type::Texture)
            text(node, type, propertyName, "red.png");
        else
            picture(node, propertyName);
        pair(node, Type::FloatVar, "life", 9, 1);
        // Size and colour are the same at the start and the end and do not vary, so a particle is
        // large and purely red at whatever age the picture is taken.
        pair(node, Type::FloatVar, "startSize", side, 0);
        pair(node, Type::FloatVar, "endSize", side, 0);
        QuendoInfo::Color4FVar color;
        color.set_r(1);
        color.set_a(1);
        *property(node, Type::Color4FVar, "startColor").mutable_color4fvar() = color;
        *property(node, Type::Color4FVar, "endColor").mutable_color4fvar() = color;
        // A duration of -1 means that the system does not end. The test draws after only 0.1 s, in
        // which a rate of 20 makes about 2 particles, so they have to come from the first frame
        // on.
        property(node, Type::Float, "duration").set_floatvalue(-1);
        property(node, Type::Float, "emissionRate").set_floatvalue(20);
        property(node, Type::Check, "emitFirstFrameEnabled").set_boolvalue(true);
    }

    void describeSkeleton(Message& node)
    {
        text(node, Type::SpineAtlas, "atlasFile", "red.atlas");
        text(node, Type::SpineSkel, "dataFile", "red.skel");
        property(node, Type::SpineSkin, "skin").set_stringvalue("default");
        property(node, Type::Check, "debugBones").set_boolvalue(true);
    }

    void describePolygon(Message& node)
    {
        QuendoInfo::PolygonVerts* polygon = property(node, Type::PolygonVerts, "polygonVerts").mutable_polygonverts();
        // The corners go round the square in order and enclose it whole, so the red child stays
        // visible after clipping.
        for (const Vec2& corner : { Vec2 { 0, 0 }, { side, 0 }, { side, side }, { 0, side } }) {
            QuendoInfo::Vec2* vertex = polygon->add_verts();
            vertex->set_x(corner.x);
            vertex->set_y(corner.y);
        }
        redChild(node);
    }

    // Uses the fixture's one message for a second file and then empties it. It therefore has to
    // run before the first cell is added, or that cell would be lost.
    void saveInner() // a red layer with a size of its own
    {
        file.mutable_root()->set_classname(cached("QSLayerColor"));
        describeLayer(*file.mutable_root());
        save("inner.quendo");
        file.Clear();
        // Clear() also drops what the fixture had prepared. The first entry of the string cache
        // has to be back before cached() adds others, and the root needs its class again.
        file.add_stringcache("");
        file.set_autoplaysequenceid(-1);
        file.mutable_root()->set_classname(cached("QSNode"));
    }

    // The class's own node, from the lower left corner of its cell.
    Message& addCell(int index, const std::string& className)
    {
        // The place of the cell belongs to a frame around the exhibit, so the class's node is free
        // to have properties that move or size it.
        Message& frame = addNode(*file.mutable_root(), "QSNode");
        QuendoInfo::Position* position = property(frame, Type::Position, "position").mutable_position();
        // The cells fill a row from the left and then go on above it. With 8 columns, index 10
        // would be column 2 of row 1, at (100, 50).
        position->set_x(static_cast<float>(index % columns * cell));
        position->set_y(static_cast<float>(index / columns * cell));
        Message& node = addNode(frame, className);
        pair(node, Type::Point, "anchorPoint", 0, 0);
        node.set_zappetkey(cached(className));
        node.set_zappetname(cached(className));
        return node;
    }

    // Leaves the complete file in the fixture's message and returns the list it was made from. The
    // files that exhibits name are written first: saveInner() has to lead, as it clears the
    // message, and the cells follow in the order of the list.
    std::vector<Exhibit> describeAll()
    {
        saveInner();
        bake();
        std::vector<Exhibit> all = exhibits();
        for (size_t i = 0; i < all.size(); ++i)
            all[i].describe(addCell(static_cast<int>(i), all[i].className));
        file.mutable_zappet()->set_iszappetnode(true);
        // The nodes have their class names as keys, so this tree belongs to none of them. The file
        // has to load all the same.
        QuendoInfo::Zappet_ZappetTree& tree = (*file.mutable_zappet()->mutable_zappettrees())["missing"];
        tree.set_treetype("func");
        tree.set_treename("初始化");
        return all;
    }

    // Counts in the same cell that addCell() gave to this index, so both formulas have to change
    // together. More than 100 of the 50 * 50 = 2500 pixels must be exactly red, which a few stray
    // ones from a neighbour do not reach.
    bool showsRed(int index) const
    {
        int found = 0;
        for (int y = 0; y < cell; ++y) {
            for (int x = 0; x < cell; ++x)
                found += pixel(index % columns * cell + x, index / columns * cell + y) == vestra::red;
        }
        return found > 100;
    }
};

TEST_F(GalleryTest, everyClassStandsInTheTreeAndOnTheScreen)
{
    const std::vector<Exhibit> all = describeAll();
    Node* root = show();
    ASSERT_TRUE(root);
    // The loop below goes by index into the children, so a node left out by the reader must end
    // the test here.
    ASSERT_EQ(root->getChildrenCount(), all.size());
    // Gives particles and animations time to put something on the screen before it is drawn.
    advance(0.1f);
    draw();
    for (size_t i = 0; i < all.size(); ++i) {
        SCOPED_TRACE(all[i].className);
        const Node* frame = root->getChildren()[i];
        ASSERT_EQ(frame->getChildrenCount(), 1u);
        all[i].check(frame->getChildren()[0]);
        // Works both ways: an exhibit marked as not visible fails if red does turn up in its cell.
        EXPECT_EQ(showsRed(static_cast<int>(i)), all[i].visible);
    }
    // The variable is put directly in front of the file name, so a directory needs its slash:
    // "out/" gives "out/gallery.png".
    if (const char* name = std::getenv("KEEP_PICTURES"))
        PictureTest::Stage::save(std::string(name) + "gallery.png");
}

// Only the message that describeAll() leaves behind is needed. With every class in it, the damage
// can reach each loader; the test is passed if the process survives and enough scenes still come
// up.
TEST_F(GalleryTest, noDamageToItsFileIsACrash)
{
    describeAll();
    playDamaged(file, scene);
}

// Compares names only and reads no file. A class added to the loaders without an exhibit fails
// here, so the gallery cannot fall behind.
TEST_F(GalleryTest, showsEveryClassThatHasALoader)
{
    std::set<std::string> shown;
    for (const Exhibit& exhibit : exhibits())
        shown.insert(exhibit.className);
    for (const auto& family : allLoaders()) {
        for (const ClassLoader& row : family)
            EXPECT_TRUE(shown.contains(row.className)) << row.className;
    }
}

}
