/*
 * Places script scenes and hands values to their variables, so that several modules show popups,
 * points, lives and times in the same way. The functions keep no state.
 */
#include "src/marbo_game/common/scene_helpers.h"

#include "platform/engine/scene/node.h"

#include <algorithm>
#include <fmt/core.h>

using kivutils::ScriptScene;

namespace z5 {

ScriptScene openCentred(vestra::Node* anchor, const std::string& file, kivutils::ScriptTable table)
{
    ScriptScene scene = ScriptScene::openOnce(anchor, file, std::move(table));
    if (scene) {
        // The anchor is read only once a scene is there, since without an anchor none is opened.
        const vestra::Size& size = anchor->getContentSize();
        scene.node()->setAnchorPoint({ 0.5F, 0.5F });
        scene.node()->setPosition({ size.width / 2, size.height / 2 });
    }
    return scene;
}

void setPoint(const ScriptScene& scene, const std::string& variable, vestra::Vec2 point)
{
    scene.set(variable + "X", point.x);
    scene.set(variable + "Y", point.y);
}

void setLifeVariables(const ScriptScene& bar, const GamePropLifeInfo& lives)
{
    bar.set("P-是否限时无限生命", lives.isUnlimited);
    bar.set("P-生命是否满", lives.isFull);
    bar.set("P-剩余生命数", lives.lifeCount);
    bar.set("P-可获得免费生命数", lives.donatedLives);
}

// Seconds are padded to two digits, and max turns the negative remainder of -5 into 0, which gives
// "0:00".
std::string minutesAndSeconds(int seconds) { return fmt::format("{}:{:02}", seconds / 60, std::max(seconds % 60, 0)); }

}
