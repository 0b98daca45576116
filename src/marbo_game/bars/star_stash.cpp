/*
 * Keeps the star total and flies bursts of stars to the bar. collect adds to the total at once and
 * starts a timer that calls launchStar for the stars of the burst, and onStarLanded counts the
 * arrivals to know when to show the total. How many stars fly depends on the combo, not on how
 * many were added.
 */
#include "src/marbo_game/bars/star_stash.h"

#include "platform/base/random.h"
#include "platform/engine/scene/node.h"
#include "src/marbo_game/ab_test/kiv_ab_test.h"
#include "src/marbo_game/common/scene_helpers.h"
#include "src/tullo/config/game_config_loader.h"

#include <algorithm>

using kivutils::ScriptScene;
using vestra::Vec2;

namespace z5 {
namespace {

constexpr int combosForOneMoreStar[] = { 3, 6, 9, 13 };
constexpr float secondsBetweenStars = 0.045F, trailLingersSeconds = 0.1F;
constexpr int starScatter = 50;

// With combos the stars are silent, since the combo has sounds of its own.
std::string starSceneFile(const std::string& name)
{
    if (!tullo::GameConfigLoader::getInstance().isBagMode())
        return "JRQ_收集栏模块_" + name + ".quendo";
    return "KIV玩法_收集栏模块_" + name + (KivABTest::getInstance()->isComboEnabled() ? "_无音效" : "") + ".quendo";
}

float scatter() { return static_cast<float>(os::randomInt(-starScatter, starScatter)); }

}

int StarStash::burstSizeFor(int comboCount)
{
    // A combo of 7 has reached 3 and 6, which gives 1 + 2 = 3 stars. From 13 on the burst stays at
    // 5.
    return 1 + static_cast<int>(std::ranges::count_if(combosForOneMoreStar, [&](int needed) { return comboCount >= needed; }));
}

void StarStash::build()
{
    scene = ScriptScene::open(parent.get(), starSceneFile("星星栏"));
    scene.set("P-星星数", count);
    scene.set("P-是否有二倍", boosterFactor > 1);
    scene.run("星星栏初始化");
}

void StarStash::tearDown()
{
    for (auto& [name, flight] : std::exchange(flights, {}))
        flight.close();
    landed.clear();
}

void StarStash::collect(Vec2 position, int stars, int comboCount)
{
    if (!isEnabled)
        return;
    if (stars < 0)
        return showTotal();
    // With a booster factor of 2, 3 stars add 6 to the total.
    count += boosterFactor * stars;
    burstSize = burstSizeFor(comboCount);
    launched = 0;
    every(secondsBetweenStars, burstSize, "延时飞星", [this, position, burst = ++burstSerial] { launchStar(position, burst); });
}

void StarStash::launchStar(Vec2 start, int burst)
{
    if (!scene)
        return;
    // The first star leaves from the exact spot, the others from up to 50 away on each axis.
    if (++launched > 1)
        start += Vec2 { scatter(), scatter() };
    const Vec2 target = scene.node()->convertToWorldSpace({});
    const std::string file = starSceneFile("特效_星星收集拖尾");
    // The burst and star numbers keep the names apart, so that a landing star finds its own entry
    // in flights.
    const std::string name = file + "总触发次数：" + std::to_string(burstSerial) + "当前触发次数：" + std::to_string(launched);

    const ScriptScene flight
        = ScriptScene::open(flyLayer.get(), file, { { "星星飞行动画完毕", [this, name, burst] { onStarLanded(name, burst); } } });
    // Without a scene no landing will be reported for this star, so the total is shown right away.
    if (!flight)
        return showTotal();
    flights[name] = flight;
    flight.node()->setName(name);
    flight.node()->setLocalZOrder(1);
    setPoint(flight, "P-星星飞行起点", start);
    setPoint(flight, "P-星星飞行终点", target);
    flight.run("星星飞行动画");
}

void StarStash::onStarLanded(const std::string& name, int burst)
{
    flights[name].closeAfter(trailLingersSeconds);
    flights.erase(name);
    if (++landed[burst] == burstSize) {
        landed.erase(burst);
        showTotal();
    }
}

void StarStash::showTotal() const
{
    scene.set("P-星星数", count);
    scene.run("星星收集");
}

void StarStash::addStar(int stars)
{
    if (isEnabled)
        count += multiplier * stars;
}

void StarStash::hardAddStar(int stars)
{
    if (isEnabled)
        count += stars;
    scene.run("星星栏初始化");
}

// This changes only what the bar shows; boosterFactor and count stay as they are.
void StarStash::triggerEffect()
{
    scene.set("P-是否有二倍", true);
    scene.run("星星栏初始化");
    scene.run("星星收集");
}

}
