/*
 * Checks the parts of the player profile that these tests can reach with plain objects: the
 * picture table, the stored record, role names, level weights and callbacks that wait for an
 * answer. Each test builds what it needs from literals and shares nothing with the others, so
 * their order does not matter.
 */
#include "src/guild/profile/personal_data.h"
#include "src/guild/profile/personal_delegate_center.h"
#include "src/guild/profile/personal_server_link.h"

#include <climits>
#include <gmock/gmock.h>

namespace {

using namespace guild;
using Answer = PersonalSystemDataCallback;

TEST(ProfilePictures, anIndexOutsideTheTableGetsItsFirstPicture)
{
    // The first row names the columns. The avatar column starts with a fallback that does not
    // count, so its three entries give a count of 2 and index 1 means a1. In the frame column the
    // first entry counts too, so index 1 means f1. The last row may be a cell short.
    const PersonalData table({
        { "Frame", "Unknown", "Avatar", "ThemeLevel", "AvatarPlist" },
        { "f0", "x", "nobody", "l0", "faces.plist" },
        { "f1", "x", "a0", "l1", "ignored.plist" },
        { "", "x", "a1", "l2" },
    });
    EXPECT_EQ(table.avatarPlist, "faces.plist");
    EXPECT_EQ(table.avatarCount(), 2);
    EXPECT_EQ(table.personalAvatar(1), "a1");
    for (const int index : { unchosenAvatar, -1, 2, INT_MAX })
        EXPECT_EQ(table.personalAvatar(index), "nobody");
    EXPECT_EQ(table.personalFrame(1), "f1");
    EXPECT_EQ(table.personalFrame(2), "f0");
    EXPECT_EQ(table.personalThemeLevel(1), "l2");
    EXPECT_EQ(table.personalThemeLevel(5), "l1");
    EXPECT_EQ(table.personalThemeLevel(6), "l0");
    EXPECT_EQ(table.personalTheme(0), "");
    EXPECT_EQ(PersonalData(std::vector<std::vector<std::string>>()).generateRandomLooks(), PersonalUpdateAvatar());
}

TEST(ProfileConfig, keepsEveryFieldOfARecord)
{
    const PersonalPlayerData record { "Name", 1, 2, 1'615'000'000, 3, 4, 5, 6, 7, "id", 8, "guild", 2, "Guild", 9 };
    PersonalConfig config(record);
    EXPECT_EQ(config.convToGeneralData(), record);
    // 1,615,000,000 seconds after the start of 1970 is 6 March 2021, far enough from both ends of
    // the month that the time zone cannot change the result.
    EXPECT_EQ(config.playerRegisterMonth() + "/" + config.playerRegisterYear(), "03/2021");
}

TEST(ProfileConfig, namesRoles)
{
    EXPECT_EQ(PersonalConfig::guildMemberType(50), "副管理员");
    EXPECT_EQ(PersonalConfig::guildMemberType(3), "管理员");
    EXPECT_EQ(PersonalConfig::guildMemberType(-1), "未加入人员");
    EXPECT_EQ(PersonalConfig::guildMemberTypeInMsg(-1), "Member");
}

TEST(ProfileScore, hardLevelsCountMore)
{
    // Level, weighted total, weight of that level. The two numbers stay equal up to 31; level 36
    // comes to 38, two ahead, as its weight of 3 is two above 1.
    const int cases[][3] = { { 24, 24, 1 }, { 30, 30, 1 }, { 31, 31, 1 }, { 36, 38, 3 }, { 42, 50, 5 }, { 48, 58, 3 } };
    for (const auto& [level, total, weight] : cases) {
        EXPECT_EQ(weightedLevel(level), total) << level;
        EXPECT_EQ(levelWeight(level), weight) << level;
    }
}

TEST(ProfileAnswers, aCallbackRunsOnceAndMayAskAgain)
{
    PersonalDelegateCenter center;
    std::vector<int> heard;
    center.await({ Answer::UpdateName }, { .onFail = [&](int code) {
        heard.push_back(code);
        // This asks again while the first callback is still running, so the center has to let go
        // of the old entry without losing the new one.
        center.await({ Answer::UpdateName }, { [&] { heard.push_back(0); } });
    } });
    // Codes 1 and 2 match nothing that is awaited. Code 3 runs onFail, the first success then adds
    // 0, and the second success finds nobody waiting.
    center.onFail({ 7 }, 1);
    center.onFail({ Answer::UpdateAvatar }, 2);
    center.onFail({ Answer::UpdateName }, 3);
    center.onCallback({ Answer::UpdateName });
    center.onCallback({ Answer::UpdateName });
    EXPECT_THAT(heard, testing::ElementsAre(3, 0));
}

}
