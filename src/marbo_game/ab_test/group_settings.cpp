// What each group plays with.

#include "src/marbo_game/ab_test/kiv_ab_test.h"

#include <algorithm>
#include <initializer_list>

namespace z5 {

namespace {

// Both constructors convert implicitly, so a plain number in a list stands for one group. The list
// { 29, 36 } therefore means just those two groups, and the ones between them come in only with
// range(29, 36).
struct GroupRange {
    constexpr GroupRange(int only) : first(only), last(only) { }
    constexpr GroupRange(int first, int last) : first(first), last(last) { }
    int first, last;
};
using Groups = std::initializer_list<GroupRange>;
constexpr GroupRange range(int first, int last) { return { first, last }; } // Both ends are included.
// It covers the whole of 1 to 90, also the groups that have a row of their own, so a row with it
// must come last in its table. A group such as -1 or 91 is not in it and gets the fallback of
// answerFor.
constexpr GroupRange allOthers = range(1, KivABTest::lastGroup);

bool isAmong(int group, Groups groups)
{
    return std::ranges::any_of(groups, [group](GroupRange range) { return range.first <= group && group <= range.last; });
}

// The list in a row refers to its elements without owning them. The tables here are written inside
// the call that reads them, so the elements live until the answer has been returned; a row copied
// out and kept longer would refer to elements that are gone.
template <typename Value> struct GroupRow {
    Value value;
    Groups groups;
};
template <typename Value> using GroupTable = std::initializer_list<GroupRow<Value>>;

// The first row that has the group gives the answer.
template <typename Value> Value answerFor(int group, GroupTable<Value> rows, Value outside)
{
    // For group 29, getUIVersion passes the rows of 5, 17, 24 and 27 and stops at the one with 29
    // and 36, so the answer is 7 and the allOthers row is not reached. Group 30 gets as far as
    // that last row and has 1.
    const auto row = std::ranges::find_if(rows, [group](const auto& entry) { return isAmong(group, entry.groups); });
    return row == rows.end() ? outside : row->value;
}

// The 0 for a group without a row is also a real answer in some tables, so the number alone does
// not tell the two cases apart.
int numberFor(int group, GroupTable<int> rows) { return answerFor(group, rows, 0); }
std::string textFor(int group, GroupTable<const char*> rows) { return answerFor(group, rows, "0"); }

}

// Group 1 is in both rows and gets 0 because its own row comes first.
int KivABTest::getPlayMode() const { return numberFor(group, { { 0, { 1 } }, { 1, { allOthers } } }); }

int KivABTest::getUIVersion() const
{
    return numberFor(group,
        {
            { 2, { 5 } },
            { 3, { 17 } },
            { 4, { 24 } },
            { 5, { 27 } },
            { 7, { 29, 36 } },
            { 8, { 44, 52, 62 } },
            { 9, { 63 } },
            { 1, { allOthers } },
        });
}

int KivABTest::enterAnimationVersion() const
{
    return numberFor(group, { { 2, { 10, 17, 29, 36, 44, 52 } }, { 1, { allOthers } } });
}

int KivABTest::getTemplateType() const
{
    // The groups with 2, which are 29, 36 and 44, are the ones for which isPlayedWithLives gives
    // false.
    return numberFor(group, { { 1, { 23, 39 } }, { 2, { 29, 36, 44 } }, { 0, { allOthers } } });
}

int KivABTest::getTutorialLevelNum() const { return numberFor(group, { { 4, { 1 } }, { 1, { allOthers } } }); }

int KivABTest::getSucceedPageType() const
{
    return numberFor(group,
        {
            { 1, { 23 } },
            { 2, { 29, 36, 44, 53, 60, range(70, 90) } },
            { 3, { 39 } },
            { 0, { allOthers } },
        });
}

int KivABTest::getDailyTaskVersion() const { return numberFor(group, { { 2, { 67 } }, { 1, { allOthers } } }); }

std::string KivABTest::getLevelConfigDirectory() const
{
    // No allOthers row catches what is left here. Each group from 1 to 90 stands in exactly one
    // row, so a group that is taken out of its list and put in no other gets "0" as its directory.
    // Group 90 shares a row with 58, apart from 70 to 89.
    return textFor(group,
        {
            { "Origin", { 1 } },
            { "KIV", { range(2, 3) } },
            { "KIV1", { range(4, 5), range(7, 12), 14, range(17, 21), range(23, 27), 29, 36, 39, 41, 51 } },
            { "KIV2", { 6 } },
            { "KIV3", { 13 } },
            { "KIV1-fc", { 15 } },
            { "KIV2-fc", { 16 } },
            { "KIV1-reset", { 22 } },
            { "Complicated", { 28 } },
            { "KIV1_1", { 30 } },
            { "KIV1_2", { 31 } },
            { "KIV1_3", { 32 } },
            { "KIV1_4", { 33 } },
            { "KIV1_5", { 34 } },
            { "KIV1_6", { 35 } },
            { "KIV1_2_1", { 37 } },
            { "KIV1_2_2",
                { 38, 40, range(43, 44), range(52, 53), range(55, 56), 60, range(62, 63), range(67, 68), range(70, 89) } },
            { "KIV1_7", { 42 } },
            { "KIV1-reset-1", { 45 } },
            { "KIV1-reset-2", { 46 } },
            { "KIV1_10", { 47 } },
            { "KIV1_8", { 48 } },
            { "KIV1_9", { 49 } },
            { "KIV1_2_2_1", { 50 } },
            { "KIV1_11", { 54 } },
            { "KIV1-reset-1-1", { 57 } },
            { "KIV1-reset-1-2", { 58, 90 } },
            { "KIV1_2_2_2", { 59 } },
            { "KIV1_12", { 61 } },
            { "KIV1_2_2_3", { 64 } },
            { "KIV1_2_2_4", { 65 } },
            { "KIV1_2_2_5", { 66 } },
            { "KIV1_2_2_6", { 69 } },
        });
}

std::string KivABTest::getColorConfigFileName() const
{
    // These rows also cover 1 to 90 once each. The long row has gaps at 7, 15, 16, 29, 32 to 36
    // and 44; a range widened over a gap would take that group from its own row, which comes
    // later.
    return textFor(group,
        {
            { "颜色配置.csv", { 1 } },
            { "颜色配置-kiv.csv", { range(2, 6), range(8, 14), range(17, 28), range(30, 31), range(37, 43), range(45, 90) } },
            { "颜色配置-kiv1.csv", { 7 } },
            { "颜色配置-kiv_防止抄袭.csv", { range(15, 16) } },
            { "颜色配置-kiv1_29分组csv.csv", { 29, 36, 44 } },
            { "32-35颜色配置.csv", { range(32, 35) } },
        });
}

std::string KivABTest::getWaterConfigFileName() const
{
    return textFor(group, { { "水配置G组.json", { 44, 52, 62 } }, { "水配置.json", { allOthers } } });
}

std::string KivABTest::getTutorialConfigFileName() const
{
    return textFor(group,
        { { "新手指引配置-kiv.json", { range(1, 29), range(32, 36), 39, range(41, 42), range(45, 49), 51, 54 } },
            { "新手指引配置-kiv1_1.json", { 30 } },
            { "新手指引配置-kiv1_2.json", { 31, range(37, 38), 40, range(43, 44), 50, range(52, 53), range(55, 90) } } });
}

// The phrases are themselves the values that updateCoreGameConfigWhenGroupChanged hands on, so
// rewording one changes what the receiver gets.
std::string KivABTest::getHowToEnterNextLevel() const
{
    return textFor(group,
        {
            { "返回主界面",
                { range(1, 22), range(24, 28), range(30, 35), range(37, 38), range(40, 43), range(45, 52), range(54, 59),
                    range(61, 69) } },
            { "20关后直接进入下一关", { 23 } },
            { "直接进入下一关", { 29, 36, 39, 44, 53, range(70, 90) } },
            { "有活动奖励物返回", { 60 } },
        });
}

std::string KivABTest::getPackageBagConfigFileName() const
{
    return textFor(group, { { "无", { 1 } }, { "3普通袋.json", { 55 } }, { "2普通袋+2广告袋.json", { allOthers } } });
}

bool KivABTest::isBannerADEnabled() const { return isAmong(group, { 1, range(4, 10), range(12, 14), 16, 21 }); }
bool KivABTest::isPourOptimize() const
{
    return isAmong(group, { 25, 28, range(30, 31), range(37, 38), 40, 43, 50, 53, range(55, 61), range(63, 90) });
}
bool KivABTest::isSucceedPageADEnable() const
{
    return isAmong(group, { range(1, 35), range(37, 52), range(54, 59), range(61, 69) });
}
bool KivABTest::isNewADBottleClickArea() const { return isAmong(group, { 43, 53, 60, range(70, 90) }); }
bool KivABTest::isOnresumeADEnabled() const { return isAmong(group, { range(1, 19), range(21, 90) }); }
// The two groups left out, 53 and 90, are the ones that isCoinBottleEnabled names.
bool KivABTest::isStarTreasureDoubleClaimEnabled() const { return isAmong(group, { range(1, 52), range(54, 89) }); }
bool KivABTest::isMusicEnabled() const { return isAmong(group, { 1, 2 }); }
bool KivABTest::isClickVibration() const { return isAmong(group, { 18, 29, 36, 44 }); }
bool KivABTest::isUseReliveBoard() const { return isAmong(group, { 1, 12, 19, 21 }); }
bool KivABTest::isNotMatchUp() const { return isAmong(group, { 14, 26, 29, 36, 44, 51, 52 }); }
bool KivABTest::isSevenByFourAddStrategy() const { return isAmong(group, { 21 }); }
bool KivABTest::isCoinBottleEnabled() const { return isAmong(group, { 53, 90 }); }
bool KivABTest::isComboEnabled() const { return isAmong(group, { 8, 9 }); }
// Group 9 is in isComboEnabled as well. Group 8 has combos without this switch, so ComboStash
// opens the silent word scene for it and plays the sound itself.
bool KivABTest::isComboAudioEnabled() const { return isAmong(group, { 9 }); }
bool KivABTest::isNotificationEnabled() const { return isAmong(group, { 40 }); }
bool KivABTest::isEnterDirectly() const { return isAmong(group, { 51 }); }
bool KivABTest::isContinueWndEnable() const { return isAmong(group, { 56, 90 }); }

}
