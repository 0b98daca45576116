// What all screens of the card collection work with, and the base that they share.
#pragma once

#include "src/activity_lib/cards/model/merge_card_data_model.h"
#include "src/activity_lib/cards/parts/single_card.h"
#include "src/activity_lib/pages/activity_page.h"

namespace actlib {

// The collection reaches the game only through this.
class MergeCardDelegate {
public:
    using Items = std::vector<std::pair<std::string, int>>;

    virtual ~MergeCardDelegate() = default;
    virtual void showRewardInfo(const std::string& name) = 0;
    virtual void distributeCardReward(const Items& items, Done done) = 0; // Packs among them may be opened inside the call.
    virtual std::pair<std::string, std::string> getPropPlistAndPic(const std::string& name) = 0;
    virtual int getRemainingTime() = 0;
    virtual void jumpToCardPage() = 0;
};

inline constexpr char cardViewedEvent[] = "event_card_viewed", albumChangedEvent[] = "event_refresh_album_viewed";

struct CardContext {
    CardContext(const MergeCardCfgFile& files, MergeCardDelegate& delegate);

    void give(const MergeCardRewards& rewards, Done done);
    void announceChange() const;
    std::string nameOf(const MergeCardGroup& group) const;
    std::string text(const std::string& key) const;

    bool isAnyScreenOpen() const;
    void closeAllScreens();

    MergeCardDelegate& delegate;
    MergeCardUserData userData;
    MergeCardDataModel model;
    MergeCardCache cache { userData };
    std::function<void(Done done)> showWhatIsDue; // Rewards, waiting packs and new wild cards, one after another.
    std::vector<vestra::Weak<ActivityPage>> screens;
};

class CardScreen : public ActivityPage {
public:
    explicit CardScreen(CardContext& cards);

    void leave(const Done& next); // Closes the screen and goes on.
    void showCountdown(float interval); // Keeps "P-倒计时" up to date.

protected:
    CardContext& cards;
};

}
