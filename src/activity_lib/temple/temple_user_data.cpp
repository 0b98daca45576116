/*
 * Keeps the temple's own state in one protobuf message, which the setters change and then write to
 * its file. Fields that were never written read as 0 or false, and the getters turn that into
 * sensible starting values.
 */
#include "src/activity_lib/temple/temple_user_data.h"

#include "src/activity_lib/temple/temple_data.pb.h"

#include <algorithm>

namespace actlib {

namespace {
// The first value must stay 0, which is what the message gives for a field that was never set.
enum EntryDot { dotNeverSet, dotHidden, dotShown };
}

HTempleUserData::HTempleUserData(std::string prefix)
    : ALBaseUserData(std::move(prefix))
    , message(std::make_unique<ProtoHiddenTemple::HiddenTempleData>())
    , file("data_file_hidden_temple.dat", message.get())
{
}

HTempleUserData::~HTempleUserData() = default;

void HTempleUserData::reset()
{
    ALBaseUserData::reset();
    const bool wasGuidePlayed = isPlayedGuide();
    message->Clear();
    // Clear drops this flag too, so it is read before and put back after. The setter also writes
    // the emptied message to the file.
    setIsPlayedGuide(wasGuidePlayed);
}

int HTempleUserData::getStage() const { return std::max(message->stage(), 1); }

void HTempleUserData::setStage(int stage)
{
    message->set_stage(stage);
    file.save();
}

// The map is asked first because at() must not be called for a missing box.
bool HTempleUserData::isBoxCollected(int box) const { return message->boxstatus().contains(box) && message->boxstatus().at(box); }

void HTempleUserData::setIsBoxCollected(int box, bool isClaimed)
{
    (*message->mutable_boxstatus())[box] = isClaimed;
    file.save();
}

// A field never set counts as shown; a negative number does not.
bool HTempleUserData::isEntryShowKivTips() const { return message->entrykivtips() != dotHidden && message->entrykivtips() >= 0; }

void HTempleUserData::setIsEntryShowKivTips(bool isShown)
{
    const EntryDot dot = isShown ? dotShown : dotHidden;
    if (message->entrykivtips() == dot)
        return;
    message->set_entrykivtips(dot);
    file.save();
}

bool HTempleUserData::isPlayedGuide() const { return message->playedguide(); }

void HTempleUserData::setIsPlayedGuide(bool isPlayed)
{
    message->set_playedguide(isPlayed);
    file.save();
}

}
