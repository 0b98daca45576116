// The configuration file of an activity, as typed answers. Every value in the file is a text; a missing one reads as empty.
#pragma once

#include "platform/engine/object/ref.h"
#include "src/activity_lib/framework/rewards.h"
#include "src/kiv_core/base_conf.h"

#include <memory>

namespace actlib {

class ALBaseConf : public vestra::Ref {
public:
    using Document = std::unique_ptr<kivutils::BaseConf>;
    using Text = const std::string&; // Valid until the document is replaced.

    static Document load(const std::string& path); // Null, with a line in the log, for a missing or damaged file.

    explicit ALBaseConf(Document document) : document(std::move(document)) { }
    void updateConfigInRound(Document replacement); // Null keeps the present one.

    // --- Any value, by its sheet and a path with colons ---------------------------------------------------------------
    Text text(Text sheet, Text path) const { return document->getConf(sheet, path); }
    Text text(Text key) const { return document->getConf(key); } // One that stands beside the sheets.
    int number(Text sheet, Text path) const;
    int seconds(Text sheet, Text path) const; // Written as "1d12h".
    bool flag(Text sheet, Text path, bool fallback = false) const; // On only for "1".
    ALRewardItem rewardAt(
        Text sheet, Text row) const; // From the row's "reward", "reward_style", "reward_cnt" and "reward_content".

    // --- Rules --------------------------------------------------------------------------------------------------------
    Text getKey4UserData() const { return text("global", "name"); }
    int getLvid2Activate() const { return number("global", "activeLv"); }
    int getIdxGT2() const { return number("global", "idxGT2"); }
    Text getResName() const { return text("global", "res2collect"); } // The token that levels bring.
    int getDurOfRound() const { return seconds("global", "durationRound"); }
    int getCooldownOfRound() const { return seconds("global", "cooldownRound"); }
    int getDurOfCycle() const { return seconds("global", "durationCycle"); }
    int getCooldownOfCycle() const { return seconds("global", "cooldownCycle"); }
    int getCntOfRoundsInCycle() const { return number("global", "roundsInCycle"); } // Below 1 there is no limit.
    Text getTimeLimit() const { return text("global", "timeLimit"); } // See day_window.h.
    bool roundWillResetTime() const { return flag("global", "roundResetTime", true); } // Off: a round starts with its cycle.
    bool endIfWin() const { return flag("global", "endIfWin"); }
    bool needUserStart() const { return flag("global", "needUserStart"); }
    bool needPopupWhileStart() const { return flag("global", "popupWhileStart"); }
    bool isDoubleEnabled() const { return flag("global", "doubleEnabled", true); }
    int getStagesCnt() const { return number("global", "stages"); }

    // --- Competitors --------------------------------------------------------------------------------------------------
    int getPlayersCnt() const { return number("global", "playersCnt"); } // The player is one of them.
    int getResCollectedByLv() const { return strategyCount("byLv"); }
    int getResCollectedByMins() const { return strategyCount("byMins"); }
    bool alwaysShowMe() const { return flag("global", "alwaysShowMe"); }
    int getHeight4TopItemInList() const { return number("global", "topItemHeightInList"); }
    int getListItemHeight() const { return number("resources", "listItemHeight"); }

    // --- Scene files --------------------------------------------------------------------------------------------------
    Text getPageResName(Text page) const { return text("resources", page); }
    Text getEntryResName() const { return getPageResName("entry"); }
    Text getDetailPageResName() const { return getPageResName("detailPage"); }
    Text getInfoPageResName() const { return getPageResName("infoPage"); }
    Text getGuidePageResName() const { return getPageResName("guidePage"); }
    Text getTokenAnimResName() const { return getPageResName("tokenAnim"); }
    Text getAnim4EntryRewards() const { return getPageResName("entryRewardsAnim"); }
    std::string getRes4ListItem() const { return getPageResName("listItem"); }

    // --- Rewards. A kind that the file gives no picture has that of the game's prop table ---------------------------------
    ALRewardItem getEntryRewards() const;
    virtual ALRewardItem getRewardItemForRank(int rank) const { return rewardAt("rank", std::to_string(rank)); }
    Text getRewardResPng(Text kind) const;
    Text getRewardResPlist(Text kind) const;
    PicturedRewards withPictures(const RewardPairs& rewards) const; // Also loads their sheets.

private:
    int strategyCount(Text strategy) const;

    Document document;
};

}
