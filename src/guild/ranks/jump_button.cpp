#include "src/guild/ranks/jump_button.h"

#include "platform/engine/scene/node.h"

namespace guild {

namespace {

constexpr const char* jumpButtonFadeKey = "jumpButtonFade";
constexpr float secondsUntilFade = 3;
constexpr float gapAboveMarker = 80;

}

void JumpButton::attach(vestra::Node* button, const char* notification, std::function<void()> jump)
{
    scene = ScriptScene::of(button, { { notification, std::move(jump) } });
    scene.run("初始化变量");
}

void JumpButton::listScrolled(bool isAtThisEnd)
{
    if (isAtThisEnd || !scene)
        return fade();
    if (!std::exchange(isShown, true))
        scene.run("展示页面");
    scene.node()->unschedule(jumpButtonFadeKey);
    scene.node()->scheduleOnce(life.guard([this](float) { fade(); }), secondsUntilFade, jumpButtonFadeKey);
}

void JumpButton::hide()
{
    isShown = false;
    scene.run("隐藏");
}

void JumpButton::setAllowed(bool isAllowed) const
{
    if (scene)
        scene.node()->setVisible(isAllowed);
}

void JumpButton::standAbove(const vestra::Node* marker) const
{
    vestra::Node* button = scene.node();
    if (!button || !marker)
        return;
    const float floor = button->getParent()->convertToNodeSpace(marker->convertToWorldSpace({})).y;
    button->setPositionY(floor + button->getContentSize().height / 2 + gapAboveMarker);
}

void JumpButton::fade()
{
    if (std::exchange(isShown, false))
        scene.run("关闭页面");
}

}
