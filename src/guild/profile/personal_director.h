// Owns the parts of the profile. Other features go through PersonalSystem.
#pragma once

#include "src/guild/profile/personal_func.h"

namespace guild {

class PersonalProfileUI;

struct PersonalSystemParams {
    vestra::Node* entranceParent = nullptr; // Where the player's face stands on the home page.
    vestra::Node* popupParent = nullptr; // Gets the pages of all callers that name no parent of their own.
};

class PersonalDirector {
public:
    static PersonalDirector* getDirector();
    PersonalDirector();
    ~PersonalDirector();

    void setUp(const PersonalSystemParams& params);
    PersonalProfileUI& pagesOn(vestra::Node* parent); // The next pages open on this node, or without one on the default.

    // The guide that points a nameless player to the face on the home page.
    void checkPersonalGuidanceRefreshCreateNameState();
    bool showPersonalGuidance();

    PersonalDelegateCenter delegateCenter;
    PersonalData data;
    PersonalFunc func { data, delegateCenter };
    const std::unique_ptr<PersonalProfileUI> profileUI;

private:
    int createNameGuideCount = 2; // How many more visits of the home page arm the guide again.
};

}
