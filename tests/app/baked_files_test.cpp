// Baked animations whose files are read in parts, by the application layer.
#include "platform/engine/action/scheduler.h"
#include "platform/engine/scene/config.h"
#include "src/spine_bake/kiv_spine_bake_manage.h"
#include "tests/app/java_fixture.h"

#include <chrono>
#include <thread>

using vestra::VestraConfig;

class BakedFiles : public JavaTest {
protected:
    void SetUp() override
    {
        JavaTest::SetUp();
        spine::KivBakeSpineIO::Animations animations;
        for (const char* name : { "long", "short" }) {
            animations[name] = std::make_shared<KivAnimationBakeModel>("", name);
            // The entry just made is already counted, so "long" gets 10 frames and "short" 20, and
            // a mix-up of the two would show.
            animations[name]->setTotalBakeFrame(static_cast<int>(animations.size()) * 10);
        }
        spine::KivBakeSpineIO::getInstance()->write(folder().writable() + "瓶子.rb", animations);
    }
    void TearDown() override
    {
        // The manager and the setting outlast a test, so both are put back for the next one.
        KivSpineBakeManage::destoryInstance();
        VestraConfig::setCharacterRbCache(true);
    }
    // Gives -1 where the manager has no such animation, which also tells that a load is still
    // under way.
    static int framesOf(const std::string& name)
    {
        const auto model = KivSpineBakeManage::getInstance()->getAnimateByName("瓶子", name);
        return model ? model->getTotalBakeFrame() : -1;
    }
};

TEST_F(BakedFiles, giveTheirAnimationsWithAndWithoutTheWholeFile)
{
    for (bool keepsWhole : { true, false }) {
        VestraConfig::setCharacterRbCache(keepsWhole);
        KivSpineBakeManage::getInstance()->loadAnimationFile("瓶子", folder().writable(), true);
        EXPECT_EQ(framesOf("long"), 10);
        EXPECT_EQ(framesOf("short"), 20);
        EXPECT_EQ(framesOf("unknown"), -1);
        // Without this the second round could be answered from what the first has loaded.
        KivSpineBakeManage::destoryInstance();
    }
}

TEST_F(BakedFiles, loadOnAnotherThread)
{
    VestraConfig::setCharacterRbCache(false);
    KivSpineBakeManage::getInstance()->loadAnimationFileAsync("瓶子", folder().writable(), true);
    // Up to 1000 rounds of 2 milliseconds, about two seconds. The test empties the queue itself,
    // as no director runs here; a load that never arrives ends the loop and fails the check below.
    for (int i = 0; i < 1000 && framesOf("long") < 0; ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
        vestra::runQueuedFunctions();
    }
    EXPECT_EQ(framesOf("long"), 10);
}
