/*
 * Leads the player through the first visit as a chain of taps. The page opens with a handler for
 * each awaited tap, and a handler runs the scene function that leads to the next one. Between the
 * second dig and the third tap the chain waits for onCollected.
 */
#include "src/activity_lib/temple/temple_guide.h"

namespace actlib {

void HTemplePlayGuide::show(vestra::Node* parent, HTempleDelegate* host, const StepBegun& stepBegun)
{
    delegate = host;
    const auto explainBoxes = [this, stepBegun] {
        stepBegun(2);
        scene.run("宝箱解锁引导");
    };
    const auto finish = [this, stepBegun] {
        stepBegun(3);
        after(0, "schedule_key_temple_guide", [this] { close(); });
    };
    open(parent, "隐藏神庙活动_教程界面_新手点击引导",
        {
            { HTempleDelegate::firstGuideTap, [this] { dig(HTempleDelegate::firstGuideTap, 1, "第二次挖掘"); } },
            { HTempleDelegate::secondGuideTap, [this] { dig(HTempleDelegate::secondGuideTap, 0, "宝石飞行"); } },
            { "镐子获取引导点击", explainBoxes },
            { "宝箱解锁点击", finish },
        });
    scene.set("P-镐子位置X", 1);
    scene.set("P-镐子位置Y", 1);
    // Both free digs still lie ahead. If the host counts 5 throughout, the label goes 7, 6, 5.
    scene.set("P-镐子数", host->getPickaxesCount() + 2);
    scene.run("开始挖掘点击引导");
    stepBegun(1);
}

// The guide's counter includes the free digs that are still to come.
void HTemplePlayGuide::dig(const char* event, int freeDigsLeft, const char* nextFunction)
{
    if (!delegate)
        return;
    scene.set("P-镐子数", delegate->getPickaxesCount() + freeDigsLeft);
    delegate->onCustomEvent(event);
    scene.run(nextFunction);
}

}
