#include "src/guild/profile_pages/profile_host.h"

#include "platform/engine/scene/node.h"
#include "src/engine_ext/text/localization_mgr_v2.h"
#include "src/guild/core/guild_text.h"

namespace guild {

ProfileHost::ProfileHost(PersonalData& data, PersonalFunc& func, PersonalDelegateCenter& delegateCenter)
    : data(data)
    , func(func)
    , delegateCenter(delegateCenter)
    , overlays([this] { return popupParent(); }, "Personal OverTime")
{
}

vestra::Node* ProfileHost::popupParent() const
{
    return callersParent && callersParent->isRunning() ? callersParent.get() : defaultPopupParent.get();
}

void ProfileHost::notify(const std::string& key) { overlays.notify(text(key)); }

PersonalCallbacks ProfileHost::awaiting(std::function<void()> onSuccess, std::function<void()> afterFailure)
{
    const auto onFail = [this, afterFailure](int code) {
        overlays.notify(failureText(code));
        if (afterFailure)
            afterFailure();
    };
    const Overlays::Callbacks answers = overlays.await({ std::move(onSuccess), onFail });
    return { answers.onSuccess, answers.onFail };
}

std::string ProfileHost::text(const std::string& key, const std::string& value)
{
    return DorlFunc::replaceTwo(LocalizationMgrV2::getInstance()->getString(key, profileTexts), value, "");
}

}
