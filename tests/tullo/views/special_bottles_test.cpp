/*
 * Checks the two halves of bottles with unusual shapes: planStages(), which splits a change of
 * level into stages for the bones, and HeartConfigLoader, which reads shapes from tables and JSON.
 * Plans are turned into short strings to be compared, and the tables are written into a temporary
 * folder first.
 */
#include "src/tullo/views/special/heart_plan.h"
#include "tests/engine/temporary_folder.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

namespace tullo {
namespace {

// "0:1=4! 1:2=1" is: bone 1 to row 4 and full, then in the next stage bone 2 to row 1.
std::string describe(const std::vector<HeartAnimStageInfo>& plans)
{
    std::string text;
    for (const HeartAnimStageInfo& plan : plans) {
        text += fmt::format("{}{}:", text.empty() ? "" : " ", plan.stage);
        for (const auto& [bone, way] : plan.levels)
            text += fmt::format("{}={}", bone, way.level);
        text += plan.complete ? "!" : "";
    }
    return text;
}

TEST(SpecialBottles, stagesFillAndDrainOneAfterAnother)
{
    // Bone 1 rises to 2, bone 2 to 1, then bone 1 goes on to 3, so the whole shape holds 2 + 1 + 1
    // = 4 units.
    const std::vector<HeartAnimStage> stages {
        { { { .bone = 1, .levelFrom = 0, .levelTo = 2 } }, 1, 2 },
        { { { .bone = 2, .levelFrom = 0, .levelTo = 1 } }, 1, 1 },
        { { { .bone = 1, .levelFrom = 2, .levelTo = 3 } }, 1, 1 },
    };
    struct Case {
        int from, units;
        bool draining;
        const char* plans;
    };
    // The first number is the stage to begin with, the second the total to reach. Draining from
    // stage 2 to 2 units takes bone 1 from 3 to 2, empties bone 2 and leaves stage 0 at its top.
    // Beginning at stage 3, past the last one, gives no plan.
    for (const Case& test : {
             Case { 0, 1, false, "0:1=1" },
             Case { 0, 3, false, "0:1=2! 1:2=1!" },
             Case { 1, 4, false, "1:2=1! 2:1=3!" },
             Case { 3, 4, false, "" },
             Case { 0, 9, false, "0:1=9!" }, // more than it holds
             Case { 2, 2, true, "2:1=2! 1:2=0! 0:1=2" },
             Case { 1, 0, true, "1:2=0! 0:1=0!" },
             Case { 0, 3, true, "" },
         })
        EXPECT_EQ(describe(planStages(stages, test.from, test.units, test.draining)), test.plans)
            << test.from << " " << test.units;
}

TEST(SpecialBottles, shapesAreReadFromTheirTables)
{
    TemporaryFolder folder;
    const auto write = [&](const char* name, const char* text) { TemporaryFolder::write(folder.packaged() + name, text); };
    // The row with # is skipped, and of the two rows left for id 2 the later one counts.
    write(
        "异形瓶配置.csv", "id,file,name,stages\n1,one.csv,heart\n# 2,one.csv,none\n2,old.csv,old\n2,two.csv,gourd,gourd.json\n");
    // There is no x column, and row 1 lacks its scale, which makes the whole row read as zero, its
    // y of 20 included.
    write("one.csv", "n,y,scale\n0,1,0.5\n1,20,\n2,40,1.5\n");
    // Two tables stand side by side with an empty column between them, one for each bone. The
    // second has no row 1, so its scale falls back to 1.
    write("two.csv", "n,x,y,scale,,n,x,y,scale\n0,10,20,1.5,,0,1,2,3\n1,11,21,1.6,,,,,\n");
    write("gourd.json", R"({"骨骼配置": [{"编号": 2, "水位骨骼名": "level", "水面骨骼名": "surface"}],
        "分段": [{"本阶段": {"时间线": 3, "动画": [{"骨骼": 2, "水位": [1, 4], "起止帧": [5, 6], "满水柱起止帧": [7, 8]}]},
        "跨阶段时间线": 9}]})");

    HeartConfigLoader heart;
    EXPECT_TRUE(heart.load(1));
    EXPECT_TRUE(heart.hasOnePart());
    EXPECT_EQ(heart.getWaterProperty(1, 2).y, 40);
    EXPECT_FALSE(heart.getWaterProperty(1, 2).hasX);
    EXPECT_EQ(heart.getWaterProperty(1, 1).y, 0) << "a cell is missing";

    HeartConfigLoader gourd;
    EXPECT_TRUE(gourd.load(2));
    EXPECT_EQ(gourd.getSkeletonName(), "gourd");
    EXPECT_EQ(gourd.getBoneIds(), (std::vector { 1, 2 }));
    EXPECT_EQ(gourd.getWaterProperty(1, 0).x, 10);
    EXPECT_EQ(gourd.getWaterProperty(2, 0).scaleX, 3);
    EXPECT_EQ(gourd.getWaterProperty(2, 1).scaleX, 1);
    EXPECT_EQ(gourd.getBoneNames(2).surfaceBoneName, "surface");
    ASSERT_EQ(gourd.getStages().size(), 1U);
    const HeartAnimStage& stage = gourd.getStages()[0];
    // Levels 1 to 4 make a span of 3.
    EXPECT_EQ(stage.getSpan(), 3);
    EXPECT_EQ(stage.crossTimeline, 9);
    EXPECT_EQ(stage.anims[0].riseOfFullColumn.end, 8);

    HeartConfigLoader unknown;
    // An id that is not in the table fails to load and leaves no bones.
    EXPECT_FALSE(unknown.load(3));
    EXPECT_TRUE(unknown.getBoneIds().empty());
}

}
}
