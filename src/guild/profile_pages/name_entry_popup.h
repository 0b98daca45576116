// A popup in which the player types a name. A name that breaks a rule gets a notice and goes no further.
#pragma once

#include "src/guild/input/social_edit_box_delegate.h"
#include "src/guild/profile_pages/profile_host.h"

namespace guild {

class NameEntryPopup {
public:
    explicit NameEntryPopup(ProfileHost& host) : host(host) { }

    void open(const std::string& file, const std::string& showFunction, ScriptTable table);
    std::optional<std::string> checkedName();

    Page page;
    SocialEditBoxDelegate filter;

private:
    ProfileHost& host;
};

}
