/*
 * Tests the ground the script trees stand on: the clock and global variables kept by BTManger, the
 * file manager through which tree files are read, and the registration of agent classes by
 * KivBehaviorLoader. All of them are shared by the whole process, so state carries over unless a
 * test resets it. BTManger::getInstance() is called before the file manager or the loader is used.
 * In the last test the callbacks and the agent append words to one text, whose order is the
 * result.
 */
#include "platform/base/clock.h"
#include "platform/base/log.h"
#include "platform/behaviour/workspace.h"
#include "platform/engine/scene/director.h"
#include "src/quendo/script/bt_manger.h"
#include "src/quendo/script/kiv_behavior_loader.h"
#include "tests/engine/temporary_folder.h"

#include <gmock/gmock.h>

using namespace tressil;

namespace {

TEST(ScriptClock, countsFramesAndTimeSinceTheStart)
{
    auto director = vestra::Director::getInstance();
    // The second round shows that startGame() sets the counters back: three frames of 10 ms give 3
    // and 30 again, not 6 and 60.
    for (int start = 0; start < 2; start++) {
        BTManger::getInstance()->startGame();
        for (int i = 0; i < 3; i++) {
            os::clock::shiftSteady(10);
            director->runFrame(0, vestra::Director::FrameEnd::Visited);
        }
        EXPECT_EQ(workspace::framesSinceStart(), 3);
        EXPECT_NEAR(workspace::timeSinceStart(), 30, 1);
        EXPECT_EQ(workspace::doubleValueSinceStart(), workspace::timeSinceStart());
    }
    director->reset();
    os::clock::reset();
}

TEST(ScriptClock, keepsTheGlobalVariables)
{
    ZappetErrorInfo error;
    BTManger::getInstance()->setGlobalDataVar("", "value");
    EXPECT_EQ(BTManger::getInstance()->getGlobalDataVar("", error), "value");
    EXPECT_EQ(error.type, 0);
    EXPECT_EQ(BTManger::getInstance()->getGlobalDataVar("金币", error), "");
    // The value alone can't tell a missing variable from an empty one; the error type does.
    EXPECT_EQ(error.type, 2);
    EXPECT_EQ(error.description, "没有找到全局变量[金币]");
}

TEST(ScriptFiles, areFoundThroughTheSearchPathsAndReadFrontToBack)
{
    TemporaryFolder folder;
    folder.write(folder.packaged() + "Zappet_BT/door.xml", "0123456789");
    folder.write(folder.packaged() + "Zappet_BT/empty.xml", "");
    BTManger::getInstance();
    FileManager* files = FileManager::installed();
    EXPECT_EQ(files->FileOpen("/Zappet_BT/empty.xml", FileManager::ForReading), nullptr);
    EXPECT_EQ(files->FileOpen("/Zappet_BT/missing.xml", FileManager::ForReading), nullptr);
    EXPECT_EQ(files->FileOpen("", FileManager::ForReading), nullptr);

    File* file = files->FileOpen("/Zappet_BT/door.xml", FileManager::ForReading);
    ASSERT_TRUE(file);
    EXPECT_EQ(file->GetSize(), 10u);
    std::string read(12, '.');
    // Read() returns 1 or 0, not a number of bytes. The second call asks for 5 with 3 left and
    // still returns 1, leaving the last two dots; the third, at the end, changes nothing.
    EXPECT_EQ(file->Read(read.data(), 7), 1u);
    EXPECT_EQ(file->Read(read.data() + 7, 5), 1u);
    EXPECT_EQ(file->Read(read.data(), 5), 1u);
    EXPECT_EQ(read, "0123456789..");
    EXPECT_EQ(file->Read(nullptr, 1), 0u);
    files->FileClose(file);
}

std::string steps;

class Lamp : public Agent {
public:
    const HierarchyInfo& GetHierarchyInfo() const override
    {
        static const HierarchyInfo info { "game::Lamp", &Agent::hierarchyInfo };
        return info;
    }
    void light() { steps += "light "; }
};

TEST(ScriptLoader, registersTheClassesWhenTheTreesStart)
{
    TemporaryFolder folder;
    folder.write(folder.packaged() + "lamp.xml", "<tree><call><method name='light'/></call></tree>");
    BTManger::getInstance();
    // The callbacks are only stored here, which the empty text below confirms. createAgent() needs
    // the classes, so the first two run then, with the base class tressil::Agent already
    // registered; the third runs at shutdown.
    KivBehaviorLoader::getInstance()->addAgentMeta(
        [] {
            steps += "create ";
            storeMeta(stringId("game::Lamp"), AgentMeta(2)).addMethod<&Lamp::light>("light");
        },
        [] {
            steps += isTypeRegistered("tressil::Agent") ? "register " : "too early ";
            registerType<Lamp>("game::Lamp");
        },
        [] {
            steps += "unregister ";
            removeType("game::Lamp");
            removeType("vector<game::Lamp>");
        });
    EXPECT_EQ(steps, "");
    Agent* lamp = createAgent("game::Lamp");
    ASSERT_TRUE(lamp);
    EXPECT_TRUE(lamp->loadTree("lamp"));
    lamp->setCurrentTree("lamp");
    EXPECT_EQ(lamp->execute(), Success);
    destroyAgent(lamp);
    EXPECT_TRUE(findMeta(stringId("tressil::Agent"))->findMethod("VectorRemove"));

    workspace::shutdown();
    EXPECT_EQ(steps, "create register light unregister ");
    EXPECT_FALSE(isTypeRegistered("tressil::Agent"));
    EXPECT_FALSE(isTypeRegistered("vector<tressil::Agent>"));
}

}
