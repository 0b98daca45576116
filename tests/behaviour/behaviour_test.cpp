/*
 * Runs behaviour trees, written as small XML texts, on a test agent and checks their status, the
 * order of their calls and what happens when agents, trees or files change in between. door()
 * stores a tree in MemoryFiles, creates a Door and makes the tree its current one; execute() then
 * steps it, and the leaves that say or wait append to the shared string of calls. The Trees
 * fixture clears that string before a test, and afterwards shuts the workspace down and expects no
 * Door to be left.
 */
#include "memory_files.h"
#include "platform/base/log.h"
#include "platform/behaviour/agent.h"
#include "platform/behaviour/metadata.h"
#include "platform/behaviour/workspace.h"

#include <functional>
#include <gmock/gmock.h>
#include <random>

using namespace tressil;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

// Raised and lowered by Door's constructor and destructor, so a test can tell an agent that is
// merely marked as destroyed from one whose memory is really gone.
int doorsAlive = 0;
std::string calls; // the names given to `say` and `wait`, in order

class Door : public Agent {
public:
    Door() { doorsAlive++; }
    ~Door() override { doorsAlive--; }

    const HierarchyInfo& GetHierarchyInfo() const override
    {
        static const HierarchyInfo info { "game::Door", &Agent::hierarchyInfo };
        return info;
    }

    void say(std::string text) { calls += text; }
    // Notes each time it is asked, so a letter that repeats in the calls shows a leaf that was
    // asked again. It keeps the tree waiting until the test changes the answer.
    Status wait(std::string text)
    {
        calls += text;
        return answer;
    }
    // Lets a test run its own code in the middle of a step. The action has to be set first, since
    // calling an empty std::function throws.
    void act() { action(*this); }
    bool isOpen() { return open; }
    // Takes one argument of each kind, so the result shows how each was converted. std::to_string
    // prints a float with six decimals: 0.1 becomes "0.100000".
    std::string join(std::string text, float number, int whole, bool truth)
    {
        return text + "|" + std::to_string(number) + "|" + std::to_string(whole) + "|" + (truth ? "yes" : "no");
    }
    float half(float number) { return number / 2; }
    // Like act, but with a result, so it can stand as an argument or a source. The tree then still
    // has something to do with the result after the action has run.
    int actAndCount()
    {
        action(*this);
        return 1;
    }

    bool open = false;
    int count = 0;
    float width = 0.1f;
    std::string name = "Tür";
    Status answer = Running;
    std::function<void(Door&)> action;
};

// Describes Door when the workspace asks for it, and counts the requests for the loader test.
struct Loader : BehaviorLoader {
    bool load() override
    {
        loads++;
        AgentMeta& meta = storeMeta(stringId("game::Door"), AgentMeta(1));
        // Trees refer to members by these names; a tree that uses a name not listed here is
        // refused when it is loaded.
        meta.addProperty<&Door::open>("open");
        meta.addProperty<&Door::count>("count");
        meta.addProperty<&Door::width>("width");
        meta.addProperty<&Door::name>("name");
        meta.addMethod<&Door::say>("say");
        meta.addMethod<&Door::wait>("wait");
        meta.addMethod<&Door::act>("act");
        meta.addMethod<&Door::isOpen>("isOpen");
        meta.addMethod<&Door::join>("join");
        meta.addMethod<&Door::half>("half");
        meta.addMethod<&Door::actAndCount>("actAndCount");
        meta.addMethod<&Agent::LogMessage>("LogMessage");
        registerType<Door>("game::Door");
        return true;
    }
    bool unLoad() override
    {
        unloads++;
        removeType("game::Door");
        // The vector type comes along with registerType<Door>, so it has to be removed as well.
        removeType("vector<game::Door>");
        return true;
    }

    int loads = 0, unloads = 0;
};

// The text goes into the attribute as it is, so it must not contain a quote, "<" or "&" unless it
// is already escaped.
std::string say(const std::string& text) { return "<call><method name='say'><value v='" + text + "'/></method></call>"; }
std::string wait(const std::string& text) { return "<call><method name='wait'><value v='" + text + "'/></method></call>"; }
const std::string act = "<call><method name='act'/></call>";
std::string sequence(const std::string& nodes) { return "<sequence>" + nodes + "</sequence>"; }

class Trees : public testing::Test {
protected:
    Trees()
    {
        calls.clear();
        workspace::setTreeFolder("");
        os::setLogSink([this](int, const std::string&, const std::string& text) { log.push_back(text); });
    }
    ~Trees() override
    {
        // Shutdown comes before the count because destroyed agents may still be waiting for their
        // release. The loader and the files are members and so still exist here.
        workspace::shutdown();
        EXPECT_EQ(doorsAlive, 0);
        // The sink holds a pointer to this fixture and must not outlive it.
        os::setLogSink({});
    }

    Door* door(const std::string& nodes)
    {
        // The number of stored texts makes a new path for each tree: "tree 0", then "tree 1". A
        // path used again would give the tree already loaded from it, since a sound file is read
        // only once.
        std::string path = "tree " + std::to_string(files.texts.size());
        files.texts["/" + path + ".xml"] = "<tree>" + nodes + "</tree>";
        auto door = static_cast<Door*>(createAgent("game::Door"));
        EXPECT_TRUE(door->loadTree(path)) << nodes << (log.empty() ? "" : log.back());
        door->setCurrentTree(path);
        return door;
    }

    MemoryFiles files;
    Loader loader;
    std::vector<std::string> log;
};

TEST_F(Trees, nodesRunInOrderAndEndAsTheirChildrenDo)
{
    const std::string a = say("a"), b = say("b"), no = "<false/>", yes = "<true/>";
    // Each case holds the nodes, the status they end with and the letters called. In the second,
    // "a" is called, <false/> fails the sequence and "b" is never reached. In the last, the inner
    // sequence calls "a", its selector passes over <false/> and calls "b", and the outer one goes
    // on to "a": "aba". An <if> without a second branch succeeds when its condition fails.
    const std::tuple<std::string, Status, std::string> cases[] = {
        { sequence(a + b), Success, "ab" },
        { sequence(a + no + b), Failure, "a" },
        { sequence(""), Success, "" },
        { "<selector>" + no + a + b + "</selector>", Success, "a" },
        { "<selector>" + no + no + "</selector>", Failure, "" },
        { "<selector/>", Failure, "" },
        { "<if>" + yes + a + b + "</if>", Success, "a" },
        { "<if>" + no + a + b + "</if>", Success, "b" },
        { "<if>" + no + a + "</if>", Success, "" },
        { "<if>" + yes + no + "</if>", Failure, "" },
        { "<call><method name='isOpen'/></call>", Failure, "" },
        { "<call><property name='count'/></call>", Success, "" },
        { sequence("<set to='open'><value v='true'/></set><call><method name='isOpen'/></call>" + a), Success, "a" },
        { sequence(sequence(a + "<selector>" + no + b + "</selector>") + a), Success, "aba" },
    };
    for (const auto& [nodes, status, said] : cases) {
        calls.clear();
        Door* agent = door(nodes);
        EXPECT_EQ(agent->execute(), status) << nodes;
        EXPECT_EQ(calls, said) << nodes;
        destroyAgent(agent);
    }
}

TEST_F(Trees, aWaitingLeafIsAskedAgain)
{
    // The first step calls "a" and waits at "b"; the second asks only "b" again, which makes
    // "abb". Once the answer is Success, the third step asks "b" once more and then runs through
    // "c", "d" and "e".
    Door* agent = door(sequence(say("a") + "<if>" + wait("b") + sequence(say("c") + wait("d")) + "</if>" + say("e")));
    EXPECT_EQ(agent->execute(), Running);
    EXPECT_EQ(agent->execute(), Running);
    EXPECT_EQ(calls, "abb");
    agent->answer = Success;
    agent->action = {};
    EXPECT_EQ(agent->execute(), Success);
    EXPECT_EQ(calls, "abbbcde");

    // It begins anew after its end, and when it is reset.
    calls.clear();
    agent->answer = Running;
    EXPECT_EQ(agent->execute(), Running);
    agent->resetCurrentTree();
    EXPECT_EQ(agent->execute(), Running);
    // Without the reset the second step would have gone on at "b" and left "abb".
    EXPECT_EQ(calls, "abab");
    destroyAgent(agent);
}

TEST_F(Trees, checksCompareNumbersAndTexts)
{
    auto value = [](const std::string& text) { return "<value v='" + text + "'/>"; };
    auto property = [](const std::string& name) { return "<property name='" + name + "'/>"; };
    // Two literal values are compared as texts, so "10" is less than "9". With a number on one
    // side the other is read as a number too: a count of 0 is greater than -0.5, which would not
    // hold if -0.5 were first cut to 0.
    const std::tuple<std::string, std::string, bool> cases[] = {
        { "eq", property("name") + value("Tür"), true },
        { "lt", value("10") + value("9"), true }, // texts
        { "eq", property("width") + value("0.1"), true },
        { "ge", value("0.2") + property("width"), true },
        { "gt", property("count") + value("-0.5"), true },
        { "lt", property("count") + value("-0.5"), false },
        { "ne", property("open") + value("false"), false },
        { "le", property("count") + property("width"), true },
        { "eq", "<method name='half'><value v='5'/></method>" + value("2.5"), true },
    };
    for (const auto& [operation, sources, holds] : cases) {
        Door* agent = door("<check op='" + operation + "'>" + sources + "</check>");
        EXPECT_EQ(agent->execute(), holds ? Success : Failure) << operation << sources;
        destroyAgent(agent);
    }
    // Without op a single source decides. 0.1 passes, though as a whole number it would be 0.
    Door* agent = door("<check><property name='width'/></check>");
    EXPECT_EQ(agent->execute(), Success);
    destroyAgent(agent);
}

TEST_F(Trees, valuesAreConvertedToWhatIsWanted)
{
    // Each value is converted to the type of the parameter: " 2.5 m" is read as 2.5 despite the
    // space and the unit, and "7.9" is cut to 7 for the whole number.
    Door* agent = door(sequence("<set to='name'><method name='join'><property name='width'/><value v=' 2.5 m'/>"
                                "<value v='7.9'/><value v='true'/></method></set>"
                                "<set to='width'><value v='1e99'/></set><set to='count'><property name='open'/></set>"));
    EXPECT_EQ(agent->execute(), Success);
    EXPECT_EQ(agent->name, "0.100000|2.500000|7|yes");
    // 1e99 is beyond the range of a float and gives 0, not infinity.
    EXPECT_EQ(agent->width, 0);
    destroyAgent(agent);

    // The entity is decoded and the line break kept, where standard XML would turn a line break in
    // an attribute into a space.
    agent = door("<call><method name='LogMessage'><value v='a &lt;\n门'/></method></call>");
    agent->execute();
    EXPECT_THAT(log, ElementsAre("a <\n门"));
    destroyAgent(agent);
}

TEST_F(Trees, aFileIsReadOnceAndOnlyWhenItIsSound)
{
    files.texts["/folder/door.xml"] = "<tree>" + say("a") + "</tree>";
    Agent* agent = createAgent("game::Door");
    // An agent has no tree until one is loaded and set.
    EXPECT_EQ(agent->execute(), Invalid);
    EXPECT_TRUE(agent->loadTree("folder/door"));
    EXPECT_TRUE(agent->loadTree("folder/door"));
    EXPECT_THAT(files.requests, ElementsAre("/folder/door.xml"));

    // A failed load is not remembered: it logs one line, and the same path loads once the file is
    // there.
    EXPECT_FALSE(agent->loadTree("later"));
    EXPECT_EQ(log.size(), 1u);
    files.texts["/later.xml"] = "<tree><true/></tree>";
    EXPECT_TRUE(agent->loadTree("later"));
    destroyAgent(agent);
}

TEST_F(Trees, aDamagedFileIsRefused)
{
    // Opens the same element depth times and closes it as often. At 200000 levels the reader has
    // to give up by itself before its stack runs out.
    auto nested = [](const std::string& name, const std::string& attributes, int depth) {
        std::string text;
        for (int i = 0; i < depth; i++)
            text += "<" + name + attributes + ">";
        for (int i = 0; i < depth; i++)
            text += "</" + name + ">";
        return text;
    };
    // Each text comes with a piece of the message it has to cause. They go from broken XML to
    // well-formed trees that break a rule of a single node.
    const std::pair<std::string, std::string> cases[] = {
        { "", "document element" },
        { "<tree>", "mismatch" },
        { "<tree/>", "not a <tree>" },
        { "<tree><true/>", "tag" },
        { "<tree><true/><true/></tree>", "not a <tree>" },
        { "<tree>text</tree>", "unknown node" },
        { "<tree><repeat/></tree>", "unknown node \"repeat\"" },
        { "<tree><if><true/></if></tree>", "wrong number of parts in \"if\"" },
        { "<tree><call/></tree>", "wrong number of parts in \"call\"" },
        { "<tree><call><true/></call></tree>", "unknown source \"true\"" },
        { "<tree><call><method name='fly'/></call></tree>", "unknown method \"fly\"" },
        { "<tree><call><method name='say'/></call></tree>", "wrong number of arguments for \"say\"" },
        { "<tree><set to='colour'><value v='1'/></set></tree>", "unknown property \"colour\"" },
        { "<tree><set to='name'><method name='act'/></set></tree>", "without a result" },
        { "<tree><check op='is'><value/><value/></check></tree>", "unknown comparison" },
        { "<tree><check op='eq'><value/></check></tree>", "one value" },
        { "<tree>" + nested("sequence", "", 200000) + "</tree>", "too deeply" },
        { "<tree><call>" + nested("method", " name='half'", 200000) + "</call></tree>", "too deeply" },
    };
    Agent* agent = createAgent("game::Door");
    for (const auto& [text, message] : cases) {
        log.clear();
        // One path serves all the cases, because a refused file is read anew at the next load.
        files.texts["/damaged.xml"] = text;
        EXPECT_FALSE(agent->loadTree("damaged")) << text.substr(0, 100);
        // Stops the test here if nothing was logged, as the next check reads the first line.
        ASSERT_EQ(log.size(), 1u);
        EXPECT_THAT(log[0], HasSubstr(message)) << text.substr(0, 100);
    }
    destroyAgent(agent);
}

// Cuts, swaps and repeats pieces of a sound file. What still loads must run.
TEST_F(Trees, noDamageReadsOutOfBounds)
{
    const std::string sound = "<?xml version='1.0'?><tree>"
        + sequence("<if><check op='lt'><property name='count'/><value v='3'/></check>" + say("a") + wait("b") + "</if>"
            + "<selector><set to='name'><method name='join'><value v='&#38;'/><value v='1'/><value v='2'/><value v='3'/>"
              "</method></set><false/><true/></selector>")
        + "</tree>";
    // The fixed seed gives the same 3000 texts in every run, so a failure can be repeated.
    std::mt19937 random(1);
    Agent* agent = createAgent("game::Door");
    for (int round = 0; round < 3000; round++) {
        std::string text = sound;
        // Does one to four damages, as the count runs from at most 3 down to 0.
        for (int i = random() % 4; i >= 0; i--) {
            size_t from = random() % text.size(), to = random() % text.size();
            switch (random() % 4) {
            case 0: text[from] = static_cast<char>(random()); break;
            case 1: text.erase(from, random() % 40); break;
            case 2: text.insert(to, text.substr(from, random() % 60)); break;
            // Picks one of seven characters; the last is a NUL, which would end a C string early.
            case 3: text.replace(from, 1, 1, "<>/'=&\0"[random() % 7]); break;
            }
            text += ' ';
        }
        // Each round needs a path of its own, or a text that loaded once would be used again.
        files.texts["/" + std::to_string(round) + ".xml"] = text;
        // Whether the text loads is left open; the round only has to survive. The second execute
        // goes on where a waiting leaf has stopped the first.
        agent->loadTree(std::to_string(round));
        agent->setCurrentTree(std::to_string(round));
        agent->execute();
        agent->execute();
    }
    destroyAgent(agent);
}

TEST_F(Trees, stepsNest)
{
    Door* waiting = door(sequence(say("1") + wait("2") + say("3")));
    waiting->execute();
    Door* agent = door(sequence(say("a") + act + say("b")));
    agent->action = [&](Door& self) {
        // An agent that is already in a step answers Running and does nothing more, so the nested
        // call adds no letter.
        EXPECT_EQ(self.execute(), Running);
        waiting->answer = Success;
        EXPECT_EQ(waiting->execute(), Success);
        Door* inner = door(sequence(say("x") + act));
        inner->action = [&](Door&) { EXPECT_EQ(agent->execute(), Running); };
        EXPECT_EQ(inner->execute(), Success);
        destroyAgent(inner);
    };
    EXPECT_EQ(agent->execute(), Success);
    // "12" comes from the first step of the waiting agent, "a" from the outer one, "23" from the
    // waiting agent resumed inside the action, "x" from the inner agent and "b" from the outer one
    // after its action.
    EXPECT_EQ(calls, "12a23xb");
    destroyAgent(agent);
    destroyAgent(waiting);
}

TEST_F(Trees, anAgentMayBeDestroyedByItsOwnStep)
{
    // Each tree puts the action where its parent still has work to do afterwards: a next child, a
    // branch to choose, an argument to pass, a property to set or a comparison to make. None of it
    // may happen once the agent is destroyed.
    const std::string trees[] = {
        sequence(act + say("never")),
        "<selector>" + act + say("never") + "</selector>",
        "<if>" + act + say("never") + say("never") + "</if>",
        sequence("<call><method name='say'><method name='actAndCount'/></method></call>" + say("never")),
        sequence("<set to='count'><method name='actAndCount'/></set>" + say("never")),
        "<if><check op='eq'><method name='actAndCount'/><value v='1'/></check>" + say("never") + "</if>",
    };
    for (const std::string& nodes : trees) {
        Door* agent = door(nodes);
        Door* other = door(say("never"));
        agent->action = [&](Door& self) {
            destroyAgent(other);
            self.resetCurrentTree();
            destroyAgent(&self);
            // Destroying an agent twice has to count as once.
            destroyAgent(&self);
            EXPECT_EQ(other->execute(), Invalid);
            // A new frame in the middle of a step releases neither Door, as the tree is still
            // running on one of them. Only frame 2, set after the step, does.
            workspace::setFramesSinceStart(1);
            EXPECT_EQ(doorsAlive, 2);
        };
        EXPECT_EQ(agent->execute(), Invalid);
        EXPECT_EQ(agent->execute(), Invalid);
        EXPECT_EQ(doorsAlive, 2);
        workspace::setFramesSinceStart(2);
        EXPECT_EQ(doorsAlive, 0);
    }
    EXPECT_EQ(calls, "");
}

TEST_F(Trees, anAgentMayGetAnotherTreeInItsOwnStep)
{
    files.texts["/other.xml"] = "<tree>" + say("other") + "</tree>";
    Door* agent = door(sequence(say("a") + act + say("never")));
    agent->action = [&](Door& self) {
        self.loadTree("other");
        self.setCurrentTree("other");
    };
    // The step under way ends without "never" and answers Running, as the new tree has not begun;
    // the next step runs it.
    EXPECT_EQ(agent->execute(), Running);
    EXPECT_EQ(agent->execute(), Success);
    EXPECT_EQ(calls, "aother");
    destroyAgent(agent);
}

TEST_F(Trees, theLoaderIsAskedBeforeTheFirstAgentAndAtShutdown)
{
    EXPECT_EQ(loader.loads, 0);
    EXPECT_EQ(createAgent("game::Window"), nullptr);
    for (int i = 0; i < 2; i++)
        destroyAgent(createAgent("game::Door"));
    // The failed request and the two good ones together ask the loader only once.
    EXPECT_EQ(loader.loads, 1);
    EXPECT_TRUE(isTypeRegistered("vector<game::Door>"));
    workspace::shutdown();
    EXPECT_EQ(loader.unloads, 1);
    EXPECT_FALSE(isTypeRegistered("game::Door"));
    // After a shutdown the workspace can be used again, and the next agent makes it load anew.
    destroyAgent(createAgent("game::Door"));
    EXPECT_EQ(loader.loads, 2);
}

TEST(StringId, countsTheLength)
{
    // Fixed values, so a change to the hash shows here. The empty text does not give 0.
    EXPECT_EQ(stringId("abc"), 0xC1ABC615);
    EXPECT_EQ(stringId(""), 0x2DFD1072);
}

}
