// The steps of the weekend ladder, and how far the player has climbed it in this round.
#pragma once

#include "src/activity_lib/framework/activity_utils.h"
#include "src/activity_lib/framework/saving/message_file.h"

#include <map>
#include <memory>

namespace EndlessEnergyUserDataProto {
class EnergylessEnergyUserData;
}

namespace actlib {

struct Item {
    std::string name;
    int count = 0;
    bool showCount = false;
    bool clickable = false; // It has a button that explains it.
};

class EndlessEnergyModel {
public:
    struct ItemCfg {
        int level = 0;
        bool isFree = false;
        double price = 0;
        std::string priceText, productId;
        std::vector<Item> items;
    };

    bool loadConfigFile(const std::string& file); // Replaces the steps. A bad file leaves none, and a line in the log.
    bool hasSteps() const { return !stepTable.empty(); }
    int getActiveLv() const { return activeLv; }
    int getMaxLevel() const { return hasSteps() ? stepTable.rbegin()->first : 0; }
    const ItemCfg& getItemCfg(int level) const; // An empty step, which is not free, for a level that the file lacks.
    const ItemCfg& _getItemByLevelIndex(int number) const; // The same, but steps 14 to 17 repeat for ever.
    const ItemCfg& getExtraItemCfg() const { return extraItemCfg; }

private:
    int activeLv = 0;
    std::map<int, ItemCfg> stepTable;
    ItemCfg extraItemCfg;
};

// Every change is written to the save file at once.
class EndlessEnergyUserData {
public:
    EndlessEnergyUserData();
    ~EndlessEnergyUserData();

    int getUserLevel() const; // The number of claimed steps.
    void setUserLevel(int level);
    Stamp getRoundEndTime() const;
    void setRoundEndTime(Stamp end); // The steps stay.
    void startRound(Stamp end);
    void clearUserData() { startRound(0); }

private:
    const std::unique_ptr<EndlessEnergyUserDataProto::EnergylessEnergyUserData> message;
    MessageFile file;
};

}
