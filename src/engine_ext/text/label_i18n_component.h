// Lets a node follow a change of language while it is on the stage.
#pragma once

#include "platform/engine/scene/component.h"
#include "src/engine_ext/text/localization_mgr_v2.h"

#include <functional>

// Joins the language manager's set of listeners on entering the stage, leaves it on exit, and
// passes a change of language on to a callback.
class LabelI18nComponent : public vestra::Component, public I18nListener {
public:
    void onEnter() override
    {
        Component::onEnter();
        LocalizationMgrV2::getInstance()->_listeners.insert(this);
    }
    void onExit() override
    {
        LocalizationMgrV2::getInstance()->_listeners.erase(this);
        Component::onExit();
    }
    // Covers destruction without an exit; erasing an absent listener does nothing.
    ~LabelI18nComponent() override { LocalizationMgrV2::getInstance()->_listeners.erase(this); }

    void onLanguageChanged(const std::string&) override
    {
        if (_languageChangedCallback)
            _languageChangedCallback();
    }

    std::function<void()> _languageChangedCallback;
};
