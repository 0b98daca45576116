// The ladder's window: the next three steps as boards side by side. When the first is claimed, the others move up.
#pragma once

#include "src/activity_lib/endless_energy/endless_energy_system.h"

#include <array>

namespace actlib {

class EndlessEnergyUI : public ActivityPage {
public:
    explicit EndlessEnergyUI(EndlessEnergySystem* system) : system(system) { }
    void showAt(vestra::Node* parent, Done closed);

private:
    static constexpr size_t boardCount = 3;

    struct Board {
        vestra::Weak<vestra::Node> carrier; // It is moved in place of the scene, whose timelines stop its actions.
        ScriptScene scene {};
    };

    Board makeBoard(size_t slot);
    void showItem(vestra::Node* holder, const Item& item);

    void onBuy();
    void showClaim(const EndlessEnergyModel::ItemCfg& step);
    void floatRewards(const std::vector<Item>& items);
    void moveBoardsUp();
    void onClose();

    const vestra::Weak<EndlessEnergySystem> system;
    Done windowCloseFunc;
    std::array<vestra::Weak<vestra::Node>, boardCount> holders;
    std::array<Board, boardCount> boards;
    ScriptScene endTip;
    bool isClaiming = false; // From the tap until the next board is unlocked.
};

}
