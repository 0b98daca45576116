/*
 * Shows one unit of liquid, and the cover over a hidden one, each through its own scene. The
 * script hands a unit its sprites, which are painted from the model and shown according to floor
 * and topFloor. After create(), initUI() has to open the scene before the other methods are of
 * use.
 */
#include "src/tullo/views/bottle/water_view.h"

#include "platform/engine/object/callbacks.h"
#include "src/tullo/config/color_config_loader.h"
#include "src/tullo/views/scene_files.h"

namespace tullo {

using kivutils::ScriptCall;
using kivutils::ScriptScene;

// --- A unit -----------------------------------------------------------------------------------------------------------

WaterView* WaterView::create(ItemModel* unit, int floor, int topFloor)
{
    auto* view = vestra::createWith<WaterView>(&Node::init);
    view->model = unit;
    view->floor = floor;
    view->topFloor = topFloor;
    return view;
}

void WaterView::initUI()
{
    const auto binding = [this](Sprite sprite) { return [this, sprite](const ScriptCall& call) { bind(sprite, call.node); }; };
    scene = ScriptScene::open(this, sceneFile("水_层级显示"),
        {
            { "绑定水_第一层_调色节点", binding(FIRST) },
            { "绑定水_第N层_调色节点", binding(MIDDLE) },
            { "绑定水_第四层_调色节点", binding(FOURTH) },
            { "绑定水_水面下层_调色节点", binding(BELOW_SURFACE) },
            { "绑定水_水面光_调色节点", binding(LIGHT) },
        });
    // The script's parameters are set before it runs, so that it finds them in place.
    tellFloor();
    scene.run("初始化");
}

void WaterView::bind(Sprite sprite, vestra::Node* node)
{
    sprites[sprite] = node;
    paint(sprite);
    // Only hides: a sprite that should show keeps the visibility the scene gave it.
    if (node && !isShown(sprite))
        node->setVisible(false);
}

void WaterView::paint(Sprite sprite)
{
    const auto& colors = ColorConfigLoader::getInstance();
    // Asked anew each time, so refresh() picks up a changed display colour.
    const ColorId id = model->getDisplayColor();
    const vestra::Color4B color = sprite == LIGHT ? colors.getSurfaceColor4B(id) : colors.getColor4B(id);
    // Passes on only red, green and blue; the alpha is dropped.
    if (sprites[sprite])
        sprites[sprite]->setColor({ color.r, color.g, color.b });
}

bool WaterView::isShown(Sprite sprite) const
{
    switch (sprite) {
    case FIRST: return isBottom();
    case FOURTH: return isTop();
    case MIDDLE: return !isBottom() && !isTop();
    // The surface and its light belong to the topmost unit of the liquid: with topFloor 2, only
    // the unit on floor 2 shows them.
    default: return floor == topFloor;
    }
}

void WaterView::refresh()
{
    for (int i = 0; i < SPRITES; ++i) {
        const auto sprite = static_cast<Sprite>(i);
        paint(sprite);
        if (sprites[sprite])
            sprites[sprite]->setVisible(isShown(sprite));
    }
}

void WaterView::setWaterFloor(int newFloor, int newTopFloor)
{
    floor = newFloor;
    topFloor = newTopFloor;
    // Switches just the two surface sprites; refresh() is what sets the visibility of all of them.
    for (Sprite sprite : { BELOW_SURFACE, LIGHT })
        if (sprites[sprite])
            sprites[sprite]->setVisible(isShown(sprite));
    tellFloor();
    scene.run("显示高度");
}

void WaterView::tellFloor()
{
    scene.set("P-是否为顶层水", isTop());
    scene.set("P-是否为底层水", isBottom());
}

// --- The cover of a hidden one ----------------------------------------------------------------------------------------

UnknownView* UnknownView::create(ItemModel* unit)
{
    auto* view = vestra::createWith<UnknownView>(&Node::init);
    view->model = unit;
    return view;
}

void UnknownView::initUI()
{
    auto onUnlocked = [this] {
        // Calls a copy, since the callback may start another unlock and so replace the member.
        if (const Done done = unlocked)
            done();
    };
    scene = ScriptScene::open(this, sceneFile("神秘水解锁"), { { "解锁完成", vestra::guard(this, onUnlocked) } });
    scene.run("初始化");
}

void UnknownView::playUnlockAnimation(Done done)
{
    // Stored before the script runs, in case it reports the end within that call.
    unlocked = std::move(done);
    scene.run("解锁");
}

}
