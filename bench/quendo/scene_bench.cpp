// How fast a screen stands, and how much of a frame its timelines take.

#include "platform/engine/action/action_manager.h"
#include "platform/engine/file/file_utils.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/scene/gl_view.h"
#include "platform/engine/scene/scene.h"
#include "platform/engine/texture/sprite_frame_cache.h"
#include "src/quendo/loaders/node_loader_library.h"
#include "src/quendo/loaders/property_type.h"
#include "src/quendo/reader/kiv_reader.h"
#include "src/quendo/reader/protobuf_cache.h"
#include "src/quendo/schema/quendo_info.pb.h"
#include "tests/engine/draw/pictures.h"

#include <benchmark/benchmark.h>
#include <filesystem>

using namespace quendo;
using namespace vestra;
using Type = PropertyType;

namespace {

// A usual screen: thirty groups of ten nodes, a third of them animated in two timelines.
class Screen {
public:
    // Built on the first call and shared by the benchmarks, so the files are written once. Its
    // destructor removes the folder when the program ends.
    static const Screen& get()
    {
        static const Screen screen;
        return screen;
    }

    Screen()
    {
        setenv("SDL_VIDEODRIVER", "offscreen", 0);
        Director::getInstance()->setGLView(GLView::create("bench"));
        // The process number keeps two runs at the same time out of each other's files. The empty
        // last part ends the path with a slash, which the plain concatenations below rely on.
        folder = std::filesystem::temp_directory_path() / ("screen_" + std::to_string(getpid())) / "";
        std::filesystem::create_directories(folder);
        FileUtils::getInstance()->addSearchPath(folder, true);
        paint(40, 40, [](int, int) { return Color4B(red); })->savePng(folder + "red.png");
        // A font with one glyph, character 65, which is A. That is why the labels in describe()
        // hold nothing but that letter.
        FileUtils::getInstance()->writeStringToFile("common lineHeight=40 base=40\npage id=0 file=\"red.png\"\n"
                                                    "char id=65 x=0 y=0 width=40 height=40 xadvance=40 page=0\n",
            folder + "red.fnt");
        // Twenty frame names share the one painted picture, so sprites look up different names
        // without more image files.
        for (int i = 0; i < 20; ++i)
            SpriteFrameCache::getInstance()->addSpriteFrame(
                SpriteFrame::create("red.png", { 0, 0, 40, 40 }, false, {}, { 40, 40 }), pictureName(i));
        // This fills the message that the next line writes out, so it has to run first. Later
        // changes to the message would not reach the file.
        describe();
        FileUtils::getInstance()->writeStringToFile(file.SerializeAsString(), folder + "screen.quendo");
    }
    ~Screen() { std::filesystem::remove_all(folder); }

    // Each call uses a new reader, so whether the file is parsed again depends on the shared
    // protobuf cache, which buildFromDisk empties.
    RefPtr<Node> build() const
    {
        auto reader = makeRef<KIVReader>(NodeLoaderLibrary::getInstance());
        return reader->readNodeGraphFromFile("screen");
    }

private:
    static std::string pictureName(int i) { return "picture_" + std::to_string(i % 20) + ".png"; }

    // Gives the index of a text in the string table of the file, where names are stored as
    // numbers. The size before the insertion is the index the new text gets, so map and table must
    // grow together. A second call with "QSNode" returns the first index and adds nothing.
    int cached(const std::string& text)
    {
        const auto [found, isNew] = texts.try_emplace(text, file.stringcache_size());
        if (isNew)
            file.add_stringcache(text);
        return found->second;
    }

    // Adds a property and returns its still empty value. The caller must fill the field that fits
    // the type. The reference stays valid while more properties are added, because protobuf keeps
    // repeated messages in place.
    QuendoInfo::Value& property(QuendoInfo::Node& node, int type, const std::string& name)
    {
        QuendoInfo::Property* added = node.add_properties();
        added->set_type(type);
        added->set_name(cached(name));
        return *added->mutable_value();
    }

    // Gives every node the same five basic properties, so that loading them weighs alike for all
    // classes. The caller adds what is special to the class.
    QuendoInfo::Node& addNode(QuendoInfo::Node& parent, const std::string& className)
    {
        QuendoInfo::Node& node = *parent.add_children();
        node.set_classname(cached(className));
        QuendoInfo::Position* position = property(node, Type::Position, "position").mutable_position();
        position->set_x(50);
        position->set_xunit(2);
        position->set_y(30);
        property(node, Type::Point, "anchorPoint").mutable_vec2()->set_x(0.5f);
        property(node, Type::ScaleLock, "scale").mutable_vec2()->set_x(1);
        property(node, Type::Byte, "opacity").set_intvalue(255);
        property(node, Type::Check, "visible").set_boolvalue(true);
        // The count runs on across groups. Thirty groups of ten, the group node included, make 300
        // nodes, of which 100 are animated. The root does not pass through here and is not
        // counted.
        if (++nodes % 3 == 0)
            animate(node);
        return node;
    }

    // Adds four tracks of three keyframes for each of the two timelines, 24 keyframes a node. The
    // timeline numbers 0 and 1 must match the sequence ids that describe() gives out.
    void animate(QuendoInfo::Node& node)
    {
        for (int timeline = 0; timeline < 2; ++timeline) {
            QuendoInfo::SequencePropertyMap* tracks = node.add_animatedproperties();
            tracks->set_sequenceid(timeline);
            for (const auto& [name, type] : { std::pair { "position", Type::Position }, { "scale", Type::ScaleLock },
                     { "rotation", Type::Degrees }, { "opacity", Type::Byte } }) {
                QuendoInfo::SequenceProperty* track = tracks->add_properties();
                track->set_name(cached(name));
                track->set_type(type);
                // The last time equals the duration of the timelines, so the tracks fill them from
                // end to end.
                for (float time : { 0.f, 1000.f, 2000.f }) {
                    QuendoInfo::Keyframe* keyframe = track->add_keyframes();
                    keyframe->set_time(time);
                    keyframe->mutable_easing()->set_type(15); // eased
                    // The remainder keeps the opacity within a byte: the times 0, 1000 and 2000
                    // give 0, 232 and 208.
                    if (type == Type::Byte)
                        keyframe->mutable_value()->set_intvalue(static_cast<int>(time) % 256);
                    else if (type == Type::Degrees)
                        keyframe->mutable_value()->set_floatvalue(time);
                    else
                        keyframe->mutable_value()->mutable_vec2()->set_x(time);
                }
            }
        }
    }

    void describe()
    {
        cached("");
        // No timeline has the id -1; advanceTracks starts "in" by name instead.
        file.set_autoplaysequenceid(-1);
        for (int id = 0; id < 2; ++id) {
            QuendoInfo::Sequences* timeline = file.add_sequences();
            timeline->set_sequenceid(id);
            timeline->set_name(cached(id ? "out" : "in"));
            timeline->set_duration(2000);
            timeline->set_chainedsequenceid(-1);
        }
        QuendoInfo::Node& root = *file.mutable_root();
        root.set_classname(cached("QSNode"));
        for (int i = 0; i < 30; ++i) {
            QuendoInfo::Node& group = addNode(root, "QSNode");
            // Neighbouring groups overlap in their pictures, and the names wrap at twenty: group
            // 18 uses 18, 19, 0, 1, 2 and 3.
            for (int k = 0; k < 6; ++k)
                property(addNode(group, "QSSprite"), Type::SpriteFrame, "displayFrame")
                    .mutable_spriteframe()
                    ->set_spriteframename(cached(pictureName(i + k)));
            property(addNode(group, "QSScale9Sprite"), Type::SpriteFrame, "spriteFrame")
                .mutable_spriteframe()
                ->set_spriteframename(cached(pictureName(i)));
            QuendoInfo::Node& label = addNode(group, "QSLabelBMFont");
            // For the font and the text the integer is an index into the string table, not the
            // value itself.
            property(label, Type::FntFile, "fntFile").set_intvalue(cached("red.fnt"));
            property(label, Type::Text, "string").set_intvalue(cached("AAAAAAAA"));
            addNode(group, "KIVNodeButton");
        }
    }

    std::string folder;
    QuendoInfo::KivFile file;
    std::map<std::string, int> texts;
    int nodes = 0;
};

void buildFromCache(benchmark::State& state)
{
    const Screen& screen = Screen::get();
    for (auto _ : state) {
        screen.build();
        state.PauseTiming();
        // Objects waiting in the pool are let go after each build, so they don't pile up over the
        // iterations. The clock stands still meanwhile.
        ReleasePool::getInstance().clear();
        state.ResumeTiming();
    }
}
BENCHMARK(buildFromCache)->Unit(benchmark::kMillisecond);

void buildFromDisk(benchmark::State& state)
{
    const Screen& screen = Screen::get();
    for (auto _ : state) {
        // Without this the file would be parsed only once, and the benchmark would measure the
        // same as buildFromCache. Emptying the cache is part of the measured time.
        QuendoProtobufCache::getInstance()->removeAllQuendoInfo();
        screen.build();
        state.PauseTiming();
        ReleasePool::getInstance().clear();
        state.ResumeTiming();
    }
}
BENCHMARK(buildFromDisk)->Unit(benchmark::kMillisecond);

void advanceTracks(benchmark::State& state) // a hundred nodes with four tracks in each screen
{
    Director* director = Director::getInstance();
    RefPtr<Scene> scene = Scene::create();
    director->runScene(scene);
    RefPtr<Node> moving;
    int tracks = 0;
    // Adds whole screens until there are enough running actions. At 400 tracks a screen the third
    // one ends the loop, with 1200. It relies on runAnimations leaving actions on the nodes, since
    // otherwise the count would never rise.
    while (tracks < 1000) {
        const RefPtr<Node> root = Screen::get().build();
        scene->addChild(root);
        KIVAnimationManager::fromNode(root)->runAnimations("in");
        root->enumerateChildren("//.*", [&](Node* node) {
            // The last node found with actions serves as the probe for the check after the loop.
            if (!node->getActions().empty())
                moving = node;
            tracks += static_cast<int>(node->getActions().size());
            return false;
        });
    }
    for (int i = 0; i < 3; ++i)
        director->runFrame(1 / 60.f);
    const float before = moving->getRotation();
    // Only the action manager is stepped, so neither the visit of the nodes nor drawing is in the
    // figure.
    for (auto _ : state)
        director->getActionManager()->update(1 / 60.f);
    // Every animated node has a rotation track, so an unchanged angle means that the loop measured
    // idle actions.
    if (moving->getRotation() == before)
        state.SkipWithError("nothing moves");
    state.counters["tracks"] = tracks;
    director->reset();
}
BENCHMARK(advanceTracks)->Unit(benchmark::kMicrosecond);

}
