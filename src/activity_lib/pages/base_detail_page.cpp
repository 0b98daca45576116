/*
 * Carries a main page from opening to callback. showAt() joins the activity's own answers with the
 * common ones, fills in the variables and starts the scene; a tap on close plays the way out and
 * ends in closed(), which frees the runtime's place for a page and then calls back.
 */
#include "src/activity_lib/pages/base_detail_page.h"

#include "src/activity_lib/pages/base_entry.h"
#include "src/activity_lib/pages/effects.h"

namespace actlib {

void ALBaseDetailPage::init(ALBaseRuntime* owner)
{
    runtime = owner;
    delegate = owner->delegate;
    owner->detailPage = this;
}

void ALBaseDetailPage::showAt(vestra::Node* parent)
{
    const auto notify = [this](const ScriptCall& call) { onNotifyDevelopment(call); };
    ScriptTable table = answers() + ScriptTable { { "", notify } };
    // Each row is wrapped, the activity's own included, so that taps during the way out do
    // nothing.
    for (kivutils::ScriptRow& row : table)
        row.answer = [this, answer = std::move(row.answer)](const ScriptCall& call) { isClosing ? void() : answer(call); };
    // A page that cannot be shown still goes through closed(), so whoever waits for it is called
    // back.
    if (!open(parent, runtime->getDetailPageResName(), std::move(table)))
        return closed();
    initZappetVars();
    scene.run("初始化");
    after(0.01F, "SCH_doAfterDisplayed", [this] { doAfterDisplayed(); });
    playSound("Common_popup");
}

void ALBaseDetailPage::closed()
{
    close();
    // A second call ends here. The place is cleared before the callback, which may then open a new
    // page instead of joining this one.
    if (runtime->detailPage.get() != this)
        return;
    runtime->detailPage = nullptr;
    runtime->refreshEntry();
    callIfSet(std::exchange(onClosed, nullptr));
    if (delegate)
        delegate->onReleaseWindowRes();
}

void ALBaseDetailPage::whenClosed(Done callback)
{
    onClosed = [earlier = std::move(onClosed), callback = std::move(callback)] {
        callIfSet(earlier);
        callIfSet(callback);
    };
}

void ALBaseDetailPage::onNotifyDevelopment(const ScriptCall& call)
{
    if (call.name == "点击提示") {
        pageClicked(false);
        runtime->showInfoPage();
    } else if (call.name == "点击关闭") {
        startClosing();
    } else if (call.name == "页面被点击") {
        pageClicked(false);
    } else if (call.name == "绑定倒计时") {
        // Before the activation time the countdown shows zero.
        showCountdown(call.node, this,
            [this] { return ActivityUtils::getUTC() < runtime->userData->getTSActivated() ? 0 : runtime->secondsLeftInRound(); });
    }
}

void ALBaseDetailPage::startClosing()
{
    playSound("Common_quit");
    pageClicked(true);
    isClosing = true;
    after(0.3F, [this] { closed(); });
}

}
