// What all pages of the profile work with.
#pragma once

#include "src/guild/profile/personal_func.h"
#include "src/guild/screen/overlays.h"

namespace guild {

class ProfileHost {
public:
    ProfileHost(PersonalData& data, PersonalFunc& func, PersonalDelegateCenter& delegateCenter);

    vestra::Node* popupParent() const;
    void setPopupParent(vestra::Node* parent) { callersParent = parent; } // Null stands for the default.

    void notify(const std::string& key);
    // Shows the loading overlay until the server answers. After a failure a notice says what went wrong.
    PersonalCallbacks awaiting(std::function<void()> onSuccess, std::function<void()> afterFailure = {});

    static std::string text(const std::string& key, const std::string& value = {});

    PersonalData& data;
    PersonalConfig& own = data.config;
    PersonalFunc& func;
    PersonalDelegateCenter& delegateCenter;
    Overlays overlays;
    vestra::Weak<vestra::Node> defaultPopupParent;

private:
    vestra::Weak<vestra::Node> callersParent;
};

}
