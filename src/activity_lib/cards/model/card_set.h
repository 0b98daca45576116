// The cards of a season, their groups, packs and rewards, as the configuration files describe them.
#pragma once

#include <array>
#include <map>
#include <string>
#include <vector>

namespace actlib {

inline constexpr int cardsInGroup = 9, mostStars = 5;

struct MergeCardCfgFile {
    std::string season, groups, cards, packs, newCardLimits, activityLanguage, groupAndCardLanguage, userData;
};

struct MergeCardReward {
    std::string name;
    int count = 0;
    bool showsNumber = true, showsTips = false;
};
using MergeCardRewards = std::vector<MergeCardReward>;

struct MergeCard {
    int id = 0; // Its place in the group, from 1.
    int groupId = 0;
    std::string name; // In the player's language.
    int stars = 0;
    std::string picture, countSheet, countBackground, background;
    int stage = 0; // Packs hold it from this draw stage on.
    int weight = 0;
};

struct MergeCardGroup {
    int id = 0;
    std::string nameKey;
    std::string sheet, avatar, nameFont, namePlateSheet, namePlate;
    std::string detailBackground, detailTitleSheet, detailTitle, exchangeSheet, exchangeAvatar;
    int cardTotal = 0;
    MergeCardRewards rewards;
    std::vector<MergeCard> cards;
};

struct MergeCardPackage {
    enum PackageType { oneStar, twoStars, threeStars, fourStars, gradeCount };

    int cardCount = 0;
    std::array<int, mostStars> starWeights {};
    int leastStarsOfLast = 1;
    std::string picture;
};

struct StarStoreChest {
    int price = 0;
    MergeCardRewards rewards;
};

struct CardSeasonCfg {
    int days = 0;
    int cardsForUpgradeHint = 0;
    MergeCardRewards firstAlbumRewards, laterAlbumRewards;
};

struct CardSet {
    // A set that the screens could not show is logged and comes back empty.
    static CardSet read(const MergeCardCfgFile& files);
    bool empty() const { return groups.empty(); }

    CardSeasonCfg season;
    std::map<int, MergeCardGroup> groups; // The ids run from 1 without a gap.
    std::vector<MergeCardPackage> packs; // By grade.
    std::vector<StarStoreChest> chests;
    std::map<int, int> duplicateLimits; // By stars: after so many duplicates in a row the next card is new.
    std::string activityLanguage, groupAndCardLanguage;
};

}
