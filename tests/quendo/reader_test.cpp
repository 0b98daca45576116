/*
 * Describes small scenes in the fixture's member file, lets KIVReader turn them into nodes and
 * checks the result. Most tests go through show(); others save files under names of their own and
 * read them with a new reader. Named nodes come back through an owner, since the reader reports
 * them there. The member file is edited again between saves, so what a saved file holds depends on
 * the order of the steps. Parsed files, sprite frames and the merge service are shared beyond a
 * single reader, and some tests must reset them.
 */
#include "platform/engine/draw/sprite.h"
#include "platform/engine/scene/batch_protocol.h"
#include "platform/engine/scene/layer.h"
#include "platform/engine/text/label.h"
#include "platform/engine/texture/sprite_frame_cache.h"
#include "tests/quendo/scene_source.h"

#include <gmock/gmock.h>

using namespace quendo;
using namespace vestra;
using testing::ElementsAre;
using Type = PropertyType;

namespace {

using ReaderTest = SceneTest;

// An owner that keeps the nodes published on it.
struct Owner : Ref, KIVMemberVariableAssigner {
    // Returning true tells the reader that the node was taken. The pointers do not keep the nodes
    // alive, so they are good only as long as the tree is. Asking the map for a name that never
    // came gives null.
    bool onAssignKIVMemberVariable(Ref*, const char* name, Node* node) override
    {
        nodes[name] = node;
        return true;
    }
    std::map<std::string, Node*> nodes;
};

// The expected numbers follow from a root of 400 by 600. The width is 50 percent of 400 = 200 and
// the height 600 - 100 = 500. Counted from the top right corner, the position is 400 - 10 = 390
// and 600 - 20 = 580.
TEST_F(ReaderTest, aFileBecomesATreeWithItsProperties)
{
    QuendoInfo::Node& layer = addNode(*file.mutable_root(), "QSLayerColor");
    name(layer, "背景");
    QuendoInfo::Size* size = property(layer, Type::Size, "contentSize").mutable_size();
    size->set_width(50);
    size->set_widthunit(2); // percent
    size->set_height(100);
    size->set_heightunit(3); // less than the parent by
    QuendoInfo::Position* position = property(layer, Type::Position, "position").mutable_position();
    position->set_x(10);
    position->set_y(20);
    position->set_referencecorner(2); // top right
    // Too large for a byte on purpose: 300 - 256 = 44 is what the node ends up with.
    property(layer, Type::Byte, "opacity").set_intvalue(300);
    property(*file.mutable_root(), Type::Size, "contentSize").mutable_size()->set_width(400);
    // Property 0 is the contentSize added on the line above, which still lacks its height.
    file.mutable_root()->mutable_properties(0)->mutable_value()->mutable_size()->set_height(600);

    auto owner = makeRef<Owner>();
    Node* root = show(owner);
    ASSERT_TRUE(root);
    Node* made = owner->nodes["背景"];
    ASSERT_TRUE(dynamic_cast<LayerColor*>(made));
    EXPECT_EQ(made->getContentSize(), (Size { 200, 500 }));
    EXPECT_EQ(made->getPosition(), (Vec2 { 390, 580 }));
    EXPECT_EQ(made->getOpacity(), 44);
    EXPECT_EQ(KIVAnimationManager::fromNode(root), reader->getAnimationManager());
}

// A scene comes back even when the file is missing; it just has no children. So the count of
// children, not a null check, tells whether the file was read.
TEST_F(ReaderTest, aFileBecomesASceneAndNotedNodesAreKept)
{
    save("whole.quendo");
    const auto newReader = [] { return makeRef<KIVReader>(NodeLoaderLibrary::getInstance()); };
    EXPECT_EQ(newReader()->createSceneWithNodeGraphFromFile("whole")->getChildrenCount(), 1u);
    EXPECT_EQ(newReader()->createSceneWithNodeGraphFromFile("missing")->getChildrenCount(), 0u);

    const auto noting = newReader();
    // Null is passed over: after this call and the next one the list holds a single node.
    noting->addOwnerOutletNode(nullptr);
    noting->addOwnerOutletNode(makeRef<Node>());
    noting->getAnimationManager()->addDocumentCallbackNode(makeRef<Node>());
    ASSERT_EQ(noting->getOwnerOutletNodes().size(), 1u);
    // The temporary reference is gone by now, so a count of 1 means that the list itself keeps the
    // node alive.
    EXPECT_EQ(noting->getOwnerOutletNodes().front()->getReferenceCount(), 1u);
    EXPECT_EQ(noting->getAnimationManager()->getDocumentCallbackNodes().size(), 1u);
}

// Four ways to have nothing to read: no name, no such file, bytes that do not parse and a file
// without bytes. Each has to give null, not an empty node.
TEST_F(ReaderTest, damagedAndMissingFilesGiveNothing)
{
    FileUtils::getInstance()->writeStringToFile("\x12\xFF\xFF", folder + "broken.quendo");
    FileUtils::getInstance()->writeStringToFile("", folder + "empty.quendo");
    for (const char* name : { "", "missing", "broken", "empty" }) {
        KIVReader* reading = new KIVReader(NodeLoaderLibrary::getInstance());
        // Leaves the reference that new created to the pool, so the reader need not be deleted
        // here.
        reading->autorelease();
        EXPECT_FALSE(reading->readNodeGraphFromFile(name)) << name;
    }
}

// One property of an unknown type is enough to refuse the whole file, and so is a file that embeds
// itself, which would otherwise never end.
TEST_F(ReaderTest, aFileWithAnUnknownPropertyTypeOrItselfInsideIsRefused)
{
    property(*file.mutable_root(), 49, "strange");
    EXPECT_FALSE(show());

    // Removes the first reason for refusal, so that the second check can fail only because of the
    // embedding.
    file.mutable_root()->clear_properties();
    QuendoInfo::Node& embedded = addNode(*file.mutable_root(), "KIVFile");
    property(embedded, Type::KIVFile, "kivFile").set_intvalue(cached("scene.quendo"));
    // The scene was already read once under the same name. Without emptying the cache, the parsed
    // file from before could be used and the change missed.
    QuendoProtobufCache::getInstance()->removeAllQuendoInfo();
    EXPECT_FALSE(show());
}

// Each level embeds the next one twice, so the number of nodes doubles at every step although the
// files stay small. From level0 the last level would be made 2^20 = 1,048,576 times, from level15
// only 2^5 = 32 times. The first must be refused and the second read.
TEST_F(ReaderTest, filesThatMultiplyEachOtherAreRefused)
{
    // Both embedded nodes share this one slot of the string cache, so changing its text once per
    // level points both of them at the next file.
    const int name = cached("");
    QuendoInfo::Node& root = *file.mutable_root();
    for (int i = 0; i < 2; ++i)
        property(addNode(root, "KIVFile"), Type::KIVFile, "kivFile").set_intvalue(name);
    for (int level = 19; level >= 0; --level) {
        file.set_stringcache(name, "level" + std::to_string(level + 1));
        save("level" + std::to_string(level) + ".quendo");
    }
    // The last level embeds nothing, which ends the chain.
    root.clear_children();
    save("level20.quendo");
    EXPECT_FALSE(makeRef<KIVReader>(NodeLoaderLibrary::getInstance())->readNodeGraphFromFile("level0"));
    EXPECT_TRUE(makeRef<KIVReader>(NodeLoaderLibrary::getInstance())->readNodeGraphFromFile("level15"));
}

// Tries indices too large and below zero, for a text, a font and a further name. The label must
// still be made and reported to the owner, with an empty string.
TEST_F(ReaderTest, everyIndexOutsideTheFileReadsAsEmpty)
{
    QuendoInfo::Node& label = addNode(*file.mutable_root(), "QSLabelTTF");
    name(label, "label");
    property(label, Type::Text, "string").set_intvalue(1'000'000);
    property(label, Type::FontTTF, "fontName").set_intvalue(-5);
    label.set_zappetname(77);
    auto owner = makeRef<Owner>();
    ASSERT_TRUE(show(owner));
    EXPECT_EQ(dynamic_cast<Label*>(owner->nodes["label"])->getString(), "");
}

// The root of the inner file becomes a direct child of the outer root, with no node between them.
// It takes the name, tag and children described on the KIVFile node, but of the extra properties
// only those that the inner file declares.
TEST_F(ReaderTest, anEmbeddedFilesRootTakesTheNodesPlace)
{
    // The inner file declares "opacity" as a property that others may change.
    QuendoInfo::Property* declared = file.mutable_root()->add_extraproperties();
    declared->set_name(cached("opacity"));
    declared->set_type(Type::Byte);
    declared->mutable_value()->set_intvalue(255);
    save("inner.quendo");

    // The inner file is saved, so the member can be used again for the outer one. Clear() also
    // removes the string cache and the class of the root, which is why they are set anew before
    // anything is added.
    file.Clear();
    file.add_stringcache("");
    file.set_autoplaysequenceid(-1);
    file.mutable_root()->set_classname(cached("QSNode"));
    QuendoInfo::Node& embedded = addNode(*file.mutable_root(), "KIVFile");
    name(embedded, "inner");
    property(embedded, Type::KIVFile, "kivFile").set_intvalue(cached("inner"));
    property(embedded, Type::Integer, "tag").set_intvalue(7);
    // "color" was not declared by the inner file, so it must be left out without keeping
    // "opacity", which comes after it, from being set.
    for (const char* extra : { "color", "opacity" }) {
        QuendoInfo::Property* changed = embedded.add_extraproperties();
        changed->set_name(cached(extra));
        changed->set_type(extra == std::string("color") ? Type::Color3 : Type::Byte);
        if (changed->type() == Type::Byte)
            changed->mutable_value()->set_intvalue(100);
    }
    addNode(embedded, "QSNode");

    auto owner = makeRef<Owner>();
    Node* root = show(owner);
    ASSERT_TRUE(root);
    Node* inner = owner->nodes["inner"];
    EXPECT_EQ(inner->getParent(), root);
    EXPECT_EQ(inner->getTag(), 7);
    EXPECT_EQ(inner->getOpacity(), 100);
    EXPECT_EQ(inner->getColor(), Color3B::WHITE) << "only the first one is asked for by name";
    // The one child is the QSNode described under the embedded node, as the inner file has no
    // children of its own.
    EXPECT_EQ(inner->getChildrenCount(), 1u);
    EXPECT_TRUE(KIVAnimationManager::fromNode(inner));
}

// The sprite takes "visible" itself, so the assigner must not see it. The other two names are
// unknown to the class and are offered to the assigner.
TEST_F(ReaderTest, whatAClassDoesNotTakeGoesToTheAssigner)
{
    struct Assigner : KIVMemberVariableAssigner {
        bool onAssignKIVMemberVariable(Ref*, const char*, Node*) override { return false; }
        bool onAssignKIVCustomProperty(Ref*, const char* name, const Value& value) override
        {
            // Written as text, so that values of different types fit into one list.
            taken.push_back(std::string(name) + "=" + value.asString());
            return true;
        }
        std::vector<std::string> taken;
    } assigner;
    QuendoInfo::Node& node = addNode(*file.mutable_root(), "QSSprite");
    property(node, Type::String, "难度").set_intvalue(cached("高"));
    property(node, Type::Check, "visible").set_boolvalue(true);
    property(node, Type::Float, "speed").set_floatvalue(1.5f);
    save("scene.quendo");
    auto reading = makeRef<KIVReader>(NodeLoaderLibrary::getInstance(), &assigner);
    ASSERT_TRUE(reading->readNodeGraphFromFile("scene"));
    // ElementsAre checks the order too: "speed" comes first although it was described last, so the
    // order is not that of the file. The text arrives as the string itself, not as its index in
    // the cache.
    EXPECT_THAT(assigner.taken, ElementsAre("speed=1.5", "难度=高"));
}

// Two sheets hold a frame of the same name. While the merge area has no result, the frame comes
// from the reader's own sheet and a merge is requested; once there is a result, the merged sheet
// goes first.
TEST_F(ReaderTest, aMergeAreasOwnPicturesAreTakenAndAskedForWhileOthersStand)
{
    struct Merger : MergeService {
        MergeResult getMergeResult(const std::string&) override { return result; }
        void requestMerge(const std::string& area) override { requested.push_back(area); }
        MergeResult result { 0, 0, {} };
        std::vector<std::string> requested;
    } merger;
    setMergeService(&merger);
    auto add = [](const std::string& sheet) {
        auto frame = makeRef<SpriteFrame>();
        frame->setPlist(sheet);
        SpriteFrameCache::getInstance()->addSpriteFrame(frame, "heart.png");
        return frame;
    };
    const auto merged = add("merged.plist"), loose = add("loose.plist");

    reader = makeRef<KIVReader>(NodeLoaderLibrary::getInstance());
    reader->setPlist({ "loose.plist" });
    reader->setBatchAreaId("shop");
    EXPECT_EQ(reader->getSpriteFrameByName("heart.png", "", false), loose);
    EXPECT_THAT(merger.requested, ElementsAre("shop"));
    merger.result = { 1, 1, { "merged.plist" } };
    EXPECT_EQ(reader->getSpriteFrameByName("heart.png", "", false), merged);
    // The merger lives on the stack, so the service must let go of it before the test returns. The
    // checks above are EXPECT and not ASSERT, so a failure does not skip this line.
    setMergeService(nullptr);
}

}
