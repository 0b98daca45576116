// The team gift offer: three packs, each with goods for the buyer and unlimited lives for every member of the guild.
#pragma once

#include "src/guild/team_gift/gift_reports.h"
#include "src/guild/team_gift/team_gift_icon_view.h"
#include "src/guild/team_gift/team_gift_view_ui.h"

#include <set>

namespace guild {

class DataManager;
class NetWorkCenter;

class TeamGiftController {
public:
    static TeamGiftController* getInstance();
    TeamGiftController(DataManager& data, NetWorkCenter& centre);

    void setDelegate(GuildSystemDelegate* newDelegate) { delegate = newDelegate; }
    static std::set<std::string> getImageRes() { return { "guild_giftoffer_ui.plist", "guild_team_ui.plist" }; }

    // --- The entry. It shows while the server's offer runs and the player is in a guild. ------------------------------------
    void showTeamGiftIcon(vestra::Node* parent, vestra::Node* popupParent);
    void updateIcon(); // Asks for the offer.
    void setShowIcon(bool isShown);
    bool isShowButton() const { return iconShown; }

    // --- Buying -------------------------------------------------------------------------------------------------------
    void showTeamGiftView(vestra::Node* parent) { view._createZappet(parent); }
    Gift getGiftData(GIFT_TYPE grade) const { return giftData.getGift(grade); }
    void buyGift(GIFT_TYPE grade) const;
    std::string getGiftId(const std::string& productId) const; // The server's id of the package; empty if it is not known.
    void onSuccessPurchase(const std::string& productId);

    // --- For the views ------------------------------------------------------------------------------------------------
    int64_t secondsLeft() const;
    int guildLogoId() const;
    GuildSystemDelegate& game() const;

private:
    void offerIsKnown();
    void takePackages();

    DataManager& data;
    NetWorkCenter& centre;
    vestra::Watched<GuildSystemDelegate> delegate;
    TeamGiftData giftData;
    GiftReports reports;
    std::map<std::string, std::string> packageIds; // By product id.
    bool iconShown = false;
    TeamGiftIconView icon { *this };
    TeamGiftViewUI view { *this };
    ResultListeners listeners;
};

}
