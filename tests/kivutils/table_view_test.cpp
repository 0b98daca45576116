#include "src/kivutils/list/ru_table_view.h"
#include "src/kivutils/list/table_data_model.h"

#include "tests/support/touch_stage.h"

using namespace kivutils;
using testing::ElementsAre;
using vestra::Vec2;

namespace {

class RUTableViewTest : public TouchStage {
protected:
    RUTableView* makeTable(int64_t rows, int direction = RUTableView::Vertical)
    {
        model.numberOfCellsCallback = [rows](auto*) { return rows; };
        model.cellSizeForIndexCallback = [](auto*, int64_t) { return vestra::Size { 100, 100 }; };
        model.scrollViewDidScrollCallback = [this](auto*) { ++scrolls; };
        auto* table = RUTableView::create(&model, { 250, 250 });
        table->setDirection(static_cast<RUTableView::Direction>(direction));
        table->setVerticalFillOrder(0, false);
        table->setDelegate(&model);
        table->bounceAllowed = false;
        scene->addChild(table);
        table->reloadData(true);
        return table;
    }

    RUTableDataModel model;
    int scrolls = 0;
};

TEST_F(RUTableViewTest, bringsARowToTheTopOfTheView)
{
    RUTableView* table = makeTable(50);
    EXPECT_TRUE(table->scrollToCellIndex(20, 0.1f, false));
    advance(0.2f);
    EXPECT_EQ(table->offsetFromIndex(20).y + 100 + table->getContentOffset().y, 250);
    EXPECT_FALSE(table->scrollToCellIndex(20, 0.1f, false));

    scrolls = 0;
    EXPECT_TRUE(table->scrollToCellIndex(30, -1, false)) << "a jump";
    EXPECT_EQ(table->getVisibleCellIndex(), 31);
    EXPECT_TRUE(table->cellAtIndex(31));
    EXPECT_EQ(scrolls, 0);

    table->bounceAllowed = true;
    const Vec2 before = table->getContentOffset();
    EXPECT_TRUE(table->scrollToCellIndex(5, -1, false));
    EXPECT_EQ(table->getContentOffset(), before);
}

TEST_F(RUTableViewTest, snapsOnceTheFlingHasSlowedDown)
{
    RUTableView* table = makeTable(50);
    table->setAbsorb(true, false, true);
    table->setContentOffset({ 0, -3000 });
    drag({ 100, 50 }, { 100, 150 });
    frame(0.01f);
    EXPECT_FALSE(table->isAbsorbAniRun()) << "the finger is down";
    letGo({ 100, 150 });
    frame(0.01f);
    EXPECT_FALSE(table->isAbsorbAniRun()) << "too fast";
    advance(4);
    EXPECT_EQ(table->offsetFromIndex(1).y + 100 + table->getContentOffset().y, 250);
}

TEST_F(RUTableViewTest, endlessListJumpsByOneCopy)
{
    RUTableView* table = makeTable(16, RUTableView::Horizontal);
    table->setRecycle(true);
    EXPECT_EQ(table->recycleIndex(), 7);
    table->setContentOffset({ -5, 0 });
    table->setContentOffset({ 0, 0 });
    EXPECT_EQ(table->getContentOffset(), Vec2(-800, 0));
    table->setContentOffset({ -1350, 0 });
    EXPECT_EQ(table->getContentOffset(), Vec2(-550, 0));

    table->setContentOffset({ -1000, 0 });
    EXPECT_EQ(table->getVisibleCellIndex(), 11);
    table->recycleScrollTo(4, 0.1f, false); // row 12 stands for it here
    advance(0.2f);
    EXPECT_EQ(table->getContentOffset(), Vec2(-1000, 0));
}

TEST_F(RUTableViewTest, endlessListGlidesOnOverItsEnds)
{
    RUTableView* table = makeTable(16, RUTableView::Horizontal);
    table->setRecycle(true);
    table->setContentOffset({ -100, 0 });
    table->startInertiaScroll({ 1000, 0 }); // 700 points
    advance(5);
    EXPECT_NEAR(table->getContentOffset().x, -100 + 700 - 800, 1);
}

TEST_F(RUTableViewTest, pagesWithoutInertiaAndTellsOfTouches)
{
    RUTableView* table = makeTable(50);
    std::vector<std::string> notes;
    table->touchBeganCallback = [&] { notes.push_back("began"); };
    table->touchEndedCallback = [&](bool isAutoScrolling) { notes.push_back(isAutoScrolling ? "goes on" : "stands"); };
    table->setContentOffset({ 0, -3000 });
    drag({ 100, 50 }, { 100, 150 });
    letGo({ 100, 150 });
    EXPECT_THAT(std::exchange(notes, {}), ElementsAre("began", "goes on"));
    advance(5);
    table->setPaged(true);
    drag({ 100, 50 }, { 100, 150 });
    letGo({ 100, 150 });
    EXPECT_THAT(notes, ElementsAre("began", "stands"));
    advance(0.5f);
    const float edge = table->offsetFromIndex(table->getVisibleCellIndex()).y + table->getContentOffset().y;
    EXPECT_NEAR(std::fmod(edge, 100), 0.75f, 0.01f); // half a percent of each
}

TEST_F(RUTableViewTest, showsPreparedNodesAndClonesWhole)
{
    std::vector<vestra::RefPtr<vestra::Node>> nodes;
    for (int i = 0; i < 20; ++i) {
        nodes.push_back(vestra::Node::create());
        model.insertCell(i, nodes.back());
    }
    RUTableView* table = makeTable(20);
    EXPECT_EQ(nodes[0]->getParent(), table->cellAtIndex(0));
    RUTableView* copy = table->clone();
    scene->addChild(copy);
    EXPECT_EQ(copy->getUsedCell().size(), 20u);
    table->removeFromParent();
    model.clear();
    nodes.erase(nodes.begin() + 1, nodes.end());
    EXPECT_EQ(nodes[0]->getParent(), copy->cellAtIndex(0));
}

TEST(CellConfig, expandsGroupsAndFindsFrames)
{
    const auto cell = [](int frames, const std::string& type) {
        return CellInfo { .frameCount = frames, .type = type, .size = { 10, 5 } };
    };
    CellConfig config;
    config.cellGroups
        = { { { cell(2, "A0"), cell(3, "A1") }, -2 }, { { cell(9, "X") }, 0 }, { { cell(4, "B0"), cell(1, "B1") }, 1 } };
    config.maxCellCount = 5;
    config.expandConfig();
    ASSERT_EQ(config.CellCount(), 5);
    EXPECT_EQ(config.cellInfos[4].type, "B0");
    EXPECT_EQ(config.FrameCount(), 14);
    EXPECT_EQ(config.CellCount(0), 1);
    EXPECT_EQ(config.CellCount(6), 3);
    EXPECT_EQ(config.CellCount(15), -1);
    EXPECT_EQ(config.FrameNeedCountForFullCell(3), 2);
    EXPECT_EQ(config.FrameNeedCountForFullCell(5), 0);
    int index = 0, local = 0;
    config.get_cell_and_localFrameIndex_by_globalFrameIndex(index, local, 6);
    EXPECT_EQ(std::pair(index, local), std::pair(2, 1));
    config.getCellIndexByFrameGlobalIndex(0, index);
    EXPECT_EQ(index, 1);
    config.getGlobalIndexForFirstFrameInCell(2, index);
    EXPECT_EQ(index, 5);
    EXPECT_EQ(config.TableSize(), (vestra::Size { 50, 5 }));
}

}
