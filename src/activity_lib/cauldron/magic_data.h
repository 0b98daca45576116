// The configuration and the saved state of the Magic Cauldron.
#pragma once

#include "platform/engine/object/data.h"
#include "src/activity_lib/framework/base_conf.h"
#include "src/activity_lib/framework/base_user_data.h"

namespace actlib {

using Potions = std::vector<int>; // Colours, counted from 1. On a shelf, an empty slot holds `noPotion`.
using ShelfHistory = std::vector<Potions>;
inline constexpr int noPotion = -1, potionColours = 7;

class MagicConf : public ALBaseConf {
public:
    static constexpr int grandStep = 0; // Its reward is given once, after that of the last step.

    using ALBaseConf::ALBaseConf;

    int getTotalSteps() const { return number("steps", "total"); }
    int getStepBottleCnt(int step) const { return number("steps", "step_" + std::to_string(step) + ":cnt"); }
    ALRewardItem paraseRewardItemAt(int step) const { return rewardAt("steps", "step_" + std::to_string(step)); }
    Text getGlobalParam(Text key) const { return text("global", key); }
    Text getTip() const { return getGlobalParam("tip"); }

    Text getStepInfoPageResName() const { return getPageResName("stepInfoPage"); }
    Text getRewardPageResName() const { return getPageResName("rewardPage"); }
    Text getShelfPageResName() const { return getPageResName("shelfPage"); }
    Text getBottlePageResName() const { return getPageResName("bottlePage"); }
    Text getDumpingPageResName() const { return getPageResName("dumpingPage"); }
    Text getTextPageResName() const { return getPageResName("textPage"); }
    int getShelfHeight() const { return number("resources", "stepInfoPage2.height"); }

    Text getBottleSkinName(int colour) const { return bottleText(colour, ":skin_name"); }
    Text getBottleResPng(int colour) const { return bottleText(colour, ":sp_bottle"); }
    Text getBottleResPlist(int colour) const { return bottleText(colour, ":plist"); }
    Text getBrokenResPng(int colour) const { return bottleText(colour, ":sp_broken"); }

private:
    Text bottleText(int colour, Text key) const { return text("resources", "bottles:" + std::to_string(colour) + key); }
};

class MagicUserData : public ALBaseUserData {
public:
    using ALBaseUserData::ALBaseUserData;
    void reset() override;

    int getStepIndex() const { return std::max(1, step.get()); } // Beyond the last step when all are done.
    void updateStepIndex(int index);

    // The attempts of the current step, oldest first. The last one is the shelf that the player is filling.
    ShelfHistory getOperateData() const;
    void saveOperateData(const ShelfHistory& history);
    Potions getCorrectSort() const;
    void saveCorrectSort(const Potions& order);
    Potions getContainColor() const; // The potions whose slots have not been found yet.
    void saveContainColor(const Potions& pool);

    bool getIsNewUser() const { return isNewUser; }
    void setIsNewUser(bool value) { isNewUser.set(value); }

    // The number of rows, then each row's length and values. Counts have 64 bits and values 32, all little-endian.
    static vestra::Data serializeVector(const ShelfHistory& history);
    static ShelfHistory deserializeVector(const vestra::Data& blob); // Empty when the blob is damaged.

private:
    Stored<int> step = roundField(".step.idx", 1);
    Stored<int> correctSort = roundField(".correctSort", 0);
    Stored<int> containColor = roundField(".containColor", 0);
    Stored<bool> isNewUser = keptField(".isNewUser", true);
};

}
