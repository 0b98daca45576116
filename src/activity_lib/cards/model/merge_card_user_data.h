// What the player has collected. Every change is saved at once, whole or not at all.
#pragma once

#include "src/activity_lib/framework/saving/message_file.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace mergecardUserDataProto {
class CardData;
class CardUserData;
class MergeCardUerDataProto;
}

namespace actlib {

class MergeCardUserData {
public:
    explicit MergeCardUserData(std::string fileName); // A damaged file is set aside, and the player starts afresh.
    ~MergeCardUserData();

    void change(const std::function<void()>& changes); // All changes inside are saved together, at the end.

    // --- Cards and groups ---------------------------------------------------------------------------------------------
    int getCardCount(int group, int card) const;
    void setCardCount(int group, int card, int delta); // Adds to the count, despite its name.
    bool getCardIsUnlocked(int group, int card) const;
    void setCardIsUnlocked(int group, int card, bool unlocked);
    bool getIsCardNew(int group, int card) const; // Also true for a card that was never got.
    void setIsCardNew(int group, int card, bool isNew);
    std::vector<int> getGroupHasClaimed() const;
    void setGroupHasClaimed(int group);

    // --- Wild cards ---------------------------------------------------------------------------------------------------
    int getPreiumCardCounts() const;
    void addPreiumCardCounts(int delta);
    bool isPreiumCardShown() const;
    void setPreiumCardShown(bool shown);

    // --- Draws --------------------------------------------------------------------------------------------------------
    int getCurrentDrawCardStage() const;
    void setCurrentDrawCardState(int stage);
    int getTimesSinceLastNewCard(int stars) const;
    void setTimesSinceLastNewCard(int stars, int times);

    // --- What has been shown or reached once --------------------------------------------------------------------------
    bool getShowFirstGuidance() const;
    void setShowFirstGuidance(bool shown);
    bool getShowCardUpgradeGuidance() const;
    void setShowCardUpgradeGuidance(bool shown);
    bool getCompletedFirstCollect() const;
    void setCompletedFirstCollect(bool completed);

    void resetUserData(); // All but the first guidance.
    void clearUserData();

private:
    const mergecardUserDataProto::CardData* find(int group, int card) const;
    mergecardUserDataProto::CardData& entry(int group, int card);
    mergecardUserDataProto::CardUserData& season() const;
    void _saveData();

    std::unique_ptr<mergecardUserDataProto::MergeCardUerDataProto> message;
    MessageFile file;
};

}
