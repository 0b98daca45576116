// Examples of how the kit's classes are used. The game calls none of them.
#include "platform/engine/scene/director.h"
#include "platform/engine/scene/scene.h"
#include "src/zaroz/button/compo_button.h"
#include "src/zaroz/node/compo_event.h"
#include "src/zaroz/node/compo_load.h"
#include "src/zaroz/scene/compo_zappet.h"
#include "src/zaroz/tools/lib_id_pool.h"

#include <memory>

namespace zaroz {

void CompoZappet::ReadMe()
{
    Node* root = safeLoadWithSubNotify("XXX.quendo");
    if (!root)
        return;
    // The callback outlives this call's locals, so it and this function share one holder. The
    // callback writes the node there, and the code below reads it.
    const auto told = std::make_shared<vestra::Weak<Node>>();
    GetOrCreateFrom(root)->registerOnNotify([told](auto*, auto*, auto, auto, bool, Node* node) { *told = node; });
    const auto drive = [](Node* node) {
        GetOrCreateFrom(node)->setCoderVar("", "");
        GetOrCreateFrom(node)->runFunc("");
    };
    drive(root);
    // This is set only if a notification has come by now, for instance while drive(root) ran.
    if (*told)
        drive(told->get());
}

void CompoEvent::ReadMe()
{
    // The lambda captures nothing, so it needs no object to be still alive when it runs 0.1
    // seconds later.
    const auto listen = [](float) {
        Node* node = Node::create();
        vestra::Director::getInstance()->getRunningScene()->addChild(node);
        GetOrCreateFrom(node)->addOneListener(
            ToForegroundEvent, [](Node*, CustomEvent*) {}, false);
    };
    getOwner()->scheduleOnce(listen, 0.1f, "ReadMe");
}

void CompoLoad::ReadMe()
{
    getOwner()->scheduleOnce([](float) {}, 0.1f, "ReadMe");
}

void CompoButton::ReadMe()
{
    // The node is not added to a scene here; it only gives the buttons an owner.
    CompoButton* buttons = GetOrCreateFrom(Node::create());
    const Vec2 percent { 0, 15 }, anchor { 0, 0.5f };
    const Action nothing = [] {};
    // The text comes from a function that receives the button. The drag button takes two actions
    // before it, the others one.
    buttons->addDebugClickButton(percent, anchor, nothing, [](ControlButton*) { return "普通按钮"; });
    buttons->addDebugDragButton(percent, anchor, nothing, nothing, [](ControlButton*) { return "拖动按钮"; });
    buttons->addDebugPressButton(percent, anchor, nothing, [](ControlButton*) { return "按压按钮"; });
}

void LibIDPool::ReadMe()
{
    LibIDPool pool;
    // Two IDs and two equal PRs are set before an ID is asked for; the result is dropped.
    pool.setIDs({ 2, 114 });
    pool.setPRs({ 4, 4 });
    pool.getOneIDByPR();
}

}
