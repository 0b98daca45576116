// The piggy bank as its host sees it. The host pays out the coins when it is bought, in userWantToBuy().
#pragma once

#include "src/activity_lib/piggy_bank/piggy_bank_pages.h"

#include <optional>

namespace actlib {

class PiggyBankSystem : public vestra::Ref {
public:
    static PiggyBankSystem* create(const std::string& configPath); // Null for a missing or damaged file.
    explicit PiggyBankSystem(ALBaseConf::Document document);
    ~PiggyBankSystem() override { data->onEmptied = nullptr; }

    void setDelegate(PiggyBankDelegate* delegate); // Also activates the bank for a player who is past its level.
    bool isActive() const { return active; }
    void addEntry();
    void removeEntry();

    void levelFinished(int level, const std::string& kind, int count); // For won levels; `count` grows with the difficulty.
    void showEfxWhileCollectingRes(int coins, Done done);
    vestra::Vec2 getFlyCoinPos() const { return data->flyCoinPos; }

    const vestra::RefPtr<PBSystemData> data;

private:
    void activate();

    std::optional<PBCtlEntry> entry;
    bool active = false;
};

}
