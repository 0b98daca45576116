// Recording, files and what is read back.
#include "src/spine_bake/bake_recorder.h"
#include "src/spine_bake/command_buff.h"
#include "src/spine_bake/kiv_spine_bake_manage.h"
#include "src/spine_bake/spine_bake.pb.h"
#include "tests/engine/temporary_folder.h"
#include "tests/skeleton/small_skeleton.h"

#include <cstring>
#include <fstream>
#include <random>

using namespace vestra;

namespace {

// Works on recordings and their files without a stage. The manager is a singleton, so it is thrown
// away after each test together with what it has loaded.
class Bake : public testing::Test {
protected:
    void TearDown() override { KivSpineBakeManage::destoryInstance(); }
    KivSpineBakeManage& manager() { return *KivSpineBakeManage::getInstance(); }

    // The stream is a temporary, so the file is closed and complete before the folder is returned.
    // Returning the folder lets the call stand right inside a load.
    std::string write(const std::string& key, const std::string& bytes)
    {
        std::ofstream(folder.writable() + key + ".rb", std::ios::binary) << bytes;
        return folder.writable();
    }
    // A missing file gives an empty string, which is how a test notices that nothing was written.
    std::string read(const std::string& key)
    {
        std::ostringstream bytes;
        bytes << std::ifstream(folder.writable() + key + ".rb", std::ios::binary).rdbuf();
        return bytes.str();
    }

    // The small skeleton's two animations, in arm.rb.
    std::string bakeSmall()
    {
        const RefPtr<spine4::SkeletonAnimation> node = spine4::SkeletonAnimation::createWithData(smallData());
        manager().startBake("arm");
        // Ten frames a second. The list names the bones whose path is recorded and can be asked
        // for with getABakeModePoint.
        bakeAnimation(*node, "arm", "wave", 10, { "lower" });
        bakeAnimation(*node, "arm", "point", 10, { "lower" });
        // The folder is passed without its closing slash, unlike in the loads.
        manager().endBakeSaveToFile(folder.writable().substr(0, folder.writable().size() - 1));
        // Without this a later load could be answered from memory instead of from the file.
        KivSpineBakeManage::destoryInstance();
        return read("arm");
    }

    TemporaryFolder folder;
};

// Vertices at these points, one colour, and triangles that name them.
struct Shape {
    std::vector<Vertex> vertices;
    std::vector<uint16_t> indices { 0, 1, 2 };
    Shape(std::initializer_list<Vec2> points, Color4B color = Color4B::WHITE)
    {
        for (Vec2 point : points) {
            Vertex vertex;
            vertex.x = point.x;
            vertex.y = point.y;
            vertex.color = color;
            vertex.texCoord = { point.x / 100, point.y / 100 };
            vertices.push_back(vertex);
        }
    }
    // The result points into this Shape, which must outlive its use.
    Triangles triangles() { return { vertices.data(), indices.data(), static_cast<uint32_t>(vertices.size()), 3 }; }
};

}

// --- Slots ------------------------------------------------------------------------------------------------------------

TEST(BakedSlot, keepsOnlyChanges)
{
    KivSlotBakeModel slot("arm", 3);
    const RefPtr<Texture2D> page = makeRef<Texture2D>();
    // One call records one frame. Even a skipped frame needs its startBakeOneFrame, as below.
    auto record = [&](const std::string& attachment, Shape shape) {
        slot.startBakeOneFrame();
        slot.bakeFrameInfo(attachment, "page.png", page, BlendFunc::ADDITIVE, shape.triangles());
    };
    record("hand", Shape({ { -2.7f, 3.9f }, { 0, 0 }, { 9, 9 } }));
    record("hand", Shape({ { -2.7f, 3.9f }, { 0, 0 }, { 9, 9 } }));
    record("hand", Shape({ { 40000, 3.9f }, { 0, 0 }, { 9, 9 } }, { 1, 2, 3, 4 }));
    slot.startBakeOneFrame();
    slot.bakeFrameSkip();
    record("fist", Shape({ { 40000, 3.9f }, { 0, 0 }, { 9, 9 } }, { 1, 2, 3, 4 }));
    slot.finishBake();

    // One byte a frame tells what differs from the shape drawn last. The first frame and its
    // repeat have no bits, the skipped one has 0x01. The fifth has just 0x20, for the new
    // attachment, because its points and colour equal those of the third.
    EXPECT_EQ(slot.getFrameChangeArr(), (std::vector<uint8_t> { 0, 0, 0x80 | 0x10 | 0x08, 0x01, 0x20 }));
    // Fractions are cut off towards zero: -2.7 becomes -2 and 3.9 becomes 3.
    EXPECT_EQ(slot.getPosArray()[0][0], (BAKE_POS_INT { -2, 3 }));
    EXPECT_EQ(slot.getPosArray()[1][0], (BAKE_POS_INT { -25536, 3 })); // 16 bits of it
    // The extremes are taken before the points are cut to 16 bits; otherwise the largest x would
    // be 0.
    EXPECT_EQ(slot.getMaxXPos(), 40000);
    EXPECT_EQ(slot.getMinXPos(), -2);
    EXPECT_EQ(slot.getMinYPos(), 0);
    EXPECT_EQ(slot.getTextureArray().size(), 1u);
    // Frames are asked for from 1, so 4 is the skipped fourth record.
    EXPECT_TRUE(slot.getFrameSkip(4));
    EXPECT_TRUE(slot.isUVChange(5));
}

TEST(BakedSlot, pointsMoveBetweenFrames)
{
    KivSlotBakeModel slot("arm", 0);
    slot.addPosArray({ { 0, 0 }, { 10, 0 }, { 0, 10 } });
    slot.addPosArray({ { 3, 1 }, { 10, 0 }, { 0, 10 } });
    slot.addPosArray({ { 1, 1 }, { 2, 2 }, { 3, 3 }, { 4, 4 } }); // another attachment, with more points
    slot.addUvArray({ { 0, 0 }, { 1, 0 }, { 0, 1 } });
    slot.addIndicesArray({ 0, 1, 2 });
    slot.addIndicesArray({ 1, 2, 9 }); // names no point
    // 0x80 moves on to the next set of points and 0x40 to the next set of indices. Frame 1 uses
    // the first sets, frames 2 and 3 take new points, and frame 4 takes the second indices.
    for (uint8_t changes : { 0x00, 0x80, 0x80, 0x40 })
        slot.addFrameChangeToArr(changes);
    slot.initBakeFrameInfos();
    // The largest set decides, and the buffer below relies on it.
    ASSERT_EQ(slot.getVertCount(), 4);

    BKAE_FRAME_PLAY record;
    slot.initBKAE_FRAME_PLAY(record);
    EXPECT_EQ(record.color, Color4B::WHITE);
    std::vector<Vertex> vertices(4);
    auto first = [&](int frame, float fraction, bool interpolate) {
        slot.getTriangles(frame, record, { 100, 0 }, fraction, vertices.data(), interpolate, {});
        return Vec2(vertices[0].x, vertices[0].y);
    };
    // No frame comes before the first, so the fraction has no effect.
    EXPECT_EQ(first(1, 0.5f, true), Vec2(100, 0));
    // Halfway from x = 0 in frame 1 to x = 3 in frame 2, plus the offset of 100. A fraction of 0,
    // or no interpolation, gives frame 2 as recorded.
    EXPECT_EQ(first(2, 0.5f, true), Vec2(101.5f, 0.5f));
    EXPECT_EQ(first(2, 0, true), Vec2(103, 1));
    EXPECT_EQ(first(2, 0.5f, false), Vec2(103, 1));
    // Three points cannot move towards four, so frame 3 is shown as recorded in spite of the
    // fraction.
    EXPECT_EQ(first(3, 0.5f, true), Vec2(101, 1));
    EXPECT_EQ(record.triangles(vertices.data()).vertCount, 4u);
    first(4, 0, true);
    // Index 9 lies beyond the four points, so the triangle is dropped instead of reading past the
    // vertices.
    EXPECT_EQ(record.triangles(vertices.data()).indexCount, 0u);
}

TEST(BakedSlot, skinsPlaceTheTextureCoordinates)
{
    // The picture fills 0.25 to 0.75 across and 0.5 to 1 down the texture. How stored coordinates
    // are meant is told from their number and their range, one case a line below.
    KivSkinInfo skin { { 0.25f, 0.5f }, { 0.75f, 1 }, { 50, 50 }, { 100, 100 }, "hat.png", "" };
    auto first = [&](BakeTexCoords stored) {
        const Tex2F place = calUV({ stored }, skin)[0][0];
        return Vec2(place.u, place.v);
    };
    EXPECT_EQ(first({ {}, {}, {}, {} }), Vec2(0.75f, 1)); // a rectangle: corner by corner
    EXPECT_EQ(first({ { 0.5f, 0.75f }, { 0.5f, 0.75f }, { 0.5f, 0.75f } }), Vec2(0.5f, 0.75f)); // of the texture already
    EXPECT_EQ(first({ { 0, 0 }, { 1, 1 }, { 1, 0 } }), Vec2(0.25f, 0.5f)); // shares of the picture
    // 25 of 50 pixels is half: 0.25 + 0.5 * 0.5 = 0.5 and 0.5 + 0.5 * 0.5 = 0.75.
    EXPECT_EQ(first({ { 25, 25 }, { 50, 50 }, { 0, 0 } }), Vec2(0.5f, 0.75f)); // pixels in it
}

// --- Animations -------------------------------------------------------------------------------------------------------

TEST(BakedAnimation, drawOrdersHoldFromTheNextFrame)
{
    auto model = std::make_shared<KivAnimationBakeModel>();
    KivAnimationBakeModel::Slots slots;
    // Slot numbers may have gaps. A draw order names these numbers, not positions in the map.
    for (int i : { 0, 3 })
        slots[i] = std::make_shared<KivSlotBakeModel>("slot", i);
    model->setSlotArr(slots);
    for (const std::vector<int>& order : std::vector<std::vector<int>> { { 0, 3 }, { 3, 0 }, { 0, 3 }, { 0, 3 }, { 3, 0 } }) {
        model->updateDrawOrder(order);
        model->drawOneFrame();
    }
    // Five frames use two different orders, and a repeated one is not stored again.
    EXPECT_EQ(model->getDrawOrderArr().size(), 2u);
    // Pairs of a frame and an order, one for each change. The fourth frame repeats the order of
    // the third and adds none.
    EXPECT_EQ(model->getDrawOrderArrIndex(), (std::vector<DrawOrderMD> { { 0, 0 }, { 1, 1 }, { 2, 0 }, { 4, 1 } }));
    // Keeps the place in the list of changes from call to call while the frames rise.
    int cursor = 0;
    EXPECT_EQ(model->getSlotByDrawOrder(0, 1, cursor)->getSlotIndex(), 0);
    // Changes are recorded with frames from 0 but asked for with frames from 1, so the change at 1
    // is seen in frame 2 and the one at 4 in frame 5.
    EXPECT_EQ(model->getSlotByDrawOrder(0, 2, cursor)->getSlotIndex(), 3);
    EXPECT_EQ(model->getSlotByDrawOrder(0, 4, cursor)->getSlotIndex(), 0);
    EXPECT_EQ(model->getSlotByDrawOrder(0, 5, cursor)->getSlotIndex(), 3);
    EXPECT_EQ(model->getSlotByDrawOrder(7, 5, cursor), nullptr);
}

// --- Files ------------------------------------------------------------------------------------------------------------

TEST_F(Bake, whatIsRecordedIsReadBack)
{
    const std::string bytes = bakeSmall();
    // The last eight bytes are two lengths, of the animations and of the index after them. With
    // the eight bytes themselves they must add up to the whole file.
    uint32_t trailer[2];
    std::memcpy(trailer, &bytes[bytes.size() - 8], 8);
    EXPECT_EQ(trailer[0] + trailer[1] + 8, bytes.size());

    manager().loadAnimationFile("arm", folder.writable());
    std::vector<std::string> names;
    manager().fetchAnimations("arm", names);
    EXPECT_EQ(names.size(), 2u);
    const auto wave = manager().getAnimateByName("arm", "wave");
    ASSERT_TRUE(wave);
    // A second request gives the same object, not another copy parsed from the file.
    EXPECT_EQ(wave, manager().getAnimateByName("arm", "wave"));
    EXPECT_EQ(wave->getTotalBakeFrame(), 11); // one second, both ends
    // Eleven frames have ten steps between them, at ten a second.
    EXPECT_FLOAT_EQ(wave->getLastDrawOverTime(), 1);
    EXPECT_EQ(wave->getCurrentFrameRate(), 10);
    EXPECT_EQ(wave->getEventArr(), (std::vector<EventMD> { { 0, { "begin" } }, { 5, { "half" } } }));
    EXPECT_EQ(wave->getDrawOrderArrIndex()[1], (DrawOrderMD { 5, 1 }));
    EXPECT_NEAR(wave->getABakeModePoint("lower", 10).x, 0 - 100 + 40, 0.01f); // from its place at the start
    EXPECT_EQ(manager().getAnimateByName("arm", "unknown"), nullptr);

    // Releasing drops the manager's share alone, so the pointer held here stays valid.
    manager().releaseAimationFile("arm");
    EXPECT_EQ(manager().getAnimateByName("arm", "wave"), nullptr);
    EXPECT_EQ(wave->getSlotFromKey(0)->getSlotName(), "hand"); // whoever plays it keeps it
}

TEST_F(Bake, loadsOnAnotherThread)
{
    bakeSmall();
    manager().loadAnimationFileAsync("arm", folder.writable());
    // A second request while the first is on its way must do no harm.
    manager().loadAnimationFileAsync("arm", folder.writable());
    // The result is handed over by a queued function, so it cannot be there before
    // runQueuedFunctions, however fast the thread is.
    EXPECT_EQ(manager().getAnimateByName("arm", "wave"), nullptr);
    // Gives up after about a second, so a lost result fails the test instead of hanging it.
    for (int i = 0; i < 500 && !manager().getAnimateByName("arm", "wave"); ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
        runQueuedFunctions();
    }
    EXPECT_TRUE(manager().getAnimateByName("arm", "wave"));
    manager().loadAnimationFileAsync("late", write("late", "12345678"));
    KivSpineBakeManage::destoryInstance(); // with a request on its way
    runQueuedFunctions();
}

TEST_F(Bake, damagedFilesHoldNoAnimation)
{
    const std::string sound = bakeSmall();
    google::protobuf::SetLogHandler(nullptr); // it would tell of every fault
    int count = 0;
    // Loads the bytes, reads out whatever they offer and returns the number of names in the index.
    // For random damage the test is that this comes back at all.
    auto tryToPlay = [&](const std::string& bytes) {
        // A key of its own for each attempt keeps an earlier load from answering.
        const std::string key = "damaged" + std::to_string(++count);
        manager().loadAnimationFile(key, write(key, bytes));
        std::vector<std::string> names;
        manager().fetchAnimations(key, names);
        for (const std::string& name : names) {
            const auto model = manager().getAnimateByName(key, name);
            // Frame 0 and the one past the end are asked for too. The number of frames comes from
            // the damaged file, so it is capped at 100.
            for (int frame = 0; model && frame <= std::min(model->getTotalBakeFrame(), 100) + 1; ++frame) {
                int cursor = 0;
                for (int place = 0; place < model->getSlotCount(); ++place) {
                    const KivSlotBakeModel* slot = model->getSlotByDrawOrder(place, frame, cursor);
                    BKAE_FRAME_PLAY record;
                    if (slot)
                        slot->getTriangles(frame, record);
                }
            }
        }
        std::filesystem::remove(folder.writable() + key + ".rb");
        return names.size();
    };
    // Fewer than eight bytes hold no trailer, and eight leave no room for anything else.
    for (size_t length = 0; length <= 8; ++length)
        EXPECT_EQ(tryToPlay(sound.substr(0, length)), 0u);
    // In 32 bits 0xffffffff + 1 is 0, which would pass for a tiny file, so the sum needs more
    // room. The zeros inside the literals are why the length 8 is given below.
    for (const char* trailer : { "\xff\xff\xff\xff\x01\0\0\0", "\0\0\0\0\xff\xff\xff\xff", "\xff\xff\xff\x7f\xff\xff\xff\x7f" })
        EXPECT_EQ(tryToPlay(sound + std::string(trailer, 8)), 0u);

    const char* const rounds = std::getenv("FUZZ_ROUNDS");
    // The fixed seed makes a failing round come again.
    std::mt19937 random(5);
    for (int i = 0; i < (rounds ? std::atoi(rounds) : 300); ++i) {
        std::string bytes = sound;
        for (unsigned change = random() % 4 + 1; change > 0; --change)
            bytes[random() % bytes.size()] = static_cast<char>(random());
        tryToPlay(bytes);
    }
}

TEST_F(Bake, aRelativeFolderIsWrittenToo)
{
    // The working directory belongs to the whole process, so it is put back before the folder is
    // deleted.
    const auto before = std::filesystem::current_path();
    std::filesystem::current_path(folder.writable());
    manager().startBake("arm");
    bakeAnimation(*spine4::SkeletonAnimation::createWithData(smallData()), "arm", "wave", 10);
    // The folder out does not exist yet, so saving has to make it.
    manager().endBakeSaveToFile("out");
    std::filesystem::current_path(before);
    EXPECT_FALSE(read("out/arm").empty());
}

TEST_F(Bake, anAnimationMayNotReachIntoTheIndex)
{
    // The index would parse as an animation too: nothing but its place tells them apart.
    KivSpineBakeProto::BakeDataIndex index;
    (*index.mutable_dataindex())["wave"].set_size(1);
    (*index.mutable_dataindex())["wave"].set_size(static_cast<int64_t>(index.ByteSizeLong()));
    // Setting the size to 1 first makes the field count in ByteSizeLong. The real size also takes
    // one byte, so filling it in leaves the length as it was, and wave now claims exactly the
    // whole index.
    const std::string bytes = index.SerializeAsString();
    // No bytes of animations, then the length of the index. What wave claims from offset 0 on
    // therefore lies inside the index.
    const std::string trailer { 0, 0, 0, 0, static_cast<char>(bytes.size()), 0, 0, 0 };
    manager().loadAnimationFile("odd", write("odd", bytes + trailer), false);
    EXPECT_FALSE(manager().getAnimateByName("odd", "wave"));
}
