// The info table that lies beside each sound bank: which events, switches, states and parameters it has, and which events
// they drive (their owner events).
//
// A section is a header line, rows with cells between tabs, and a blank line. Sections of other kinds are passed over.
#pragma once

#include "src/audio/rw_types.h"

#include <memory>
#include <set>
#include <string_view>
#include <unordered_map>

struct RWEventInfo {
    std::set<std::string> switchGroups, stateGroups, parameters; // that list the event as an owner
    std::string name;
    uint32_t id = 0;
    int volume = 100; // percent
    std::string bankName;
};

struct RWGroupInfo {
    uint32_t id = 0;
    std::string name;
    std::set<std::string> members; // its switches or states
    std::vector<std::string> ownerEvents;
};

struct RWMemberInfo {
    uint32_t id = 0;
    std::string name;
    std::string groupName;
};

struct RWParamInfo {
    uint32_t id = 0;
    std::string name;
    std::vector<std::string> ownerEvents;
};

using RWSwitchGroupInfo = RWGroupInfo;
using RWStateGroupInfo = RWGroupInfo;
using RWSwitchInfo = RWMemberInfo;
using RWStateInfo = RWMemberInfo;

struct RWBankInfo {
    template <typename Info> using Named = std::unordered_map<std::string, Info>;

    std::string bankName, fileName;
    Named<RWEventInfo> events;
    Named<RWStateGroupInfo> stateGroups;
    Named<RWSwitchGroupInfo> switchGroups;
    Named<RWSwitchInfo> switches;
    Named<RWStateInfo> states;
    Named<RWParamInfo> parameters;

    static std::shared_ptr<RWBankInfo> parse(const std::string& bankName, std::string_view text, RWLogs& logs);
};
