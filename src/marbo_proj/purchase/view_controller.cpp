/*
 * Opens the waiting view and the success popup from their layout files, and removes their texture
 * sheet when either is closed. The waiting view stays in a member until it closes, while the popup
 * is detached and closes itself from its own button.
 */
#include "src/marbo_proj/purchase/view_controller.h"

#include "platform/engine/object/callbacks.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/scene/scene.h"
#include "src/zaroz/tools/lib_texture.h"

using kivutils::ScriptScene;

namespace z5 {

namespace {

constexpr float removalDelay = 0.017F;

vestra::Node* orRunningScene(vestra::Node* parent)
{
    return parent ? parent : vestra::Director::getInstance()->getRunningScene();
}

}

void iapViewController::showWaitingView(vestra::Node* parent)
{
    // A repeated request keeps the view that is open, with its first parent, and only runs the
    // animation again.
    if (!waitingView)
        waitingView = ScriptScene::open(orRunningScene(parent), "Z5P_内购模块_界面_购买加载中.quendo");
    waitingView.run("购买加载动画");
}

void iapViewController::closeWaitingView()
{
    if (!waitingView)
        return;
    waitingView.closeAfter(removalDelay);
    unloadRes();
}

void iapViewController::showPurchaseResultLayer(vestra::Node* parent)
{
    ScriptScene popup = ScriptScene::open(orRunningScene(parent), "Z5P_内购模块_弹窗_购买成功.quendo",
        { { "关闭", [](const kivutils::ScriptCall& call) {
               // No member holds the popup, so the handler finds it again through the root node of
               // the call.
               ScriptScene::of(call.scripts->getRootNode()).closeAfter(removalDelay);
               unloadRes();
           } } });
    popup.detach();
    popup.run("初始化");
}

void iapViewController::unloadRes() { _LibTexture.removeTexture("Z5P_内购模块_图片资源.plist", true); }

}
