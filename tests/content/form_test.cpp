// Small scenes, built by the real tool with the package's style: what the form does, and what the checks find.
#include "app/screen_reader.h"
#include "platform/engine/draw/progress_timer.h"
#include "platform/engine/file/file_utils.h"
#include "platform/engine/widget/edit_box.h"
#include "platform/skeleton/spine4.h"
#include "src/engine_ext/text/kiv_label.h"
#include "src/kivutils/qcore_btn.h"
#include "src/kivutils/script_scene.h"
#include "src/quendo/timeline/quendo_anim.h"
#include "src/zaroz/scene/core_node.h"
#include "src/zaroz/scene/zappet_compt.h"
#include "tests/content/sample_stage.h"

#include <filesystem>
#include <fstream>
#include <gtest/gtest-spi.h>
#include <unistd.h>

namespace {

namespace fs = std::filesystem;
using testing::ElementsAre;
using testing::HasSubstr;

// Writes tiny scenes into a folder of their own, runs the real content tool on them and looks at
// what comes out: the tool's complaints, or the built scenes once they are opened, set, run,
// pressed and drawn. SmallScenes owns the folder and does the writing and building; Form adds an
// open screen and the list of what it has told; Checks runs the samples of wrong scenes. Files
// have to be written before build(), and a scene can be opened only after it. Complaints name
// their source file, so output without "content/" counts as a build with no fault.
class SmallScenes {
public:
    // Works on copies, so a test may add to or remove from the shared folders. Scenes are not
    // copied, which leaves just those the test writes to be built.
    SmallScenes()
    {
        fs::create_directories(folder / "content/scenes");
        for (const char* shared : { "style", "pictures", "languages", "sounds" })
            fs::copy(fs::path(SOURCE_FOLDER "/content") / shared, folder / "content" / shared, fs::copy_options::recursive);
    }
    // Tests of one process share the path, so the folder must be gone before the next one starts.
    ~SmallScenes() { fs::remove_all(folder); }

    // The file is relative to the content folder, and an older one of that name is replaced. The
    // stream is a temporary that closes at the end of its statement, so the whole text is written
    // before the tool starts.
    void write(const std::string& file, const std::string& text) const
    {
        fs::create_directories((folder / "content" / file).parent_path());
        std::ofstream(folder / "content" / file) << text;
    }

    // Gives what the tool has printed.
    std::string build(const std::string& only = "scenes") const
    {
        // Errors go into the same file as the normal output, where the tests look for them. Leak
        // reports are off and so cannot mix in.
        const std::string command = "ASAN_OPTIONS=detect_leaks=0 " BUILD_FOLDER "/programs/content_tool --only " + only
            + " --content " + folder.string() + "/content --output " + folder.string() + "/package > " + folder.string()
            + "/output 2>&1";
        // -1 means that the shell could not be started. The tool's own exit code is not judged
        // here, since several tests want it to find faults.
        EXPECT_NE(std::system(command.c_str()), -1);
        vestra::FileUtils::getInstance()->addSearchPath((folder / "package").string());
        std::ifstream output(folder / "output");
        return { std::istreambuf_iterator<char>(output), {} };
    }

    // Set before the constructor's body runs, which already needs it. The process id keeps runs at
    // the same time apart.
    const fs::path folder = fs::temp_directory_path() / ("scene_form_" + std::to_string(getpid()));
};

class Form : public ScreenTest, public SmallScenes {
protected:
    // Scene files are cached by name, so each test has names of its own.
    void open(const std::string& name, const std::string& text)
    {
        write("scenes/" + name + ".yaml", text);
        // If this fails, only open() is left, without the new screen; the test that called it goes
        // on.
        ASSERT_THAT(build(), testing::Not(HasSubstr("content/")));
        reopen(name);
    }

    void reopen(const std::string& name)
    {
        // The old screen is closed before the new one opens, so the two are not in the scene
        // together. What was told stays, so a test that opens a second screen clears the list
        // itself.
        screen.close();
        screen = kivutils::ScriptScene::open(
            scene, name + ".quendo", { { "", [this](const kivutils::ScriptCall& call) {
                                            told.push_back(call.name + (call.value.empty() ? "" : " ") + call.value);
                                        } } });
        ASSERT_TRUE(screen);
    }

    template <typename T = vestra::Node> T* node(const std::string& name) const
    {
        vestra::Node* found = nullptr;
        screen.node()->enumerateChildren("//.*", [&](vestra::Node* one) { return one->getName() == name && (found = one); });
        // Null both when no node has the name and when the one found is of another type.
        return dynamic_cast<T*>(found);
    }
    // For texts in a KivLabel; one with "font: system" is read as a vestra::Label through node().
    std::string textOf(const std::string& name) const { return node<KivLabel>(name)->getString(); }

    kivutils::ScriptScene screen;
    std::vector<std::string> told;
};

TEST_F(Form, nodesFollowTheirVariables)
{
    open("follow", R"yaml(variables: {Role: none}
nodes:
  level: {text: level, fill: ["({A} + {B} * 2)"], at: [50%, 100], align: start}
  role: {text: {case: "{Role}", "a, b": ok, else: cancel}, at: [50%, 200]}
  key: {text: "{Key}", at: [50%, 300]}
  name: {text: "{Key}", font: system, at: [50%, 400], width: 60}
  bar: {bar: panel, size: [400, 40], value: "{A} of {B}", shown: "{A} above 0 and {Role} is not b"}
  field: {input: ok, size: [400, 100], at: [50%, 600]}
)yaml");
    EXPECT_EQ(textOf("role"), "Cancel");
    screen.set("A", 1);
    screen.set("B", 4);
    screen.set("Key", "continue");
    // 1 + 4 * 2 = 9, as A and B were set one after the other and the text follows both.
    EXPECT_EQ(textOf("level"), "Level 9");
    EXPECT_EQ(textOf("key"), "Continue");
    EXPECT_EQ(node<vestra::Label>("name")->getString(), "continue") << "a player's name is no key";
    EXPECT_EQ(node<vestra::Label>("name")->getTrueTypeFont().file, "quicksand.ttf");
    EXPECT_EQ(node<vestra::Label>("name")->getTrueTypeFont().size, 48);
    EXPECT_EQ(node<vestra::Label>("name")->getSystemFontSize(), 0) << "a system font would have been searched for";
    // A width of 60 is too narrow for the word at size 48, so its end gives way to an ellipsis.
    EXPECT_EQ(node<vestra::Label>("name")->getLayout().lines.back().text.back(), U'…');
    EXPECT_FLOAT_EQ(node<vestra::ProgressTimer>("bar")->getPercentage(), 25);
    EXPECT_TRUE(node("bar")->isVisible());
    // Now the case "a, b" applies in place of else, and the bar's second condition fails, though A
    // is still above 0.
    screen.set("Role", "b");
    EXPECT_EQ(textOf("role"), "OK");
    EXPECT_FALSE(node("bar")->isVisible());

    useLanguage("ar");
    reopen("follow");
    screen.set("Key", "حسن");
    // In Arabic, start is the right side, so the line has to begin well away from the left edge of
    // its label.
    EXPECT_GT(node<KivLabel>("level")->getFrontLabel()->getLayout().lines.at(0).x, 100) << "it begins at the left";
    EXPECT_EQ(node<KivLabel>("key")->getFrontLabel()->missingLetters(), U"");
    EXPECT_EQ(node<vestra::EditBox>("field")->getPlaceHolder(), "حسنًا");
}

TEST_F(Form, rowsAndGridsCentreWhatShows)
{
    open("rows", R"(nodes:
  grid:
    grid: 4
    gap: 20
    count: "{N}"
    at: [50%+10, 100%-2*100]
    nodes:
      item[1..8]: {size: [100, 50]}
)");
    auto middle = [&](const char* name) { return node(name)->convertToWorldSpace({ 50, 25 }); };
    screen.set("N", 2);
    // 50%+10 comes to 550. Two cells lie 100 + 20 = 120 apart, so each is 60 from the middle.
    EXPECT_EQ(middle("item1"), vestra::Vec2(550 - 60, 1880));
    screen.set("N", 5);
    // Five cells in a grid of 4 split into three and two, not four and one: item2 is the middle of
    // the upper row, item5 the right one of the lower. Rows lie 50 + 20 = 70 apart, so 35 each
    // way.
    EXPECT_EQ(middle("item2"), vestra::Vec2(550, 1880 + 35));
    EXPECT_EQ(middle("item5"), vestra::Vec2(550 + 60, 1880 - 35));
}

TEST_F(Form, stepsWaitForTheLongestAndNeverHang)
{
    open("waits", R"(nodes: {a: , b: }
timelines:
  long: {a: {scale: {0: 1, 5: 2}}}
  other: {b: {rotation: {0: 0, 0.1: 9}}}
does:
  both:
    - together: [wait 1, turn b to 90 in 0.2]
    - tell both
  played: [play long, tell played]
  faded: [fade a to 0% in 5, tell faded]
  interrupt: start other
)");
    screen.run("both");
    // The turn is over after 0.2 seconds, but together lasts as long as its longest step, the wait
    // of 1. After 0.8 nothing may be told yet; after 1.2 it must be.
    pass(0.8f);
    EXPECT_THAT(told, ElementsAre());
    pass(0.4f);
    screen.run("played");
    screen.run("faded");
    pass(0.2f);
    // Both steps would take 5 seconds. Starting another timeline has to let the functions that
    // wait for them go on, so both have told after 0.4 in all.
    screen.run("interrupt");
    pass(0.2f);
    EXPECT_THAT(told, ElementsAre("both", "played", "faded"));
    // The failure is wanted: the macro catches it and checks its text, so the test itself passes.
    EXPECT_NONFATAL_FAILURE(screen.run("gone"), "waits.quendo has no function gone");
}

TEST_F(Form, basesPiecesAndVariantsCompose)
{
    write("style/pieces/test_price.yaml", R"(parameters: {amount: , tap: }
size: [300, 100]
nodes:
  price: {button: primary, size: [100%, 100%], at: [50%, 50%], text: "{$amount}", tap: $tap, tell: bound in ready}
)");
    // "each" makes one button for every entry, counted from 1, here at heights 200 and 400. "when"
    // leaves the title out if none is given. The key $opens stands for a list, and every name in
    // it becomes a function with these steps.
    write("style/scenes/test_base.yaml", R"(parameters: {opens: [], done: , buttons: [], title: }
class: QCoreLayer
scrolls: yes
nodes:
  whole: {button: plain, size: [100%, 100%], at: [50%, 50%], tap: whole}
  title: {when: $title, text: $title}
  head: {at: [50%, 90%]}
  body: {holds: scene, at: [50%, 50%]}
  button$index: {each: $buttons, button: primary, text: $item.text, tap: $item.tap, at: [50%, 200*$index]}
does:
  $opens: [show title, show head, tell base, tell $done]
)");
    // One source gives two scenes: full as it stands, and bare, which loses head, with the mark
    // inside it, and tells finished. In enter, the step base stands for the steps that test_base
    // gives to that function.
    write("scenes/pair.yaml", R"(file: {full: , bare: {drop: [head], with: {done: finished}}}
extends: test_base
with: {opens: [open, enter], buttons: [{text: ok, tap: agreed}, {text: cancel, tap: refused 2}]}
change: {body: {at: [300, 1000]}}
nodes:
  cost: {piece: test_price, with: {amount: Cost, tap: buy}}
  mark: {in: head}
anchors: {ready tells placed: [mark, {other: body}]}
does:
  enter: [tell first, base]
  buy: tell bought {Cost}
)");
    ASSERT_THAT(build(), testing::Not(HasSubstr("content/")));
    reopen("full");
    screen.set("Cost", 70);
    screen.run("ready");
    screen.run("enter");
    EXPECT_EQ(node("price")->convertToWorldSpace({ 150, 50 }), vestra::Vec2(300, 1000));
    EXPECT_EQ(node("mark")->getParent(), node("head"));
    // The button is pressed by the text it shows, so Cost had to be set first.
    press("70");
    press("Cancel");
    // ready tells bound for the piece and placed for the two anchors; enter tells first and then
    // runs the inherited steps, which tell base; the two presses come last. No done was given to
    // this variant, so nothing is told for it.
    EXPECT_THAT(told, ElementsAre("bound", "placed mark", "placed other", "first", "base", "bought 70", "refused 2"));

    told.clear();
    reopen("bare");
    // Unlike enter, open is not changed by the scene and has the inherited steps alone, so "first"
    // is not expected.
    screen.run("open");
    EXPECT_THAT(told, ElementsAre("base", "finished"));
    EXPECT_FALSE(node("mark"));
    EXPECT_TRUE(kivutils::QCoreLayer::Layer("full")->getByName("button2"));
}

TEST_F(Form, servesCodeThatCallsByName)
{
    write("scenes/way.yaml", "file: way.anim\nnodes: {a: }\ntimelines: {t: {a: {position: {0: [0, 0], 0.5: [100, 0]}}}}\n");
    write("scenes/knob.yaml", R"(class: QCoreBtn
size: [0, 0]
nodes:
  knob: {button: primary, class: QSControlButton, calls: OnClickQSBButton, at: [500, 500]}
  window: {clip: 20, size: [100, 100], at: [200, 200], nodes: {red: {color: wrong, size: [400, 400], at: [-100, -100]}}}
timelines: {"tap, release": }
)");
    ASSERT_THAT(build(), testing::Not(HasSubstr("content/")));
    // The position timeline ends at [100, 0], which is the value that has to arrive here.
    EXPECT_EQ(quendo::QuendoAnim::createFromAnimFile("way.anim")->endPos, vestra::Vec2(100, 0));

    kivutils::QCoreBtn* knob = kivutils::QCoreBtn::Layer("knob");
    int clicks = 0;
    knob->clickCallback = [&](kivutils::QCoreBtn*, int) { ++clicks; };
    scene->addChild(knob);
    press("knob");
    pass(0.1f);
    EXPECT_EQ(clicks, 1);
}

TEST_F(Form, anEmbeddedSceneIsAnnouncedUnderItsOwnOrAnotherName)
{
    write("scenes/guest.yaml", "does: {go: tell went}\n");
    write("scenes/host.yaml", "nodes: {a: {scene: guest}}\ndoes: {go: [announce a, announce a as prize]}\n");
    ASSERT_THAT(build(), testing::Not(HasSubstr("content/")));
    // Form's reopen() is not used, as this listener is registered for the call wantsVariables
    // alone. Its value is the name under which the embedded scene is announced.
    screen = kivutils::ScriptScene::open(scene, "host.quendo",
        { { kivutils::ScriptRow::wantsVariables, [this](const kivutils::ScriptCall& call) { told.push_back(call.value); } } });
    screen.run("go");
    pass(0.1f);
    EXPECT_THAT(told, testing::ElementsAre("a", "prize"));
}

TEST_F(Form, timelinesCallTheRootAndOutletsReachTheOwner)
{
    write("scenes/caller.yaml", "class: QCoreLayer\ntimelines: {fall: {length: 0.5, call: {0.3: landed}}}\n");
    write("scenes/owned.yaml", "outlets: owner\nnodes: {coin: {picture: coin}}\n");
    ASSERT_THAT(build(), testing::Not(HasSubstr("content/")));

    kivutils::QCoreLayer* layer = kivutils::QCoreLayer::Layer("caller");
    int landings = 0;
    layer->setCallFuncHandler("landed", [&] { ++landings; });
    scene->addChild(layer);
    quendo::KIVAnimationManager::fromNode(layer)->runAnimationsForSequenceNamed("fall");
    // The call lies at 0.3 seconds: 0.2 is before it, and 0.7 is past both it and the end of the
    // timeline. Exactly one landing also shows that it is not repeated.
    pass(0.2f);
    EXPECT_EQ(landings, 0);
    pass(0.5f);
    EXPECT_EQ(landings, 1);

    // Neither the owner nor the root is added to the scene, so these references keep them for the
    // rest of the test.
    const vestra::RefPtr<kivutils::QCoreLayer> owner = kivutils::QCoreLayer::create();
    const vestra::RefPtr<vestra::Node> root = zaroz::CoreLoader::loadByQuendoFile3("owned.quendo", nullptr, owner.get());
    EXPECT_TRUE(owner->getSprite("coin"));
}

TEST_F(Form, aMissingOutletFailsTheTestOfItsScreen)
{
    write("scenes/outlets.yaml", "class: CoreNode\nnodes: {here: }\n");
    ASSERT_THAT(build(), testing::Not(HasSubstr("content/")));
    const vestra::RefPtr<zaroz::CoreNode> root = zaroz::loadCoreNode("outlets.quendo");
    EXPECT_TRUE(root->getNode("here"));
    // getSprite() reports the missing name as a test failure by itself, so a screen's test needs
    // no check of its own for it.
    EXPECT_NONFATAL_FAILURE(root->getSprite("gone"), "no outlet gone");
}

TEST_F(Form, tintsClipsAndShowsSectors)
{
    open("paint", R"(nodes:
  tinted: {stretch: round_12, size: [60, 60], at: [40, 40]}
  window: {clip: 20, size: [100, 100], at: [150, 150], nodes: {wide: {color: white, size: [400, 400], at: [-100, -100]}}}
  sector: {bar: round_60, radial: yes, value: 25%, at: [300, 150]}
does:
  blush: [tint tinted to wrong in 0.2, tell blushed]
)");
    screen.run("blush");
    // The tint takes 0.2 seconds: nothing may be told half way, and 0.3 is past its end.
    pass(0.1f);
    EXPECT_THAT(told, ElementsAre());
    pass(0.2f);
    EXPECT_THAT(told, ElementsAre("blushed"));

    useStageScreen();
    draw();
    const auto isWhite = [&](int x, int y) { return pixel(x, y).g > 250; };
    EXPECT_GT(pixel(40, 40).r, pixel(40, 40).g + 80);
    EXPECT_TRUE(isWhite(150, 150) && isWhite(150, 103));
    EXPECT_FALSE(isWhite(150, 95)) << "below the window";
    // The window reaches from 100 to 200 with corners of radius 20. (102, 102) lies 18 each way,
    // so about 25.5, from the corner's centre (120, 120) and must be cut off.
    EXPECT_FALSE(isWhite(102, 102)) << "in its round corner";
    EXPECT_TRUE(isWhite(320, 170));
    // Of the circle around (300, 150) a value of 25% shows the upper right quarter; one point in
    // each of the other three must stay free.
    EXPECT_FALSE(isWhite(320, 130) || isWhite(280, 130) || isWhite(280, 170));
}

TEST_F(Form, skeletonsWearTheSkinThatASceneNames)
{
    write("skeletons/doll.yaml", R"(pictures: board
bones: {root: {}}
slots: {dress: {picture: drop}}
skins: {cap: {dress: bottle_cap}, ring: {dress: ring}}
animations: {rest: {frames: 1}}
)");
    // The skeleton has to be built on its own first, as open() builds only scenes.
    ASSERT_THAT(build("skeletons"), testing::Not(HasSubstr("content/")));
    open("dressed", "nodes: {doll: {skeleton: doll, skin: cap}}\ndoes: {change: [\"skin doll {Look}\"]}");
    // The x of the first corner changes with the picture in the slot, which tells the skins apart
    // without drawing.
    const auto wornWidth
        = [&] { return node<spine4::SkeletonAnimation>("doll")->findSlot("dress")->getAttachment()->influences.at(0).x; };
    const float ofCap = wornWidth();
    const auto wear = [&](const char* skin) {
        screen.set("Look", skin);
        screen.run("change");
        pass(0.1f);
        return wornWidth();
    };
    EXPECT_NE(wear("ring"), ofCap);
    EXPECT_NE(wear("default"), ofCap);
    EXPECT_EQ(wear("cap"), ofCap);

    write("scenes/undressed.yaml", "nodes: {doll: {skeleton: doll}}\ndoes: {change: [skin doll hat]}");
    EXPECT_THAT(build(), HasSubstr("undressed.yaml:2: no such skin: doll/hat"));
}

TEST_F(Form, refusesWhatItDoesNotKnow)
{
    // Each row is a faulty line and the complaint it must bring. "file: case0" takes the name of
    // the scene made from the first row, so that row must not itself become the first.
    const std::pair<const char*, const char*> cases[] = {
        { "nodez: {}", "unknown key: nodez" },
        { "nodes: {a: {colour: panel}}", "unknown key: colour" },
        { "class: Nothing", "no such class: Nothing" },
        { "nodes: {a: {color: \"#FF0000\"}}", "the style has no colour #FF0000" },
        { "nodes: {a: {scene: nowhere}}", "no such scene: nowhere" },
        { "nodes: {a: {piece: nowhere}}", "no such piece: nowhere" },
        { "nodes: {a: {text: no_such_key}}", "no such text: no_such_key" },
        { "nodes: {a: {nodes: {a: }}}", "two nodes are called a" },
        { "file: case0", "case0 is also a name of content/scenes/case0.yaml" },
        { "samples: {a: {run: [gone]}}", "no such function: gone" },
        { "samples: {a: {play: [gone]}}", "no such timeline: gone" },
        { "nodes: {a: {hidden: true}}", "hidden is yes or no" },
        { "nodes: {a: {shield: no}}", "a node that lets touches through has no shield key" },
        { "nodes: {a: {opacity: 128}}", "an opacity lies between 0% and 100%" },
        { "nodes: {a: {picture: coin, flip: z}}", "a picture is flipped in x, y or xy" },
        { "nodes: {a: {grid: 0}}", "a grid needs at least one column" },
        { "outlets: parent", "outlets are those of the root, or of the owner" },
        { "does: {f: [tell a, run f]}", "f runs itself" },
        { "does: {f: [{repeat: [tell a]}]}", "an endless repeat needs a step that waits" },
        { "{nodes: {a: {skeleton: doll}}, does: {f: animate a gone}}", "no such animation: doll/gone" },
        { "nodes: {a: {baked: doll, animation: gone}}", "no such animation: doll/gone" },
        { "{nodes: {a: }, timelines: {t: {a: {scale: {1: 1, 0.5: 2}}}}}", "this keyframe lies before the one in front of it" },
    };
    write("skeletons/doll.yaml", "animations: {wave: }\n");
    write("scenes/blank.yaml", "# Nothing.\n");
    for (size_t i = 0; i < std::size(cases); ++i)
        write("scenes/case" + std::to_string(i) + ".yaml", std::string("# Wrong.\n") + cases[i].first + "\n");
    // One run has to report them all, so a fault in one scene must not keep the tool from the
    // others.
    const std::string output = build();
    for (size_t i = 0; i < std::size(cases); ++i)
        EXPECT_THAT(output, HasSubstr("content/scenes/case" + std::to_string(i) + ".yaml:2: " + cases[i].second));
    EXPECT_THAT(output, HasSubstr("content/scenes/blank.yaml: the scene is empty"));
}

TEST_F(Form, buildsASceneAgainOnlyWhenWhatItUsesHasChanged)
{
    write("pictures/test_dot.svg", "<svg/>");
    write("scenes/a/entry.yaml", "file: first\nnodes: {a: {picture: test_dot}}\n");
    write("scenes/b/entry.yaml", "file: second\ndoes: {go: tell went}\n");
    write("scenes/c.yaml", "nodes: {a: {scene: second}}\ndoes: {go: run go in a}\n");
    build();
    EXPECT_TRUE(exists(folder / "package/first.quendo") && exists(folder / "package/second.quendo"));

    write("languages/test.plist.yaml", "test_key: {en: a, zh-cn: a, ar: a}\n");
    // The whole output is compared, so a further line about a scene built again would fail the
    // test.
    EXPECT_EQ(build(), "built text keys\n");

    fs::remove(folder / "content/pictures/test_dot.svg");
    // The scene second loses its function go. c.yaml itself is unchanged but runs that function,
    // so it has to be looked at again.
    write("scenes/b/entry.yaml", "file: second\n");
    const std::string output = build();
    EXPECT_THAT(output, HasSubstr("content/scenes/a/entry.yaml:2: no such picture: test_dot"));
    EXPECT_THAT(output, HasSubstr("content/scenes/c.yaml:2: no such function: go in a"));
}

class Checks : public SampleStage, public SmallScenes { };

TEST_F(Checks, eachFailsOnASceneThatIsWrongInItsWay)
{
    // The fault lies in the second line of a scene that is sound without it.
    struct Case {
        // A null fault means that the scene must come through without any complaint.
        const char *line, *rest, *fault;
    };
    // A row's place gives its scene the name: the row about the safe area expects wrong12 in its
    // text, so a row put in before it changes that number.
    const Case cases[] = {
        { "  a: {text: ok, at: [50%, 50%]}", "", nullptr },
        { "  a: {text: \"{V}\", at: [50%, 50%]}", "", "a reads V, which is not set" },
        { "  a: {shown: \"{V}\"}", "", "a reads V, which is not set" },
        { "  a: {picture: \"{V}\"}", "variables: {V: nothing}", "no such picture: nothing.png" },
        { "  a: {text: guide_bag, width: 200, at: [50%, 50%]}", "", "a leaves its box" },
        { "  a: {text: \"WWWWWW\", width: 180, at: [50%, 50%]}", "", "a shrinks to" },
        { "  a: {text: \"ᚠ\", at: [50%, 50%]}", "", "a lacks the letters ᚠ" },
        { "  a: {text: \"{V}\", at: [50%, 50%]}", "variables: {V: lost_key}", "a shows the key" },
        { "  a: {text: level, at: [50%, 50%]}", "", "a shows an unfilled place" },
        { "  a: {button: plain, size: [200, 80], at: [50%, 50%], tap: x}", "", "a is smaller than 96" },
        { "  a: {button: primary, at: [50%, 50%], tap: x}", "  wall: {shield: yes}", "a is covered by wall" },
        { "  a: {button: primary, at: [50%, 50%]}", "", "a does nothing when it is tapped" },
        { "  a: {text: ok, at: [50%, 50, top]}", "", "a lies outside the safe area [wrong12, sample s, en, 1080 x 2400]" },
        { "  p: {panel: yes, size: [200, 200], nodes: {a: {picture: coin}}}", "", "a lies outside its panel" },
        { "  a: {picture: coin}", "size: [900, 900]", "a lies outside the scene's size" },
        { "  a: {nodes: {b: {text: ok, at: [500, 500]}, c: {text: ok, at: [510, 510]}}}", "", "c overlaps the text b" },
    };
    // Here the fault lies in the sample. In the second row f tells a before b while the sample
    // wants b first, so a is out of turn. A wait of 4 makes a call too late, and a wait of 1 is
    // already late for one that hands over a node.
    const Case ofSamples[] = {
        { "  s: {}", "nodes: {a: {picture: coin, hidden: yes}}", "nothing shows" },
        { "  s: {run: [f], tells: [b, a], blank: yes}", "does: {f: [tell a, tell b]}", "a is not told in its turn" },
        { "  s: {run: [f], tells: [a], blank: yes}", "does: {f: [wait 4, tell a]}", "a is not told in its turn" },
        { "  s: {run: [f], tells: [a as Node], blank: yes}", "nodes: {n: }\ndoes: {f: [wait 1, tell a with node n]}",
            "the node of a comes late" },
        { "  s: {run: [初始化], tells: [a as Label], blank: yes}", "nodes: {n: {tell: a}}", "a comes without a Label" },
        { "  s: {outlets: {m: Node}, blank: yes}", "class: CoreNode\nnodes: {n: }", "no such outlet: m" },
        { "  s: {outlets: {n: CoreNode}, blank: yes}", "class: CoreNode\nnodes: {n: }", "the outlet n is no CoreNode" },
        { "  s: {outlets: {n: CoreNode}, blank: yes}", "class: CoreNode\nnodes: {n: {scene: {class: CoreNode}}}", nullptr },
    };
    std::vector<const char*> faults;
    // The name is made from the count before the fault is added, so wrong0 belongs to faults[0]
    // and so on through both tables.
    auto add = [&](const std::string& text, const char* fault) {
        write("scenes/wrong" + std::to_string(faults.size()) + ".yaml", text);
        faults.push_back(fault);
    };
    // "nodes:" takes the first line and the wrong node the second. "blank: yes" lets a sample pass
    // with nothing to see, so an empty screen is not reported beside the planted fault.
    for (const Case& wrong : cases)
        add(std::string("nodes:\n") + wrong.line + "\n" + wrong.rest + "\nsamples: {s: {blank: yes}}\n", wrong.fault);
    for (const Case& wrong : ofSamples)
        add(std::string("samples:\n") + wrong.line + "\n" + wrong.rest + "\n", wrong.fault);
    add("does:\n  f: tell {V}\nsamples: {s: {run: [f], blank: yes}}\n", "[]中的没有找到[V]变量");
    // The tool has to accept all of these scenes: their faults come to light only when the samples
    // run.
    ASSERT_THAT(build(), testing::Not(HasSubstr("content/")));

    for (size_t i = 0; i < faults.size(); ++i) {
        const std::string name = "wrong" + std::to_string(i);
        if (faults[i])
            EXPECT_THAT(faultsOf(name), HasSubstr("content/scenes/" + name + ".yaml:2: " + faults[i]));
        else
            EXPECT_EQ(faultsOf(name), "");
    }
}

}
