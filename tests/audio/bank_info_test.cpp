/*
 * Feeds RWBankInfo::parse one table: whole, then cut at every length, then with random bytes
 * replaced. The whole table shows how sections are tied together: a Notes cell names the events
 * that a group or parameter belongs to, and a switch or state names its group. The broken tables
 * check little more than that parsing comes back with a bank.
 */
#include "src/audio/bank_info.h"

#include <gmock/gmock.h>
#include <random>

using namespace testing;

namespace {

// Line ends, runs of tabs and the number of columns differ between rows, and the parser has to
// cope with the mixture.
const std::string table = "Event\tID\tName\t\t\tWwise Object Path\tNotes\r\n"
                          "\t4000000000\tPour\t\t\t\\Default\\Pour\t\r\n"
                          "\t8\tStep\r\n"
                          "\r\n"
                          "Switch Group\tID\tName\tPath\tNotes\n"
                          "\t20\tGround\t\\Ground\tStep,,Pour\n"
                          "\t21\tEmpty\t\\Empty\tStep\n"
                          "\n"
                          "Switch\tID\tName\tSwitch Group\n"
                          "\t30\tSand\tGround\n"
                          "\t31\tStone\tGround\n"
                          "\t32\tSand\tElsewhere\n"
                          "\n"
                          "Audio source\tID\tName\n"
                          "\t77\tfoot.wav\n"
                          "\n"
                          "State Group\tID\tName\tPath\tNotes\n"
                          "\t40\tTime\t\\Time\tPour\n"
                          "\n"
                          "State\tID\tName\tState Group\n"
                          "\t41\tNight\tTime\n"
                          "\n"
                          "Game Parameter\tID\tName\tPath\tNotes\n"
                          "\tx\tLevel\t\\Level\tPour\n";

TEST(BankInfo, readsSectionsAndTiesThemTogether)
{
    RWLogs logs;
    auto bank = RWBankInfo::parse("Board", table, logs);
    EXPECT_EQ(bank->fileName, "Board.bnk");
    ASSERT_EQ(bank->events.size(), 2u);
    const RWEventInfo& pour = bank->events.at("Pour");
    // Above 2147483647, so an id does not fit a signed 32-bit number.
    EXPECT_EQ(pour.id, 4000000000u);
    EXPECT_EQ(pour.volume, 100);
    EXPECT_THAT(pour.switchGroups, ElementsAre("Ground"));
    EXPECT_THAT(pour.stateGroups, ElementsAre("Time"));
    EXPECT_THAT(pour.parameters, ElementsAre("Level"));
    // The table has Ground before Empty, so the order of the rows is not kept here.
    EXPECT_THAT(bank->events.at("Step").switchGroups, ElementsAre("Empty", "Ground"));

    EXPECT_THAT(bank->switchGroups.at("Ground").members, ElementsAre("Sand", "Stone"));
    // The empty piece in "Step,,Pour" is dropped.
    EXPECT_THAT(bank->switchGroups.at("Ground").ownerEvents, ElementsAre("Step", "Pour"));
    EXPECT_EQ(bank->switches.at("Sand").groupName, "Ground"); // the first row stays
    EXPECT_EQ(bank->states.at("Night").groupName, "Time");
    EXPECT_EQ(bank->parameters.at("Level").id, 0u); // not a number

    // Row 21 has no switch that names it. The exact texts also show that the id "x" and the Audio
    // source section go unreported.
    EXPECT_EQ(logs.errors, "没有找到Empty(SwitchGroup)的Switch集\n");
    EXPECT_EQ(logs.warnings, "Board.txt中,Sand(Switch)命名重复,建议更改\n");
}

TEST(BankInfo, readsWhatItCanOfATableCutAnywhere)
{
    for (size_t length = 0; length < table.size(); ++length) {
        RWLogs logs;
        // One more than the two events of the whole table is allowed.
        EXPECT_LE(RWBankInfo::parse("Board", table.substr(0, length), logs)->events.size(), 3u);
    }
}

TEST(BankInfo, readsWhatItCanOfADamagedTable)
{
    std::mt19937 random(5);
    // The length is needed: without it the string would end at its leading zero byte and add
    // nothing.
    const std::string bytes = table + std::string("\0\xff%s", 4);
    for (int round = 0; round < 500; ++round) {
        std::string damaged = table;
        for (unsigned change = random() % 8 + 1; change > 0; --change)
            damaged[random() % damaged.size()] = bytes[random() % bytes.size()];
        RWLogs logs;
        EXPECT_EQ(RWBankInfo::parse("Board", damaged, logs)->bankName, "Board");
    }
}

}
