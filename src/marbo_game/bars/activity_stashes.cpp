/*
 * Runs the bars for gold sheets and card packs, each with a script scene that build opens. A gold
 * sheet only raises the count, while the picture of a card flies to its bar as a sprite and is
 * shown there when it lands.
 */
#include "src/marbo_game/bars/activity_stashes.h"

#include "platform/engine/action/composite_actions.h"
#include "platform/engine/action/instant_actions.h"
#include "platform/engine/action/interval_actions.h"
#include "platform/engine/draw/sprite.h"
#include "src/zaroz/tools/lib_bugly.h"
#include "src/zaroz/tools/lib_texture.h"

using kivutils::ScriptScene;

namespace z5 {
namespace {

constexpr char cardPackSheet[] = "Z5G_收集栏模块_图片资源.plist";
constexpr float cardFlightSeconds = 1, cardFlightScale = 0.5F;

void showCardPack(const ScriptScene& bar, const char* state, const std::string& picture)
{
    bar.run("卡包收集栏", {}, { { "状态", state }, { "Plist路径", cardPackSheet }, { "图片名", picture } });
}

}

void GoldSheetStash::build()
{
    scene = ScriptScene::open(parent.get(), "JRQ_收集栏模块_金片目标栏.quendo");
    scene.set("P-金片任务状态", "有");
    scene.set("P-金片收集数", count);
    scene.run("初始化金片收集栏");
}

void GoldSheetStash::collect()
{
    if (isEnabled)
        ++count;
}

void CardPackStash::build()
{
    scene = ScriptScene::open(parent.get(), "Z5G_收集栏模块_收集栏_卡包.quendo");
    showCardPack(scene, "卡包收集栏开启_未收集", "");
}

void CardPackStash::collect(const std::string& picture, vestra::Vec2 position)
{
    using namespace vestra;
    if (!scene || !flyLayer)
        return;
    Sprite* sprite = Sprite::createWithFrameName(picture);
    if (!sprite)
        return _LibBugly.logStr(picture);

    sprite->setScale(cardFlightScale);
    sprite->setPosition(position);
    flyLayer->addChild(sprite, 0, picture);
    flights.emplace_back(sprite);
    const Vec2 target = scene.node()->convertToWorldSpace(scene.node()->getPosition());
    // The function holds its own copy of the scene handle instead of the bar object. RemoveSelf
    // stands last in the sequence, so the sprite goes only after the bar has been told to show the
    // picture.
    const auto land = [bar = scene, picture] { showCardPack(bar, "卡包收集栏开启_收集反馈", picture); };
    sprite->runAction(
        Sequence::create({ MoveTo::create(cardFlightSeconds, target), CallFunc::create(land), RemoveSelf::create() }));
}

void CardPackStash::tearDown()
{
    // The handles are weak, since a card that has landed removes itself; the check skips those and
    // takes away the ones still in the air.
    for (const auto& flight : std::exchange(flights, {})) {
        if (flight)
            flight->removeFromParent();
    }
    if (isEnabled)
        _LibTexture.removeTexture(cardPackSheet, true);
}

}
