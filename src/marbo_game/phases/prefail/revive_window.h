// A window that offers a revive for coins or for a video. Its owner decides what the buttons do.
#pragma once

#include "src/marbo_game/phases/prefail/prefail_delegate.h"
#include "src/marbo_game/phases/wallet_bars.h"

namespace z5 {

enum class FailReason { unknown, noSpace, noSpaceInDropMode, noTime };

struct ReviveOffer {
    static constexpr int price = 900;
    static constexpr int timeBonus = 30;

    FailReason failReason = FailReason::unknown;
    int reviveMask = 0; // The board tells which ways back it has.

    bool forCoins() const { return reviveMask & z5GameOverParams::canAddBottle; }
    bool forFree() const { return reviveMask & z5GameOverParams::canOpenAdBottle; }
    bool isBoardFull() const { return failReason != FailReason::noTime && !forCoins() && !forFree(); }
};

class ReviveWindow {
public:
    ReviveWindow(PrefailDelegate& delegate, const char* countdownKey) : delegate(delegate), countdownKey(countdownKey) { }

    void open(vestra::Node* parent, const std::string& file, const ReviveOffer& offer, kivutils::ScriptTable buttons);
    bool isOpen() const { return static_cast<bool>(window); }
    void updateCoinUI() { wallet.refresh(); }
    void close();

private:
    void fadeWhileHeld(vestra::Node* button);

    PrefailDelegate& delegate;
    const char* countdownKey;
    WalletBars wallet { delegate };
    kivutils::ScriptScene window;
};

}
