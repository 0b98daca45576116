/*
 * Keeps the number of the project group and sets the five global flags from it. The number is
 * loaded through the data centre if this object is registered there, or from its own key by
 * initBySelf. allocGroupID must come after loading, since it allocates a group when it finds none.
 */
#include "src/marbo_proj/services/proj_groups.h"

#include "platform/base/singleton.h"
#include "platform/engine/action/scheduler.h"
#include "platform/engine/file/user_defaults.h"
#include "platform/engine/scene/director.h"
#include "src/kiv_core/json/json_values.h"
#include "src/marbo_game/ab_test/kiv_ab_test.h"
#include "src/zaroz/tools/lib_id_pool.h"

namespace z5 {

namespace {
constexpr const char* ownGroupKey = "2024_12_20_11_28_GroupData";
}

z5ProjGroupFlag _z5ProjGroup1 { 1 }, _z5ProjGroup2 { 2 }, _z5ProjGroup3 { 3 }, _z5ProjGroup4 { 4 }, _z5ProjGroup5 { 5 };

z5ProjGroups* z5ProjGroups::getInstance() { return os::singleton<z5ProjGroups>(); }

// This is the initial group of the AB test, not the stored groupID.
int z5ProjGroups::getGroupID() const { return KivABTest::getInstance()->getInitialGroup(); }

void z5ProjGroups::prepareData() { z5DataCenter::getInstance()->groupData = this; }

void z5ProjGroups::initBySelf() { initWithData(vestra::UserDefaults::getInstance()->getStringForKey(ownGroupKey)); }

int z5ProjGroups::allocGroupID()
{
    if (groupID < 1) {
        zaroz::LibIDPool pool;
        pool.setIDs({ 1 });
        pool.setPRs({ 50 });
        setGroupID(pool.getOneIDByPR());
    }
    // This also runs for a group that was loaded: with 3, only the third flag is set.
    for (z5ProjGroupFlag* flag : { &_z5ProjGroup1, &_z5ProjGroup2, &_z5ProjGroup3, &_z5ProjGroup4, &_z5ProjGroup5 })
        flag->isThisGroup = flag->id == groupID;
    return groupID;
}

void z5ProjGroups::setGroupID(int group)
{
    // The flags keep their old state until allocGroupID runs again.
    groupID = group;
    saveData();
}

void z5ProjGroups::clearDataAndSetGroup(int group)
{
    setGroupID(group);
    // The application's own way out saves everything and shuts the sound down.
    vestra::Director* director = vestra::Director::getInstance();
    // The delay of 0.2 seconds lets a save that was scheduled for the next frame run first.
    director->getScheduler()->schedule(
        [director](float) { director->end(); }, this, 0, 0, 0.2F, false, "Director::getInstance()->end()");
}

// Text without that number gives 0, which allocGroupID takes as not yet allocated.
void z5ProjGroups::initWithData(const std::string& text) { groupID = kivcore::parseJson(text)["groupID"].int_value(); }

std::string z5ProjGroups::dumpData() { return json11::Json(json11::Json::object { { "groupID", groupID } }).dump(); }

void z5ProjGroups::saveData()
{
    if (z5DataCenter* center = z5DataCenter::getInstance(); center->groupData == this)
        center->saveDataDelay();
    else
        vestra::UserDefaults::getInstance()->setStringForKey(ownGroupKey, dumpData());
}

}
