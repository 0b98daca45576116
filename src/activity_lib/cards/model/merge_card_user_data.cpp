/*
 * Holds the collection in one protobuf message and writes it through file. Getters read the
 * message in memory; setters put their edit through change, so several of them inside one outer
 * change are saved together. The message has a seasonal part, which resetUserData drops, and a
 * permanent part that outlives it. The wildCardsShown flag is stored apart from both, so neither
 * reset touches it.
 */
#include "src/activity_lib/cards/model/merge_card_user_data.h"

#include "src/activity_lib/cards/model/user_data.pb.h"
#include "src/activity_lib/framework/saving/stored.h"

#include <algorithm>

namespace actlib {

using namespace mergecardUserDataProto;

namespace {
const Stored<bool> wildCardsShown { "MergeCardUserData_isPreiumCardShown", true };
}

// message is declared before file, so it exists when file takes its address, and it outlives file
// on destruction.
MergeCardUserData::MergeCardUserData(std::string name)
    : message(std::make_unique<MergeCardUerDataProto>())
    , file(std::move(name), message.get())
{
}

// Defined here because the header merely forward-declares the message type, and unique_ptr needs
// the full type to delete it.
MergeCardUserData::~MergeCardUserData() = default;

void MergeCardUserData::change(const std::function<void()>& changes) { file.change(changes); }

void MergeCardUserData::_saveData() { file.save(); }

// Const methods can use this because the constness of a unique_ptr does not extend to what it
// points to. mutable_user_data creates the part if it is absent. Do not keep the reference past
// resetUserData.
CardUserData& MergeCardUserData::season() const { return *message->mutable_user_data(); }

// --- Cards and groups -------------------------------------------------------------------------------------------------

const CardData* MergeCardUserData::find(int group, int card) const
{
    // Looks up without inserting, so asking about an unknown card adds nothing to the save.
    const auto& groups = season().groupmap();
    const auto cards = groups.find(group);
    return cards != groups.end() && cards->second.cardmap().contains(card) ? &cards->second.cardmap().at(card) : nullptr;
}

// Unlike find, this creates a missing group or card with default values, so call it from within
// change.
CardData& MergeCardUserData::entry(int group, int card)
{
    return (*(*season().mutable_groupmap())[group].mutable_cardmap())[card];
}

int MergeCardUserData::getCardCount(int group, int card) const
{
    const CardData* found = find(group, card);
    return found ? found->count() : 0;
}

void MergeCardUserData::setCardCount(int group, int card, int delta)
{
    // A card without an entry counts from 0. The sum has no floor, so the caller must not take
    // more than there is.
    change([&] { entry(group, card).set_count(getCardCount(group, card) + delta); });
}

bool MergeCardUserData::getCardIsUnlocked(int group, int card) const
{
    const CardData* found = find(group, card);
    return found && found->is_unlocked();
}

void MergeCardUserData::setCardIsUnlocked(int group, int card, bool unlocked)
{
    change([&] { entry(group, card).set_is_unlocked(unlocked); });
}

bool MergeCardUserData::getIsCardNew(int group, int card) const
{
    const CardData* found = find(group, card);
    return !found || found->is_new();
}

void MergeCardUserData::setIsCardNew(int group, int card, bool isNew)
{
    change([&] { entry(group, card).set_is_new(isNew); });
}

std::vector<int> MergeCardUserData::getGroupHasClaimed() const
{
    return { season().group_has_claimed().begin(), season().group_has_claimed().end() };
}

void MergeCardUserData::setGroupHasClaimed(int group)
{
    // Appends without looking for the id first; the data model asks just whether it occurs.
    change([&] { season().add_group_has_claimed(group); });
}

// --- Wild cards -------------------------------------------------------------------------------------------------------

int MergeCardUserData::getPreiumCardCounts() const { return season().preium_card_counts(); }

void MergeCardUserData::addPreiumCardCounts(int delta)
{
    change([&] { season().set_preium_card_counts(getPreiumCardCounts() + delta); });
}

bool MergeCardUserData::isPreiumCardShown() const { return wildCardsShown; }

void MergeCardUserData::setPreiumCardShown(bool shown) { wildCardsShown.set(shown); }

// --- Draws ------------------------------------------------------------------------------------------------------------

int MergeCardUserData::getCurrentDrawCardStage() const { return std::max(season().current_draw_card_stage(), 1); }

// An unset stage is 0 in protobuf and the getter lifts it to 1, so a fresh season is at stage 1
// without a call to this.
void MergeCardUserData::setCurrentDrawCardState(int stage)
{
    change([&] { season().set_current_draw_card_stage(stage); });
}

int MergeCardUserData::getTimesSinceLastNewCard(int stars) const
{
    const auto& counters = season().lasttimedrawnewcard();
    return counters.contains(stars) ? counters.at(stars) : 0;
}

void MergeCardUserData::setTimesSinceLastNewCard(int stars, int times)
{
    change([&] { (*season().mutable_lasttimedrawnewcard())[stars] = times; });
}

// --- What has been shown or reached once ------------------------------------------------------------------------------

bool MergeCardUserData::getShowFirstGuidance() const { return message->permanent_user_data().show_first_guidance(); }

void MergeCardUserData::setShowFirstGuidance(bool shown)
{
    change([&] { message->mutable_permanent_user_data()->set_show_first_guidance(shown); });
}

bool MergeCardUserData::getShowCardUpgradeGuidance() const { return season().show_card_upgrade_guidance(); }

void MergeCardUserData::setShowCardUpgradeGuidance(bool shown)
{
    change([&] { season().set_show_card_upgrade_guidance(shown); });
}

bool MergeCardUserData::getCompletedFirstCollect() const { return season().completed_first_collect(); }

void MergeCardUserData::setCompletedFirstCollect(bool completed)
{
    change([&] { season().set_completed_first_collect(completed); });
}

void MergeCardUserData::resetUserData()
{
    // The getters then fall back to their defaults: no cards, claims or wild cards, stage 1 and
    // counters at 0.
    change([&] { message->clear_user_data(); });
}

void MergeCardUserData::clearUserData()
{
    change([&] { message->Clear(); });
}

}
