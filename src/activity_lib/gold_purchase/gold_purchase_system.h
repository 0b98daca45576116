// A heap of coins at a discount, for a limited time: an entry with a countdown, and the popup that sells it.
#pragma once

#include "platform/engine/object/callbacks.h"
#include "src/activity_lib/gold_purchase/gold_offer.h"
#include "src/activity_lib/pages/activity_page.h"
#include "src/activity_lib/pages/countdown_label.h"

class GoldPurchaseDelegate {
public:
    virtual void onPurchase(std::function<void(bool bought)> done) = 0;
    virtual void onShowEntrance() = 0;
    virtual void onHiddeEntrance() = 0;
    virtual void onReleaseWindowRes() = 0;
    virtual bool canActive() = 0; // The host's own rules.
    virtual void showRewardsView(const std::map<std::string, int>& rewards, vestra::Vec2 from) = 0; // Pays before it returns.
    virtual int getLevelID() = 0;

protected:
    ~GoldPurchaseDelegate() = default;
};

struct GoldPurchaseSystemNodes {
    vestra::Weak<vestra::Node> entryParent, windowParent;
};

class GoldPurchaseSystem {
public:
    GoldPurchaseSystem(GoldOffer offer, GoldPurchaseDelegate& delegate) : offer(std::move(offer)), delegate(delegate) { }
    void setNodes(const GoldPurchaseSystemNodes& given) { nodes = given; }

    bool isActive() const; // Whether the offer can be had now.
    int getOtherPurchaseItemIntervalDays() const { return offer.otherIntervalDays; }
    void checkAndSetActivityTime(); // Shows the entry with the end of the present window, or removes it.
    void removeEntry();

    void showPurchaseWindow();
    bool isShowing() const { return static_cast<bool>(popup); }

private:
    using Countdown = vestra::RefPtr<CountdownLabel>;

    void createEntryButton();
    Countdown countDownIn(vestra::Node* label, const actlib::Done& finished) const;
    void handlePurchase();
    void closePurchaseWindow();

    const GoldOffer offer;
    GoldPurchaseDelegate& delegate;
    GoldPurchaseSystemNodes nodes;
    GoldOffer::Window window;
    actlib::ScriptScene entry, popup;
    Countdown entryCountdown, windowCountdown;
    vestra::Weak<vestra::Node> rewardsNode;
    bool purchasing = false;
    vestra::Lifetime lifetime;
};
