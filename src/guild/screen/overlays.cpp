/*
 * Shows a loading overlay and a text notice on a parent that is asked for at each opening. await()
 * ties a request to the overlay by wrapping its two callbacks. The time-out only removes the
 * overlay; it does not answer the request.
 */
#include "src/guild/screen/overlays.h"

#include "platform/engine/scene/node.h"

namespace guild {

namespace {

constexpr int noticeZOrder = 999;

}

Overlays::Overlays(std::function<vestra::Node*()> parent, std::string timeOutText)
    : parent(std::move(parent))
    , timeOutText(std::move(timeOutText))
{
}

void Overlays::showLoading()
{
    loading.open(parent(), "公会系统_正在加载.quendo");
    if (!loading)
        return;
    loading.run("展示页面");
    const auto timeOut = [this](float) {
        if (!timeOutText.empty())
            notify(timeOutText);
        // Hiding comes last, because it closes the node whose timer is running this function.
        hideLoading();
    };
    loading.node()->scheduleOnce(life.guard(timeOut), patience, "timeOut");
}

Overlays::Callbacks Overlays::await(Callbacks callbacks)
{
    showLoading();
    // Both returned callbacks share this one answer, so a failure that follows a success does
    // nothing.
    const vestra::Once<void(bool, int)> answer = life.guard([this, callbacks](bool isSuccess, int code) {
        // The overlay goes first, so a callback that starts another await() keeps the new overlay.
        hideLoading();
        if (isSuccess && callbacks.onSuccess)
            callbacks.onSuccess();
        else if (!isSuccess && callbacks.onFail)
            callbacks.onFail(code);
    });
    return { [answer] { answer(true, 0); }, [answer](int code) { answer(false, code); } };
}

void Overlays::notify(const std::string& text)
{
    notice.open(parent(), "公会系统_文字通用提示.quendo",
        {
            { reportNodes, "文字提示内容", [this, text] { notice.set("P-文字提示内容", text); } },
            { "提示结束", [this] { hideNotice(); } },
        });
    if (!notice)
        return;
    notice.node()->setLocalZOrder(noticeZOrder);
    notice.run(reportNodes);
    notice.run("展示提示");
}

}
