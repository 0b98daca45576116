// The main page of an activity. The base opens and closes it, and answers what all such pages tell.
#pragma once

#include "platform/engine/object/callbacks.h"
#include "src/activity_lib/framework/base_runtime.h"
#include "src/activity_lib/pages/activity_page.h"

namespace actlib {

class ALBaseDetailPage : public ActivityPage {
public:
    // The usual body of a runtime's showDetailPage(). While the page is open already, the callback joins its own.
    template <typename DetailPage> static void show(ALBaseRuntime* runtime, Done onClosed);

    virtual void init(ALBaseRuntime* owner);
    virtual void showAt(vestra::Node* parent);
    virtual void botsUpdated(bool /*isUpdated*/) { }
    virtual void doWhileTimeOut() { }
    void quit() { scene.run("关闭"); } // The scene answers with "点击关闭".
    virtual void closed(); // Removes the page at once, and then calls back.

    void whenClosed(Done callback); // After those that were given before.

protected:
    virtual ScriptTable answers() { return {}; } // The activity's own rows; what they leave goes to onNotifyDevelopment().
    virtual void onNotifyDevelopment(const ScriptCall& call);
    virtual void initZappetVars() = 0; // Called before the scene's "初始化".
    virtual void doAfterDisplayed() { }
    virtual void pageClicked(bool /*isClosing*/) { }

    vestra::RefPtr<ALBaseRuntime> runtime;
    vestra::Weak<ALBaseDelegate> delegate;
    bool isClosing = false; // Its way out is playing, and it answers nothing more.

private:
    void startClosing();

    Done onClosed;
};

template <typename DetailPage> void ALBaseDetailPage::show(ALBaseRuntime* runtime, Done onClosed)
{
    if (runtime->detailPage)
        return runtime->detailPage->whenClosed(std::move(onClosed));
    const vestra::RefPtr<ALBaseDetailPage> page = vestra::makeRef<DetailPage>();
    page->whenClosed(std::move(onClosed));
    page->init(runtime);
    page->showAt(runtime->delegate->getActivityScene());
}

}
