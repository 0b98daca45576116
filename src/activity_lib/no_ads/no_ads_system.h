// The offer to remove the ads for good, with some coins on top: an entry, the offer itself, and a page that says thank you.
#pragma once

#include "platform/engine/object/callbacks.h"
#include "src/activity_lib/framework/saving/stored.h"
#include "src/activity_lib/pages/activity_page.h"

#include <map>

class SimpleNoAdsDelegate {
public:
    using Rewards = std::map<std::string, std::string>;

    virtual void onPurchase(std::function<void(bool bought)> result) = 0;
    // Pays before it returns. Only on the home page can the coins be seen flying.
    virtual void onGetReward(const Rewards& rewards, vestra::Vec2 from, bool onMain, actlib::Done done) = 0;
    virtual void onShowEntrance() = 0;
    virtual void onHiddenEntrance() = 0;
    virtual void onUnloadWindowRes() = 0;
    virtual void onPopupShow() = 0;

protected:
    ~SimpleNoAdsDelegate() = default;
};

class SimpleNoAdsSavedData : public actlib::SavedDocument {
public:
    SimpleNoAdsSavedData();

    bool purchased = false;
    int lastShowLevel = 0;
    int popupCount = 0;
    bool owesCoins = false; // From the purchase until the player has taken them.

private:
    void writeData() override;
};

struct SimpleNoAdsSystemNodes {
    vestra::Weak<vestra::Node> entryParent, popupParent;
};

class SimpleNoAdsSystem {
public:
    using Done = actlib::Done;

    explicit SimpleNoAdsSystem(SimpleNoAdsDelegate& delegate) : delegate(delegate) { }
    void setNodes(const SimpleNoAdsSystemNodes& given) { nodes = given; }
    void payOwedCoins(); // For the launch: the game may have been killed on the page that hands them out.

    bool isPurchasedOK() const { return saved.purchased; }
    int getNoAdLastShowLv() const { return saved.lastShowLevel; }
    void setNoAdLastShowLv(int level);
    int getNoAdsPopupTotalCount() const { return saved.popupCount; }

    void checkEntrance();
    void removeEntry();

    // `done` comes when the offer is declined or its coins are taken; at once when it is bought or showing already.
    void showPopViewOnMain(Done done) { showPopViewOnParent(nodes.popupParent.get(), std::move(done)); }
    void showPopViewOnParent(vestra::Node* parent, Done done);
    bool isShowing() const { return popup || successPage; }

    void showResult(vestra::Node* parent, const Done& done); // Records a completed purchase.

private:
    void dismissPopup();
    void payCoins(vestra::Vec2 from, bool onMain, const Done& done);

    SimpleNoAdsDelegate& delegate;
    SimpleNoAdsSystemNodes nodes;
    SimpleNoAdsSavedData saved;
    actlib::ScriptScene entry, popup, successPage;
    vestra::Weak<vestra::Node> coinAnchor;
    vestra::Lifetime lifetime;
};
