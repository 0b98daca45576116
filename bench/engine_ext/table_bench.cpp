/*
 * Measures a table view of 10,000 rows in two ways: frames during a fling, and a full reload. Both
 * take their cells from Rows. The fling needs a running scene and the director's frames, whereas
 * the reload works on a table outside any scene.
 */
#include "platform/engine/scene/director.h"
#include "platform/engine/scene/scene.h"
#include "src/engine_ext/list/table_view_smooth.h"

#include <benchmark/benchmark.h>

using namespace vestra;

namespace {

class Rows : public TableViewDataSourceSmooth {
public:
    Size tableCellSizeForIndex(TableViewSmooth*, int64_t) override { return { 300, 80 }; }
    int64_t numberOfCellsInTableView(TableViewSmooth*) override { return 10000; }
    // A cell from the table is given back unchanged, as the rows do not differ. Ten child nodes
    // are made only when there is none to reuse.
    TableViewCell* tableCellAtIndex(TableViewSmooth* table, int64_t) override
    {
        if (TableViewCell* cell = table->dequeueCell())
            return cell;
        TableViewCell* cell = TableViewCell::create();
        for (int i = 0; i < 10; ++i)
            cell->addChild(Node::create());
        return cell;
    }
};

// One frame of a fast fling through ten thousand rows.
void scrollLongList(benchmark::State& state)
{
    Director& director = *Director::getInstance();
    Rows rows;
    director.runScene(Scene::create());
    director.runFrame(0);
    auto* table = TableViewSmooth::create(&rows, { 300, 800 });
    director.getRunningScene()->addChild(table);
    float y = -700000;
    for (auto _ : state) {
        // A step of 100 points passes more than one row of 80. After 6001 steps y is -99900, and
        // the next step starts over; the content is 800,000 points high, so there are rows
        // throughout.
        y = y > -100000 ? -700000 : y + 100;
        table->setContentOffset({ 0, y });
        director.runFrame(1 / 60.f);
    }
    // The table was given the address of rows, so it leaves the scene before rows goes.
    table->removeFromParent();
    director.reset();
}
BENCHMARK(scrollLongList)->Unit(benchmark::kMicrosecond);

void reloadLongList(benchmark::State& state)
{
    Rows rows;
    const RefPtr<TableViewSmooth> table = TableViewSmooth::create(&rows, { 300, 800 });
    for (auto _ : state)
        table->reloadData();
}
BENCHMARK(reloadLongList)->Unit(benchmark::kMicrosecond);

}
