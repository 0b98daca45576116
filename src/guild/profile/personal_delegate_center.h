// Keeps the profile's delegates and observers, and the callbacks that wait for the server, one pair for each kind of request.
#pragma once

#include "src/guild/profile/personal_delegates.h"

#include <array>
#include <vector>

namespace guild {

// Either function may be left empty; an answer of that sort then passes without effect.
struct PersonalCallbacks {
    std::function<void()> onSuccess {};
    std::function<void(int code)> onFail {};
    bool once = true; // Otherwise they also get all later answers of their kind.
};

// The delegates and observers belong to whoever registers them; this class only watches them and
// never deletes them.
class PersonalDelegateCenter {
public:
    void setGameDelegate(PersonalGameDelegate* delegate) { gameDelegate = delegate; }
    void setGuildDelegate(PersonalGuildDelegate* delegate) { guildDelegate = delegate; }
    void setDataDelegate(PersonalDataDelegate* delegate) { dataDelegate = delegate; }
    // Falls back to the default object, so callers need no null check. Ask again for each use
    // instead of keeping the reference, since another delegate may be registered in between.
    PersonalGameDelegate& game() { return gameDelegate ? *gameDelegate : noGame; }
    PersonalGuildDelegate& guild() { return guildDelegate ? *guildDelegate : noGuild; }
    PersonalDataDelegate& data() { return dataDelegate ? *dataDelegate : noData; }

    // Duplicates are not filtered: an observer added twice is told twice, and a single
    // removeDelegate() removes both entries.
    void setDelegate(PersonalTrigger* trigger) { triggers.push_back(trigger); }
    void removeDelegate(PersonalTrigger* trigger);
    void triggerOpenSelfPersonalConfig() const { tell(&PersonalTrigger::onOpenSelfPersonalConfig); }
    void triggerOpenOtherPersonalConfig() const { tell(&PersonalTrigger::onOpenOtherPersonalConfig); }
    void triggerClosePersonalConfig() const { tell(&PersonalTrigger::onClosePersonalConfig); }
    void triggerChangePersonalAvatar() const { tell(&PersonalTrigger::onChangePersonalAvatar); }

    void await(const PersonalSystemDataCallback& request, PersonalCallbacks callbacks); // Replaces those of the same kind.
    void onCallback(const PersonalSystemDataCallback& request);
    void onFail(const PersonalSystemDataCallback& request, int code);

private:
    // The callbacks together with the user id that an answer must carry to reach them.
    struct Slot {
        PersonalCallbacks callbacks;
        std::string userId;
    };

    void tell(void (PersonalTrigger::*event)()) const;
    // Gives empty callbacks when the answer fits no slot.
    PersonalCallbacks take(const PersonalSystemDataCallback& request);

    vestra::Watched<PersonalGameDelegate> gameDelegate;
    vestra::Watched<PersonalGuildDelegate> guildDelegate;
    vestra::Watched<PersonalDataDelegate> dataDelegate;
    PersonalGameDelegate noGame;
    PersonalGuildDelegate noGuild;
    PersonalDataDelegate noData;
    // Indexed by the request's type, so two requests of one kind can't wait side by side.
    std::array<Slot, PersonalSystemDataCallback::typeCount> slots;
    std::vector<vestra::Watched<PersonalTrigger>> triggers;
};

}
