// Every property that timelines can change, each on a node of its own, in one timeline of a second.

#include "platform/engine/widget/control_button.h"
#include "src/engine_ext/frame_action_sprite.h"
#include "src/engine_ext/polygon_clipping_node.h"
#include "src/engine_ext/text/kiv_label.h"
#include "src/engine_ext/text/label_plus.h"
#include "src/engine_ext/video/media_player.h"
#include "src/engine_ext/wqzqs_particle_system.h"
#include "src/quendo/timeline/particle_pairs.h"
#include "src/quendo/timeline/properties/animated_property.h"
#include "src/spine_bake/kiv_bake_node.h"
#include "tests/quendo/damage.h"
#include "tests/quendo/red_pictures.h"

using namespace quendo;
using namespace vestra;
using Type = PropertyType;
using Message = QuendoInfo::Value;

namespace {

// One row of the table. The writers from and to fill in the keyframes at 0 and 1 second, and read
// turns the live node into a single number, so that angles, flags, texts and pointers can all be
// checked by the same loop.
struct Motion {
    std::string property, className;
    int type;
    std::function<void(Message&)> from, to;
    std::function<float(Node&)> read;
    float first, halfway, last; // what is read
    // The test checks this both ways: true demands that the pixels of the row's cell differ
    // between start and end, false demands that they are equal. A new row without a visible effect
    // must say false.
    bool seen = true; // on the screen too
};

// Wraps a reader of one class as a reader of any node. A node of another class gives NAN, which is
// near no number, so the row fails under its own name and nothing is read through a wrong pointer.
template <typename Class> std::function<float(Node&)> of(std::function<float(Class&)> read)
{
    return [read](Node& node) {
        auto* made = dynamic_cast<Class*>(&node);
        return made ? read(*made) : NAN;
    };
}

// Keeps the last event the timeline sent, so that an event can be read back like any other value.
// describeAll() has to register a loader for it before the scene is read.
struct EventNode : Node {
    static EventNode* create() { return createWith<EventNode>(&EventNode::init); }
    void triggerQuendoTimelineEvent(int event) override { last = event; }
    int getQuendoTimelineEvent() override { return last; }
    int last = 0;
};

// Turns the rows of motions() into a scene, plays it and compares nodes and pixels. Row i, child i
// of the root and cell i of the grid belong together, and the checks count on that.
class MotionTest : public PictureTest {
protected:
    // The helpers from here to triangle() return writers for a keyframe. They capture their
    // arguments by value, because a writer runs after the helper has returned.
    static std::function<void(Message&)> number(float value)
    {
        return [=](Message& message) { message.set_floatvalue(value); };
    }
    static std::function<void(Message&)> integer(int value)
    {
        return [=](Message& message) { message.set_intvalue(value); };
    }
    static std::function<void(Message&)> on(bool value)
    {
        return [=](Message& message) { message.set_boolvalue(value); };
    }
    static std::function<void(Message&)> point(float x, float y)
    {
        return [=](Message& message) {
            message.mutable_vec2()->set_x(x);
            message.mutable_vec2()->set_y(y);
        };
    }
    static std::function<void(Message&)> redness(int value)
    {
        return [=](Message& message) { message.mutable_color3()->set_r(value); };
    }
    // The name goes into the string cache when the writer runs, not when it is made. The index
    // therefore belongs to whatever the member file holds at that moment, the inner file or the
    // scene.
    std::function<void(Message&)> frame(const std::string& name)
    {
        return [=, this](Message& message) { message.mutable_spriteframe()->set_spriteframename(cached(name)); };
    }
    // A text keyframe carries an index into the string cache, not the text itself.
    std::function<void(Message&)> words(const std::string& text)
    {
        return [=, this](Message& message) { message.set_intvalue(cached(text)); };
    }
    // The highest corner is (0, height), so the largest y of the clipping node's triangles gives
    // the height back: from triangle(10) to triangle(30) it is 20 halfway.
    static std::function<void(Message&)> triangle(float height)
    {
        return [=](Message& message) {
            for (const Vec2& corner : { Vec2 { 0, 0 }, { 10, 0 }, { 0, height } }) {
                QuendoInfo::Vec2* vertex = message.mutable_polygonverts()->add_verts();
                vertex->set_x(corner.x);
                vertex->set_y(corner.y);
            }
        };
    }

    // Makes the rows without running their writers, so it changes no file and needs no scene. Some
    // writers hold this, so the rows must not outlive the fixture.
    std::vector<Motion> motions()
    {
        // Numbers go straight from one keyframe to the next: rotation from 350 to 10 passes 180
        // and does not take the short way through 0. What cannot be mixed, such as flags, frames
        // and texts, keeps the first keyframe until the last one is reached, hence 1, 1, 0 for
        // visible. Whole numbers are cut: frameIndex between 2 and 5 is 3.5 halfway and reads 3.
        std::vector<Motion> all {
            { "rotation", "QSNode", Type::Degrees, number(350), number(10), [](Node& n) { return n.getRotation(); }, 350, 180,
                10 },
            { "rotationX", "QSNode", Type::Degrees, number(0), number(8), [](Node& n) { return n.getRotationSkewX(); }, 0, 4, 8 },
            { "rotationY", "QSNode", Type::Degrees, number(0), number(8), [](Node& n) { return n.getRotationSkewY(); }, 0, 4, 8 },
            { "position", "QSNode", Type::Position, point(0, 0), point(4, 8), [](Node& n) { return n.getPositionY(); }, 0, 4, 8 },
            { "scale", "QSNode", Type::ScaleLock, point(1, 1), point(0.5f, 0.5f), [](Node& n) { return n.getScaleY(); }, 1, 0.75f,
                0.5f },
            { "skew", "QSNode", Type::FloatXY, point(0, 0), point(2, 4), [](Node& n) { return n.getSkewY(); }, 0, 2, 4 },
            { "opacity", "QSNode", Type::Byte, integer(0), integer(200), [](Node& n) { return n.getOpacity(); }, 0, 100, 200 },
            { "color", "QSSprite", Type::Color3, redness(0), redness(200), [](Node& n) { return n.getColor().r; }, 0, 100, 200 },
            { "visible", "QSNode", Type::Check, on(true), on(false), [](Node& n) { return n.isVisible(); }, 1, 1, 0 },
            { "displayFrame", "QSSprite", Type::SpriteFrame, frame("step_1.png"), frame("step_7.png"),
                of<Sprite>([](Sprite& s) { return s.getSpriteFrame()->getName() == "step_7.png"; }), 0, 0, 1 },
            { "useMaterial", "QSSprite", Type::Check, on(false), on(true),
                of<Sprite>([](Sprite& s) { return s.getMaterialEnable(); }), 0, 0, 1, false },
            { "string", "QSKivLabel", Type::Text, words("A"), words(""),
                of<KivLabel>([](KivLabel& l) { return l.getString().size(); }), 1, 1, 0 },
            { "opacity_1", "QSLabelPlus", Type::Byte, integer(55), integer(0),
                of<LabelPlus>([](LabelPlus& l) { return l.getLabels()[1]->getOpacity(); }), 55, 127, 0 },
            { "color_1", "QSLabelPlus", Type::Color3, redness(55), redness(105),
                of<LabelPlus>([](LabelPlus& l) { return l.getLabels()[1]->getColor().r; }), 55, 180, 105 },
            { "enabled", "QSControlButton", Type::Check, on(true), on(false),
                of<Control>([](Control& c) { return c.isEnabled(); }), 1, 1, 0, false },
            { "frameIndex", "VYQFrameActionSprite", Type::Byte, integer(2), integer(5),
                of<VYQFrameActionSprite>([](VYQFrameActionSprite& s) { return s.getFrameIndex(); }), 2, 3, 5 },
            { "polygonVerts", "KIVPolygonClippingNode", Type::PolygonVerts, triangle(10), triangle(30),
                of<PolygonClippingNode>([](PolygonClippingNode& n) {
                    float highest = 0;
                    for (const Vec2& corner : n.getTriangles())
                        highest = std::max(highest, corner.y);
                    return highest;
                }),
                10, 20, 30 },
            { "videoConfig", "QSVideoPlayer", Type::VideoConfig, [](Message& m) { m.mutable_videoconfig(); },
                [](Message& m) { m.mutable_videoconfig()->set_loop(true); },
                of<MediaPlayer>([](MediaPlayer& player) { return player.isLooping(); }), 0, 0, 1, false },
            { "animation", "KIVFile", Type::Integer2, integer(-1), integer(4),
                [](Node& n) { return KIVAnimationManager::fromNode(&n)->getRunningSequenceName() != nullptr; }, 0, 0, 1 },
        };
        // The first keyframe sets no animation, so getCurrent() must be null until the second one
        // starts "rest", whose turn of 45 degrees shows on the screen.
        all.push_back({ "frame", "SkeletonAnimation4", Type::SkelFrame, [](Message& m) { m.mutable_skelframe(); },
            [this](Message& m) { m.mutable_skelframe()->set_animation(cached("rest")); },
            of<skeleton::SkeletonAnimation>([](skeleton::SkeletonAnimation& node) { return node.getCurrent() != nullptr; }), 0, 0,
            1 });
        all.push_back({ "skin", "SkeletonAnimation", Type::SpineSkin, [](Message& m) { m.set_stringvalue("default"); },
            [](Message& m) { m.set_stringvalue("thin"); }, of<skeleton::SkeletonAnimation>([](skeleton::SkeletonAnimation& node) {
                const skeleton::Skin* thin = node.getData()->findSkin("thin");
                // Both skins call their attachment "body", so only its address tells which skin is
                // worn. The thin skin has just this one attachment, which makes begin() the right
                // one.
                return node.getAttachment("body", "body") == &thin->attachments.begin()->second;
            }),
            0, 0, 1 });
        // The reading is 1 while a baked animation is still running, so "rest" must not be over
        // when the last check comes, shortly after the keyframe that starts it.
        all.push_back({ "bakeAnimation", "KivBakeNode", Type::BakeAnimation, [](Message& m) { m.mutable_bakeanimation(); },
            [](Message& m) { m.mutable_bakeanimation()->set_animationname("rest"); },
            of<KivBakeNode>([](KivBakeNode& node) { return !node.IscurrentAnimationFinished(); }), 0, 0, 1 });
        // getQuendoTimelineEvent() belongs to Node itself, so this row needs no of(). The first
        // event must have arrived by the time of the first check.
        all.push_back({ "quendoTimelineEvent", "EventNode", Type::TimelineEvent, integer(1), integer(2),
            [](Node& node) { return node.getQuendoTimelineEvent(); }, 1, 1, 2, false });
        // Adding x and y checks both with one number: 4 + 0 at first, 6 + 1 halfway, 8 + 2 at
        // last. The reader keeps a reference to an element of particlePairs, not to a copy made by
        // the loop, so it stays valid afterwards.
        for (const ParticlePair& pair : particlePairs)
            all.push_back({ pair.name, "WQZParticleSystem", Type::FloatVar, point(4, 0), point(8, 2),
                of<WQZQSParticleSystem>(
                    [&pair](WQZQSParticleSystem& system) { return pair.read(system).x + pair.read(system).y; }),
                4, 7, 10, false });
        return all;
    }

    // Saves the inner file, then describes the scene in the member file, with one outer node for
    // each row in the order of the rows. The scene itself is left to the caller, who shows or
    // damages it.
    std::vector<Motion> describeAll()
    {
        // Writes red.rb, which the KivBakeNode row names as its data file, so it has to exist
        // before the scene is read.
        bake();
        NodeLoaderLibrary::getInstance()->registerNodeLoader("EventNode", makeRef<LoaderOf<EventNode>>());
        // The inner file is built in the same member as the scene, and this copy puts the member
        // back afterwards. Without it the inner timeline, sprite and strings would end up in the
        // scene too.
        const QuendoInfo::KivFile empty = file;
        // The number 4 is what the last keyframe of the "animation" row asks for, so the two must
        // change together.
        addTimeline(4, "inside", 9);
        QuendoInfo::Node& inside = addNode(*file.mutable_root(), "QSSprite");
        picture(inside, "displayFrame", "step_1.png");
        // step_1.png is red and step_7.png is blue, so the picture changes once the inner timeline
        // runs. The "animation" row needs that to be seen.
        frame("step_7.png")(keyframe(addTrack(inside, 4, Type::SpriteFrame, "displayFrame"), 0));
        save("inner.quendo");
        file = empty;

        addTimeline(1, "all", 1);
        const std::vector<Motion> all = motions();
        for (size_t i = 0; i < all.size(); ++i) {
            const Motion& motion = all[i];
            // The outer node holds the place in the grid. The animated node cannot do so itself,
            // as the "position" row would move it out of its cell.
            QuendoInfo::Node& around = addNode(*file.mutable_root(), "QSNode");
            QuendoInfo::Position* place = property(around, Type::Position, "position").mutable_position();
            // The remainder picks the column and the quotient the line: with two columns or more,
            // row 1 of the table gets x = 1 * 60 + 10 = 70 and y = 10.
            place->set_x(static_cast<float>(i % columns * cell + margin));
            place->set_y(static_cast<float>(i / columns * cell + margin));
            QuendoInfo::Node& node = addNode(around, motion.className);
            pair(node, Type::Point, "anchorPoint", 0, 0);
            describe(node, motion.className);
            QuendoInfo::SequenceProperty& track = addTrack(node, 1, motion.type, motion.property);
            motion.from(keyframe(track, 0));
            motion.to(keyframe(track, 1));
        }
        return all;
    }

    // Gives something to draw to the classes whose rows are to be seen. The button, the video
    // player, the particles and EventNode get nothing here, and their rows set seen to false.
    void describe(QuendoInfo::Node& node, const std::string& className)
    {
        if (className == "QSNode" || className == "KIVPolygonClippingNode")
            redChild(node);
        // A tint multiplies the colors of the picture, so on white the red of the "color" row
        // comes out as it is.
        if (className == "QSSprite")
            picture(node, "displayFrame", "white.png");
        if (className == "KIVFile")
            text(node, Type::KIVFile, "kivFile", "inner");
        if (className == "QSKivLabel")
            text(node, Type::Text, "string", "A"), text(node, Type::FntFile, "frontBMFntFile", "red.fnt");
        if (className == "VYQFrameActionSprite")
            text(node, Type::String, "frameNamePrefix", "step_");
        if (className == "KivBakeNode")
            text(node, Type::BakeDataFile, "bakeDataFile", "red.rb"), text(node, Type::Texture, "texture", "red.png");
        // The prefix takes in both SkeletonAnimation and SkeletonAnimation4.
        if (className.starts_with("SkeletonAnimation")) {
            text(node, Type::SpineSkel, "dataFile", "red.skel");
            text(node, Type::SpineAtlas, "atlasFile", "red.atlas");
        }
        if (className == "QSLabelPlus") {
            auto* labels = property(node, Type::LabelConfig, "labelConfig").mutable_labelconfig();
            for (float offset : { 0.f, 5.f }) { // the second one looks out from behind the first
                QuendoInfo::LabelConfigItem* item = labels->add_items();
                item->set_fontfile(cached("red.fnt"));
                // The halfway values of "opacity_1" and "color_1" lie between the 255 given here
                // and the last keyframe, not between the two keyframes: (255 + 0) / 2 = 127.5 for
                // the opacity and (255 + 105) / 2 = 180 for the red.
                item->set_opacity(255);
                item->mutable_fontcolor()->set_r(255);
                item->mutable_offset()->set_x(offset);
            }
            text(node, Type::Text, "string", "A");
        }
    }

    // Copies the pixels of one cell, margin included, so that two moments can be compared as
    // vectors. What a node draws beyond its cell is missed here and counts as a change of the
    // neighbor's cell.
    std::vector<Color3B> look(size_t index) const
    {
        std::vector<Color3B> pixels;
        for (int y = 0; y < cell; ++y) {
            for (int x = 0; x < cell; ++x)
                pixels.push_back(
                    pixel(static_cast<int>(index % columns) * cell + x, static_cast<int>(index / columns) * cell + y));
        }
        return pixels;
    }

    // A cell is the picture of 40 with a margin of 10 on both sides. The division drops a last
    // column that would not fit whole.
    static constexpr int cell = 60, margin = 10, columns = width / cell;
};

TEST_F(MotionTest, everyPropertyGoesFromKeyframeToKeyframe)
{
    const std::vector<Motion> all = describeAll();
    Node* root = show();
    ASSERT_TRUE(root);
    // The checks below find nodes by the index of their row, so one node that was not made would
    // shift all those after it.
    ASSERT_EQ(root->getChildrenCount(), all.size());

    // The first argument picks which of the three expected values to compare. The tolerance is a
    // share of the whole way: 0.01 allows rotation |10 - 350| * 0.01 = 3.4 degrees, and 1e-4
    // covers rounding. Drawing at the end lets look() see the same moment.
    auto expect = [&](float Motion::*moment, float tolerance) {
        for (size_t i = 0; i < all.size(); ++i)
            EXPECT_NEAR(all[i].read(*root->getChildren()[i]->getChildren()[0]), all[i].*moment,
                tolerance * std::abs(all[i].last - all[i].first) + 1e-4)
                << all[i].property;
        draw();
    };
    director->runFrame(0);
    reader->getAnimationManager()->runAnimations("all");
    // No frame runs between starting the timeline and this check, so the first keyframes must be
    // in place at once.
    expect(&Motion::first, 0);
    std::vector<std::vector<Color3B>> before;
    for (size_t i = 0; i < all.size(); ++i)
        before.push_back(look(i));
    // These two frames pass no time, so the one after them brings the timeline to half its second.
    director->runFrame(0);
    director->runFrame(0);
    director->runFrame(0.5f);
    expect(&Motion::halfway, 0.01f);
    director->runFrame(0.5f);
    // Carries the time past the keyframes at 1 second, so that values which switch there have
    // switched. The last values must still hold after the end.
    director->runFrame(0.01f);
    expect(&Motion::last, 0);
    for (size_t i = 0; i < all.size(); ++i)
        EXPECT_EQ(before[i] != look(i), all[i].seen) << all[i].property;
    // The variable is put before the file name as it stands, so a folder needs its slash: "out/"
    // gives out/motion.png.
    if (const char* name = std::getenv("KEEP_PICTURES"))
        Stage::save(std::string(name) + "motion.png");
}

// describeAll() is called for what it leaves in the member file, a track for each row of the
// table. The returned rows are not needed, as no values are compared.
TEST_F(MotionTest, noDamageToItsFileIsACrash)
{
    describeAll();
    playDamaged(file, scene);
}

// Fails for an animated property that has no row in motions(), so a new one cannot be added
// without its test. The beginning of a name is enough, since a row may carry a label's number at
// the end, as in "opacity_1".
TEST_F(MotionTest, coversEveryAnimatedProperty)
{
    const std::vector<Motion> all = motions();
    for (const auto& family : allAnimations()) {
        for (const AnimatedProperty& row : family)
            EXPECT_TRUE(std::ranges::any_of(all, [&](const Motion& motion) { return motion.property.starts_with(row.name); }))
                << row.name;
    }
}

}
