/*
 * Turns the text of a bank's info table into maps looked up by name. Rows first cuts the text into
 * typed rows without links between them. Only when the whole text is read does parse join them:
 * groups gather the members that name them, and events collect the groups and parameters that list
 * them as owners. Sections may therefore stand in any order. Problems with names are logged and
 * don't stop the parse, which returns a table even for empty text.
 */
#include "src/audio/bank_info.h"

#include "platform/engine/object/log.h"
#include "src/audio/rw_tools.h"
#include "src/kiv_core/text.h"

#include <algorithm>
#include <charconv>
#include <iterator>
#include <map>
#include <sstream>

namespace {

enum class RWTitleType { None, Event, SwitchGroup, Switch, StateGroup, State, Parameter };

using Words = std::vector<std::string>;

// A cell past the end reads as empty, so a short row gives blank fields instead of an access out
// of range.
std::string at(const Words& words, size_t index) { return index < words.size() ? words[index] : std::string(); }

// Reads the leading digits: "12ab" gives 12. A word that starts with no digit, or a number too big
// for 32 bits, gives 0, since from_chars then leaves value as it was.
uint32_t number(const std::string& word)
{
    uint32_t value = 0;
    std::from_chars(word.data(), word.data() + word.size(), value);
    return value;
}

Words wordsOf(const std::string& line)
{
    std::istringstream stream(line);
    return { std::istream_iterator<std::string>(stream), {} };
}

// It takes two words to tell a header, as "Switch Group" and "Switch ID" share the first.
RWTitleType titleOf(const std::string& line)
{
    static const std::map<std::pair<std::string, std::string>, RWTitleType> titles {
        { { "Event", "ID" }, RWTitleType::Event },
        { { "Switch", "Group" }, RWTitleType::SwitchGroup },
        { { "Switch", "ID" }, RWTitleType::Switch },
        { { "State", "Group" }, RWTitleType::StateGroup },
        { { "State", "ID" }, RWTitleType::State },
        { { "Game", "Parameter" }, RWTitleType::Parameter },
    };
    Words words = wordsOf(line);
    auto title = titles.find({ at(words, 0), at(words, 1) });
    return title == titles.end() ? RWTitleType::None : title->second;
}

// The rows in file order, before they know each other.
struct Rows {
    std::vector<std::pair<uint32_t, std::string>> events;
    std::vector<RWGroupInfo> switchGroups, stateGroups;
    std::vector<RWMemberInfo> switches, states;
    std::vector<RWParamInfo> parameters;

    explicit Rows(std::string_view text)
    {
        auto title = RWTitleType::None;
        std::istringstream lines { std::string(text) };
        for (std::string line; std::getline(lines, line);) {
            // The blank line ends a section; without it the next header would be read as a row. In
            // a section of unknown kind title stays None, so each of its rows is tried as a header
            // too.
            if (kivcore::trim(line).empty())
                title = RWTitleType::None;
            else if (title == RWTitleType::None)
                title = titleOf(line);
            else
                add(title, line);
        }
    }

private:
    void add(RWTitleType title, const std::string& line)
    {
        switch (title) {
        case RWTitleType::Event: {
            Words words = wordsOf(line);
            events.emplace_back(number(at(words, 0)), at(words, 1));
            break;
        }
        case RWTitleType::SwitchGroup: switchGroups.push_back(group(line)); break;
        case RWTitleType::StateGroup: stateGroups.push_back(group(line)); break;
        case RWTitleType::Switch: switches.push_back(member(line)); break;
        case RWTitleType::State: states.push_back(member(line)); break;
        case RWTitleType::Parameter: {
            RWGroupInfo like = group(line);
            parameters.push_back({ like.id, like.name, like.ownerEvents });
            break;
        }
        case RWTitleType::None: break;
        }
    }

    static RWGroupInfo group(const std::string& line)
    {
        // Cells are cut at tabs here, so a name may contain spaces. Cell 0 is the ID, cell 1 the
        // name and cell 3 the owner events between commas; cell 2 is not used.
        constexpr size_t notes = 3;
        Words cells, owners;
        rw::RWTools::splitString(line, '\t', cells);
        rw::RWTools::splitString(at(cells, notes), ',', owners);
        return { number(at(cells, 0)), at(cells, 1), {}, owners };
    }

    static RWMemberInfo member(const std::string& line)
    {
        Words words = wordsOf(line);
        // "7 Walk Steps" gives ID 7, name Walk and group Steps.
        return { number(at(words, 0)), at(words, 1), at(words, 2) };
    }
};

// Switches with their groups, or states with theirs: the two differ in the messages alone.
struct GroupTable {
    // References, not copies: the Rows behind them must outlive the table.
    const std::vector<RWGroupInfo>& groups;
    const std::vector<RWMemberInfo>& members;
    const char* emptyGroup;
    const char* repeatedMember;
};

void enterGroups(const GroupTable& table, RWBankInfo::Named<RWGroupInfo>& groups, RWLogs& logs)
{
    for (RWGroupInfo group : table.groups) {
        for (const RWMemberInfo& member : table.members) {
            if (member.groupName == group.name)
                group.members.insert(member.name);
        }
        if (group.members.empty())
            logs.error(vestra::format(table.emptyGroup, group.name.c_str()));
        // When a group name comes twice the last row wins, while enterMembers keeps the first.
        groups[group.name] = group;
    }
}

void enterMembers(const GroupTable& table, const std::string& bankName, RWBankInfo::Named<RWMemberInfo>& members, RWLogs& logs)
{
    for (const RWMemberInfo& member : table.members) {
        // Names are unique in the whole map, not per group. With On in both Light and Door, each
        // group lists On, but this map keeps only the row read first and warns of the second.
        if (!members.try_emplace(member.name, member).second)
            logs.warn(vestra::format(table.repeatedMember, bankName.c_str(), member.name.c_str()));
    }
}

// Serves groups and parameters alike, as both have a name and ownerEvents. The event must equal an
// owner exactly.
template <typename Info> std::set<std::string> ownedBy(const std::string& event, const std::vector<Info>& infos)
{
    std::set<std::string> names;
    for (const Info& info : infos) {
        if (std::ranges::find(info.ownerEvents, event) != info.ownerEvents.end())
            names.insert(info.name);
    }
    return names;
}

}

std::shared_ptr<RWBankInfo> RWBankInfo::parse(const std::string& bankName, std::string_view text, RWLogs& logs)
{
    const Rows rows(text);
    const GroupTable switchTable { rows.switchGroups, rows.switches, "没有找到%s(SwitchGroup)的Switch集",
        "%s.txt中,%s(Switch)命名重复,建议更改" };
    const GroupTable stateTable { rows.stateGroups, rows.states, "没有找到%s(StateGroup)的State集",
        "Warn: %s.txt中,%s(State)命名重复,建议更改" };

    auto info = std::make_shared<RWBankInfo>();
    info->bankName = bankName;
    info->fileName = bankName + ".bnk";
    enterGroups(switchTable, info->switchGroups, logs);
    enterGroups(stateTable, info->stateGroups, logs);
    enterMembers(switchTable, bankName, info->switches, logs);
    enterMembers(stateTable, bankName, info->states, logs);
    for (const RWParamInfo& parameter : rows.parameters)
        info->parameters[parameter.name] = parameter;
    for (const auto& [id, name] : rows.events) {
        // Filled by position, in the order of the fields of RWEventInfo. An event name that comes
        // twice keeps its last row.
        info->events[name] = { ownedBy(name, rows.switchGroups), ownedBy(name, rows.stateGroups), ownedBy(name, rows.parameters),
            name, id, 100, bankName };
    }
    return info;
}
