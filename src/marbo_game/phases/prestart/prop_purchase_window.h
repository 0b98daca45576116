// Sells one pre-level booster, for coins or for a video.
#pragma once

#include "platform/engine/object/callbacks.h"
#include "src/marbo_game/phases/prestart/prestart_delegate.h"
#include "src/marbo_game/phases/wallet_bars.h"

namespace z5 {

// Holds at most one window; each opening replaces the last and builds its handlers for the given
// booster. The coins are drawn by wallet, and the owner learns of a purchase through onBought.
class PropPurchaseWindow {
public:
    using Bought = std::function<void(PrestartPropType)>;

    PropPurchaseWindow(PrestartDelegate& delegate, Bought onBought) : delegate(delegate), onBought(std::move(onBought)) { }

    void open(vestra::Node* parent, PrestartPropType type);
    void updateCoinUI() { wallet.refresh(); }
    void close() { window.close(); }

private:
    void buyWithCoins(PrestartPropType type);
    void buyWithVideo(PrestartPropType type);

    PrestartDelegate& delegate;
    Bought onBought;
    WalletBars wallet { delegate };
    kivutils::ScriptScene window;
    // Not ended by close(), so that a reward can arrive after the window has gone.
    vestra::Lifetime lifetime;
};

}
