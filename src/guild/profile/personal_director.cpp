/*
 * Builds the profile's parts, connects them and decides when a nameless player is shown the guide.
 * A stored flag says whether the guide counts as shown: visits of the home page may clear it, and
 * showPersonalGuidance() sets it again.
 */
#include "src/guild/profile/personal_director.h"

#include "platform/base/singleton.h"
#include "platform/engine/file/user_defaults.h"
#include "src/guild/profile_pages/personal_profile_ui.h"

namespace guild {

namespace {

constexpr const char* iconGuideShownKey = "PersonalDirector_isShowedPersonIconGuide";
constexpr int iconGuideLevel = 10;

}

PersonalDirector* PersonalDirector::getDirector() { return os::singleton<PersonalDirector>(); }

// The pages take references to the other parts, which works because profileUI is declared after
// them and so is built last and destroyed first.
PersonalDirector::PersonalDirector() : profileUI(std::make_unique<PersonalProfileUI>(data, func, delegateCenter))
{
    func.refreshAllAvatar = [this] { profileUI->refreshAllAvatar(); };
}

PersonalDirector::~PersonalDirector() = default;

void PersonalDirector::setUp(const PersonalSystemParams& params)
{
    data.config.initPersonalConfig(true);
    profileUI->entranceParent = params.entranceParent;
    profileUI->defaultPopupParent = params.popupParent;
}

PersonalProfileUI& PersonalDirector::pagesOn(vestra::Node* parent)
{
    profileUI->setPopupParent(parent);
    return *profileUI;
}

void PersonalDirector::checkPersonalGuidanceRefreshCreateNameState()
{
    // The count starts at 2, so two nameless visits arm the guide and the third marks it as shown.
    // Having a name sets the count to 0 at once.
    const bool isWanted = data.config.name.empty() && createNameGuideCount > 0;
    vestra::UserDefaults::getInstance()->setBoolForKey(iconGuideShownKey, !isWanted);
    createNameGuideCount = isWanted ? createNameGuideCount - 1 : 0;
}

bool PersonalDirector::showPersonalGuidance()
{
    vestra::UserDefaults& stored = *vestra::UserDefaults::getInstance();
    if (stored.getBoolForKey(iconGuideShownKey, false))
        return false;
    const bool hasName = !data.config.name.empty();
    // Only nameless players must reach level 10; those with a name go on and have the guidance
    // marked as finished.
    if (data.config.playerLevel() < iconGuideLevel && !hasName)
        return false;
    stored.setBoolForKey(iconGuideShownKey, true);
    if (hasName)
        PersonalConfig::finishPersonalGuidance();
    else
        pagesOn(nullptr).openGuidancePage();
    return true;
}

}
