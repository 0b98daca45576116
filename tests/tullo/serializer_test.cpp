/*
 * Checks how a board is stored and brought back by the Serializer. The tests build a GameModel,
 * call serialize() for the starting board, change the model, report each change to the serializer,
 * and let commit() and flush() write it to the user defaults. A second serializer then fills an
 * empty model from there. One test looks at the bytes themselves, one at the moment of storing,
 * and the last one feeds in damaged data. They share one key in the store, which TearDown()
 * empties.
 */
#include "src/tullo/rules/serializer.h"

#include "platform/base/device.h"
#include "platform/base/log.h"
#include "platform/engine/file/user_defaults.h"
#include "platform/engine/scene/director.h"
#include "src/tullo/config/game_config_loader.h"
#include "src/tullo/config/levels_config_loader.h"
#include "src/tullo/rules/level_generator.h"

#include <cstring>
#include <gtest/gtest.h>
#include <random>

namespace tullo {
namespace {

constexpr int usualLevel = 7;
constexpr int usualSeed = 3;
constexpr int fullBottle = 4;
using Bottles = std::vector<const BoardItemModel*>;

// Reads a number at an offset that need not be aligned, hence the memcpy. Bytes beyond the end
// count as zero: a four-byte read at the last byte copies one byte and leaves the other three 0,
// and an offset past the end gives 0.
template <typename Number> Number numberAt(const vestra::Data& data, size_t offset)
{
    Number number {};
    if (offset < data.getSize())
        std::memcpy(&number, data.getBytes() + offset, std::min(sizeof number, data.getSize() - offset));
    return number;
}

vestra::Data stored() { return vestra::UserDefaults::getInstance()->getDataForKey(kGameDataKey); }
void store(const vestra::Data& data) { vestra::UserDefaults::getInstance()->setDataForKey(kGameDataKey, data); }

class SavedBoard : public testing::Test {
protected:
    void SetUp() override
    {
        os::setLogSink([](int, const std::string&, const std::string&) {});
        os::setAssetFolder(SOURCE_FOLDER "/build/content");
        GameConfigLoader::ABTestData group;
        group.playMode = GameConfigLoader::PlayMode::BAGS;
        group.packageBagConfigFileName = "2普通袋+2广告袋.json";
        GameConfigLoader::getInstance().onChangePlayMode(std::move(group));
        LevelsConfigLoader::setHasComplicatedBottle(false);
    }

    void TearDown() override
    {
        os::setLogSink({});
        // Without this the next test would find a board where it expects none.
        vestra::UserDefaults::getInstance()->deleteValueForKey(kGameDataKey);
    }

    // The last colour ends up on top. The position, scale and group are fixed, and the table in
    // liesInItsPlaces looks for these very values, so the two have to change together.
    static BoardItemModel* addBottle(GameModel& model, int id, const std::vector<ColorId>& colors)
    {
        BoardItemModel* item = createPlainBottle(fullBottle);
        item->setId(id);
        item->setGroupId(2);
        item->setPosition({ 10.5F, 20 });
        item->setOriginalPosition({ 1, -2 });
        item->setScale(0.5F);
        for (ColorId color : colors) {
            auto unit = vestra::makeRef<ItemModel>();
            unit->setId(firstAddedId + unitId++);
            unit->setColor(color);
            item->pushItem(unit);
        }
        model.addBoardItem(item);
        return item;
    }

    static void addBag(GameModel& model, ColorId color, ColorCounts left)
    {
        auto bag = vestra::makeRef<PackageBagModel>();
        bag->setId(firstPackageBagId + 1);
        bag->setIdx(1);
        bag->setColor(color);
        model.addPackageBag(bag);
        auto area = vestra::makeRef<PackageBagAreaModel>();
        area->setUnusedColorsForPackageBags(std::move(left));
        model.setPackageBagAreaModel(area);
    }

    // Moves the units and records the move for undo, but tells no serializer; the caller has to
    // report both bottles.
    static void move(GameModel& model, int from, int to, int count)
    {
        model.getBoardItem(to)->push(model.getBoardItem(from)->pop(count));
        model.getUndoModel().record(from, to, count);
    }

    // Everything that a player could tell two boards apart by.
    static std::string describe(const GameModel& model)
    {
        std::string text;
        // Writes each value with a blank behind it, so that 1, 23 and 12, 3 do not give the same
        // text.
        const auto add = [&text](auto... values) { ((text += std::to_string(values) + ' '), ...); };
        for (const BoardItemModel* item : model.getBoardItems()) {
            text += '\n';
            add(item->getId(), static_cast<int>(item->getType()), item->isVisible(), item->getFullCount(), item->getGroupId(),
                item->getNumber(), item->getColor(), item->getScale(), item->getPosition().x, item->getOriginalPosition().y);
            for (const ItemModel* unit : item->getItems())
                add(unit->getId(), unit->getColor(), unit->isUnknown());
        }
        for (const PackageBagModel* bag : model.getPackageBags())
            add(bag->getId(), bag->getIdx(), bag->getColor(), bag->isVisible(), static_cast<int>(bag->getType()));
        if (model.getPackageBagAreaModel())
            for (auto [color, count] : model.getPackageBagAreaModel()->getUnusedColorsForPackageBags())
                add(color, count);
        add(model.getUndoModel().getOperationHistorySize(), model.getUndoModel().getLastStepOperations().fromId);
        return text;
    }

    static inline int unitId = 0;
};

TEST_F(SavedBoard, liesInItsPlaces)
{
    // The counter runs on through the tests, but the table below expects the unit ids 30000 and
    // 30001.
    unitId = 0;
    GameModel model;
    BoardItemModel* first = addBottle(model, 1, { 5, 6 });
    first->getItems()[0]->setUnknown(true);
    // The fraction is dropped when stored: the table expects 124.
    first->setSize({ 124.9F, 440 });
    addBottle(model, 2, {})->setType(BoardItemModelType::CURTAIN);
    addBag(model, 6, { { 5, 2 } });

    Serializer serializer(model, usualLevel, fullBottle);
    serializer.serialize(usualSeed);
    EXPECT_TRUE(stored().isNull()) << "nothing is stored before the first change";
    move(model, 1, 2, 1);
    serializer.onBoardItemsChanged(Bottles { first, model.getBoardItem(2) });
    serializer.addPropUsage(0, 255, false);
    // 513 is 2 * 256 + 1, so its two bytes differ and a lost or swapped one would show.
    serializer.setStarCount(513);
    serializer.commit();
    serializer.flush();

    // The header and section list take 60 bytes and each bottle 48, so the units start at 156.
    // Each bottle has room for four units of 4 bytes, filled or not, so the bags start at 156 + 32
    // = 188. A bag takes 6 bytes, a colour left 3 and a move 5, which makes the 14 at the end.
    constexpr size_t units = 60 + 2 * 48;
    constexpr size_t bags = units + 2 * fullBottle * 4;
    // Width is in bytes. Floats are given as their bit patterns, such as 0x3F000000 for the scale
    // 0.5 and 0x41280000 for the x of 10.5.
    struct {
        size_t offset;
        int width;
        uint32_t value;
    } const places[] = {
        { 0, 4, 0x53545257 }, { 4, 2, 2 }, { 6, 2, usualLevel }, { 8, 1, usualSeed }, { 9, 4, 0 }, { 27, 4, 0x3F000000 },
        { 31, 2, 513 }, { 33, 1, 255 }, { 34, 1, 0 }, // header
        { 36, 2, 2 }, { 38, 2, 2 }, { 40, 2, 60 }, { 42, 2, 1 }, { 44, 2, 1 }, { 46, 2, bags }, { 48, 2, 1 }, { 50, 2, 1 },
        { 52, 2, bags + 6 }, { 54, 2, 0 }, { 56, 2, 1 }, { 58, 2, bags + 9 }, // sections
        { 60, 2, 1 }, { 62, 4, 0x41280000 }, { 66, 4, 0x41A00000 }, { 70, 4, 0x3F800000 }, { 74, 4, 0xC0000000 }, { 78, 1, 1 },
        { 79, 2, 124 }, { 81, 2, 440 }, { 83, 1, 0 }, { 84, 1, fullBottle }, { 85, 1, 2 }, { 86, 1, 1 }, { 87, 1, 255 },
        { 88, 1, 0 }, { 103, 1, 255 }, { 104, 4, units }, // first bottle
        { 108, 2, 2 }, { 131, 1, 4 }, { 134, 1, 1 }, { 152, 4, units + fullBottle * 4 }, // second bottle
        { units, 2, 30000 }, { units + 2, 1, 5 }, { units + 3, 1, 1 }, { units + 4, 4, 0 }, { units + 16, 4, 30001 | 6 << 16 },
        { bags, 2, 20001 }, { bags + 2, 1, 0 }, { bags + 3, 1, 1 }, { bags + 4, 1, 6 }, { bags + 5, 1, 1 }, // bag
        { bags + 6, 1, 5 }, { bags + 7, 2, 2 }, // colour left
        { bags + 9, 2, 1 }, { bags + 11, 2, 2 }, { bags + 13, 1, 1 }, // move
    };
    const vestra::Data data = stored();
    EXPECT_EQ(data.getSize(), bags + 14);
    for (const auto& place : places) {
        // Keeps the low bytes of the four that were read: width 2 gives 0xFFFF. Width 4 is handled
        // apart, because shifting a 32-bit number by 32 is undefined.
        const uint32_t mask = place.width == 4 ? ~0U : (1U << 8 * place.width) - 1;
        EXPECT_EQ(numberAt<uint32_t>(data, place.offset) & mask, place.value) << "at " << place.offset;
    }
}

TEST_F(SavedBoard, comesBackAsItWas)
{
    GameModel model;
    addBottle(model, 1, { 5, 5, 6, 6 });
    addBottle(model, 2, { 6, 6 });
    addBottle(model, 3, { 5, 5 })->setVisible(false);
    addBag(model, noColor, { { 5, 1 }, { 6, 2 } });
    Serializer serializer(model, usualLevel, fullBottle);
    serializer.serialize(usualSeed);
    // Bottle 2 now holds four units of colour 6 and bottle 1 two of colour 5, which the
    // canBePacked() tests below depend on.
    move(model, 1, 2, 2);
    serializer.onBoardItemsChanged(
        { { 1, BoardItemDataWithItems(*model.getBoardItem(1)) }, { 2, BoardItemDataWithItems(*model.getBoardItem(2)) } });
    serializer.onPackageAreaChanged({ { 5, 1 }, { 6, 0 } });
    serializer.commit();
    serializer.flush();

    EXPECT_TRUE(Serializer::canDeserialize(usualLevel));
    // Asking about another level leaves the store alone, as the board is still read below;
    // deserialize() for another level removes it.
    EXPECT_FALSE(Serializer::canDeserialize(usualLevel + 1));
    GameModel restored;
    Serializer resumed(restored, usualLevel, fullBottle);
    ASSERT_TRUE(resumed.deserialize());
    // Colour 6 was reported with none left and does not come back as an entry, so the expected
    // model leaves it out too.
    model.getPackageBagAreaModel()->setUnusedColorsForPackageBags({ { 5, 1 } });
    EXPECT_EQ(describe(restored), describe(model));
    EXPECT_EQ(resumed.getSeed(), usualSeed);
    EXPECT_TRUE(restored.getBoardItem(2)->canBePacked()) << "finished, and still waiting for its bag";
    EXPECT_FALSE(restored.getBoardItem(1)->canBePacked());

    GameModel other;
    EXPECT_FALSE(Serializer(other, usualLevel + 1, fullBottle).deserialize());
    EXPECT_TRUE(stored().isNull()) << "another level's board goes";
}

TEST_F(SavedBoard, keepsBottlesAddedInPlayAndUnitsInSpareSlots)
{
    GameConfigLoader::ABTestData group;
    group.sevenByFourAddStrategy = true;
    GameConfigLoader::getInstance().onChangePlayMode(std::move(group));
    GameModel model;
    addBottle(model, 1, { 5, 5, 5, 6 });
    model.initSpareSlots(6, 2);
    Serializer serializer(model, usualLevel, fullBottle);
    serializer.serialize(usualSeed);
    for (int id = 30000; id < 30040; ++id) // more than there is room for
        serializer.onBoardItemAdded(addBottle(model, id, { 1 }));
    model.getSpareSlots()[1]->push(model.getBoardItem(1)->pop(1));
    serializer.onBoardItemsChanged(Bottles { model.getBoardItem(1) });
    serializer.onSpareItemsChanged(Serializer::spareItemsOf(model.getSpareSlots()));
    serializer.commit();
    serializer.flush();

    GameModel restored;
    Serializer resumed(restored, usualLevel, fullBottle);
    ASSERT_TRUE(resumed.deserialize());
    // The first bottle and 27 of the 40 added ones, with ids 30000 to 30026. The later ones are
    // dropped, and those before them stay whole.
    EXPECT_EQ(restored.getBoardItems().size(), 28);
    EXPECT_EQ(restored.getBoardItems().back()->getId(), 30026);
    EXPECT_EQ(restored.getBoardItems().back()->getTopItemColor(), 1);
    // The slots have to exist before restoreSpareSlots() can fill them. Slot 1 is pickable
    // afterwards, although 0 is passed here and 2 was passed above.
    restored.initSpareSlots(6, 0);
    resumed.restoreSpareSlots();
    ASSERT_TRUE(restored.getSpareSlots()[1]->isPickable());
    EXPECT_EQ(restored.getSpareSlots()[1]->getTopItemColor(), 6);
    EXPECT_TRUE(restored.getSpareSlots()[0]->isEmpty());
}

TEST_F(SavedBoard, isStoredOnceAfterABurstAndNeverAfterTheLevelWasLeft)
{
    GameModel model;
    addBottle(model, 1, { 5 });
    auto serializer = std::make_unique<Serializer>(model, usualLevel, fullBottle);
    serializer->serialize(usualSeed);
    serializer->commit();
    vestra::Director::getInstance()->advance(0.05F);
    serializer->commit();
    // Now 0.13 s have passed since the first commit and 0.08 s since the second, and nothing is
    // stored yet. At 0.18 s it is.
    vestra::Director::getInstance()->advance(0.08F);
    EXPECT_TRUE(stored().isNull());
    vestra::Director::getInstance()->advance(0.05F);
    EXPECT_FALSE(stored().isNull());

    serializer->commit();
    // Has to drop the pending commit as well, or the removed board would come back a moment later.
    serializer->removeSaveData();
    vestra::Director::getInstance()->advance(1);
    EXPECT_TRUE(stored().isNull());
    serializer->commit();
    // Destroying the serializer with a commit pending must neither store the board nor leave a
    // call behind that does so later.
    serializer.reset();
    vestra::Director::getInstance()->advance(1);
    EXPECT_TRUE(stored().isNull());
}

// A board that somebody has altered is refused, or it is one that can be played and stored again.
TEST_F(SavedBoard, survivesDamage)
{
    GameModel model;
    for (int id = 1; id <= 6; ++id)
        addBottle(model, id, { id, id + 1, id });
    addBag(model, 2, { { 1, 1 }, { 2, 1 } });
    Serializer serializer(model, usualLevel, fullBottle);
    serializer.serialize(usualSeed);
    move(model, 1, 2, 1);
    move(model, 3, 4, 1);
    serializer.onBoardItemsChanged(
        { model.getBoardItem(1), model.getBoardItem(2), model.getBoardItem(3), model.getBoardItem(4) });
    serializer.commit();
    serializer.flush();
    const vestra::Data good = stored();
    // The offset at which the recorded moves begin, and so the length of everything needed for the
    // board itself.
    const size_t boardLength = numberAt<uint16_t>(good, 58);

    std::mt19937 random(3);
    // The fixed seed makes each run damage the same bytes. count must not be 0.
    const auto draw = [&](size_t count) { return random() % count; };
    int accepted = 0;
    for (int round = 0; round < 6000; ++round) {
        std::vector<uint8_t> bytes(good.getBytes(), good.getBytes() + good.getSize());
        const bool isCut = draw(4) == 0;
        // One round in four cuts the data to a shorter length, possibly to nothing. The others
        // overwrite one to three bytes, about half of them among the 24 bytes from 36 on, where
        // the counts and offsets of the sections lie and a wrong value reaches furthest.
        if (isCut)
            bytes.resize(draw(bytes.size()));
        else
            for (size_t changes = 1 + draw(3); changes > 0; --changes)
                bytes[draw(2) ? draw(bytes.size()) : 36 + draw(24)] = static_cast<uint8_t>(random());
        store(vestra::Data(bytes));

        GameModel restored;
        Serializer resumed(restored, usualLevel, fullBottle);
        if (!resumed.deserialize()) {
            // A refused board must not leave half of its bottles in the model.
            ASSERT_TRUE(restored.getBoardItems().empty());
            continue;
        }
        ++accepted;
        // A cut may cost the moves at the end, but not a part of the board.
        ASSERT_TRUE(!isCut || bytes.size() >= boardLength);
        // Takes back each restored move, so a move that names a missing bottle or more units than
        // it holds would show here.
        while (restored.getUndoModel().getOperationHistorySize()) {
            const ItemMoveData last = restored.getUndoModel().popLastStepOperations();
            restored.getBoardItem(last.fromId)->push(restored.getBoardItem(last.toId)->pop(last.count));
        }
        for (const BoardItemModel* item : restored.getBoardItems()) {
            ASSERT_LE(static_cast<int>(item->getItems().size()), item->getFullCount());
            resumed.onBoardItemChanged(item);
        }
        for (const PackageBagModel* bag : restored.getPackageBags())
            ASSERT_LT(bag->getIdx(), 4);
        // Reports a bottle and more colours than the stored board had, so that the restored
        // sections have to cope with growth.
        resumed.onBoardItemAdded(addBottle(restored, 999, { 1 }));
        resumed.onPackageAreaChanged({ { 1, 1 }, { 2, 1 }, { 3, 1 }, { 4, 1 } });
        resumed.flush();
    }
    // Without this the test would also pass if each damaged board were refused and the loop's
    // second half never ran.
    EXPECT_GT(accepted, 500);
}

}
}
