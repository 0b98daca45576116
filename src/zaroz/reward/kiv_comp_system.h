// Shows the player what he has won, lets him take it, and flies it to its counters. One screen at a time.
//
// Each of the host's three callbacks is called at most once. The end callback is always called, however the screen closes,
// and any rewards that have not been granted yet are granted then.
#pragma once

#include "platform/engine/object/callbacks.h"
#include "platform/engine/scene/node.h"
#include "src/zaroz/reward/collect_loader.h"

#include <memory>

// The interface through which the reward screens reach the game.
class KivCompSystemDelegate : public vestra::Watchable {
public:
    virtual std::string getVideoAdPageNameByType(int type) = 0;
    virtual bool isHaveVideoAD(const std::string& page) = 0;
    virtual void showVideoAD(
        const std::string& page, const std::function<void()>& onReward, const std::function<void()>& onClosed)
        = 0;
    virtual bool hasPaid() = 0;
    virtual void trackRewardedAdOpportunity() = 0;

protected:
    ~KivCompSystemDelegate() = default;
};

struct KivCompSystemParam {
    KivCompSystemDelegate* delegate = nullptr; // not kept alive
};

class KivCompSystem {
public:
    using Item = kivcomps::CollectRewardItem_st;
    static KivCompSystem* getInstance();

    bool setUp(const KivCompSystemParam& param); // true when it has loaded the table of props
    // Whether paying players, too, are offered a video for twice as much; the project installs it.
    static inline std::function<bool()> isStarTreasureDoubleClaimEnabled = [] { return false; };

    // --- What there is to show ------------------------------------------------------------------------------------------------
    Item genCoinsReward(int count, const std::string& iconName, const std::string& plistName, const vestra::Vec2& endPos);
    Item genPropsReward(
        int count, bool isLimited, const std::string& iconName, const std::string& plistName, const vestra::Vec2& endPos);

    // The kinds are 1 (after a level), 2 (stars) and 3 (daily tasks). Further requests are silently dropped until the current
    // screen's coins have arrived. Without a parent, the screen is added to the running scene.
    void showRewardCollectAni(vestra::Node* parent, int kind, const std::vector<Item>& items,
        std::function<void(int multiplier)> claimed, std::function<void()> coinsCollected, std::function<void()> allCollected);
    bool isShowingReward() const { return isShowing; }

    // --- For the screen -------------------------------------------------------------------------------------------------------
    void CollectRewardEndCallBack(kivcomps::CollectMess mess, const kivcomps::PropRewardData& data);
    void claim(int multiplier);
    KivCompSystemDelegate* getDelegate() const { return delegate; }
    const std::string& getVideoAdPageName() const { return videoAdPageName; }

private:
    std::string chooseScene(int kind, kivcomps::CollectTaskSet_st& set);
    void tellCoinsCollected();
    void finish(); // the player has everything
    void removeScreen();

    std::function<void(int)> claimCallback; // each is empty once called
    std::function<void()> coinsCollectedCallback, allCollectedCallback;
    std::string videoAdPageName;
    std::shared_ptr<kivcomps::CollectLoader> loader;
    vestra::RefPtr<vestra::Node> layerNode;
    int nextPropOrder = 2;
    int screenNumber = 0;
    bool isShowing = false;
    vestra::Watched<KivCompSystemDelegate> delegate;
    vestra::Lifetime lifetime;
};
