// Banks, their info tables and what is found in them.
#include "src/audio/kiv_wise.h"

#include "platform/base/device.h"
#include "platform/engine/file/file_utils.h"
#include "platform/engine/object/log.h"
#include "src/audio/button_wwise.h"
#include "src/audio/rw_tools.h"

using rw::RWTools::getLastPathComponent;
using rw::RWTools::removeExtension;
using rw::RWTools::removeLastPathComponent;
using vestra::FileUtils;

int KivWise::retainBank(const std::string& bankName, const EndCallback& onLoaded)
{
    return loadedBanks.retain(bankName, onLoaded);
}

int KivWise::releaseBank(const std::string& bankName, const EndCallback& onUnloaded)
{
    return loadedBanks.release(bankName, onUnloaded);
}

// Gives the directory in which the file utilities find the file, not the directory part of the
// name passed in.
std::string KivWise::getDirForVestraIO(const std::string& fileName) const
{
    return removeLastPathComponent(FileUtils::getInstance()->fullPathForFilename(fileName));
}

// Returns the directory as well, so that readBankInfo() can list the banks in it. An empty one is
// not added.
std::string KivWise::addSearchPathByBnk(const std::string& bankFile)
{
    std::string directory = getDirForVestraIO(bankFile);
    if (!directory.empty())
        ButtonWwise::GetInstance()->AddSearchPath(directory);
    return directory;
}

// Fills banks at start-up. Banks without a usable table are left out, so every pointer stored in
// banks is non-null and the look-ups below use it unchecked.
void KivWise::readBankInfo()
{
    for (const std::string& bankName : getAllBanksName(addSearchPathByBnk("Init.bnk"))) {
        if (auto info = readOneBank(bankName))
            banks[bankName] = info;
    }
}

// The packaged banks beside "Init.bnk".
std::vector<std::string> KivWise::getAllBanksName(const std::string& directory) const
{
    constexpr std::string_view package = "assets", extension = ".bnk";
    // The asset listing takes paths relative to the package's asset root, so the prefix goes:
    // "assets/audio" loses 7 characters and becomes "audio", while a bare "assets" loses 6 and
    // becomes empty.
    std::string folder = directory;
    if (folder.starts_with(package))
        folder.erase(0, folder.starts_with("assets/") ? package.size() + 1 : package.size());
    std::vector<std::string> names;
    for (std::string name : os::assetNames(folder)) {
        // "Bottle.bnk" is cut at position 6 and listed as "Bottle". Names without the extension,
        // such as the info tables, are skipped.
        if (size_t end = name.rfind(extension); end != name.npos)
            names.push_back(name.erase(end, extension.size()));
    }
    return names;
}

// Parses the table named after the bank with ".txt" added, and stores nothing: adding the result
// to banks is up to the caller. "Init" has no table to read and always gives null, which callers
// treat like a failed parse.
std::shared_ptr<RWBankInfo> KivWise::readOneBank(const std::string& bankName)
{
    if (bankName == "Init") {
        logs.error("Warn:不读取Init.txt");
        return nullptr;
    }
    return RWBankInfo::parse(bankName, FileUtils::getInstance()->getDataFromFile(bankName + ".txt").text(), logs);
}

// False with the reason in the error log.
bool KivWise::makeBankKnown(const std::string& bankFile)
{
    // The file must exist even if its bank is already known.
    if (!FileUtils::getInstance()->isFileExist(bankFile)) {
        logs.error(vestra::format("Error : 找不到文件`%s`!", bankFile.c_str()));
        return false;
    }
    // Banks are known by bare file name: "audio/Bottle.bnk" is "Bottle". A file of the same name
    // in another directory therefore counts as known, and the table read first stays in use.
    const std::string bankName = removeExtension(getLastPathComponent(bankFile));
    if (banks.contains(bankName))
        return true;
    // Makes the bank's directory known for later loading. The bank itself is not loaded here;
    // postEvent() asks for that when one of its events is posted.
    addSearchPathByBnk(bankFile);
    auto info = readOneBank(bankName);
    if (!info) {
        logs.error(vestra::format("Error : 解析失败`%s`!", bankFile.c_str()));
        return false;
    }
    // Only a success is stored, so a bank whose table failed to parse is tried again on the next
    // call.
    banks[bankName] = info;
    return true;
}

// The names come in no particular order, as banks is a hash map.
std::vector<std::string> KivWise::getAllBanks() const
{
    std::vector<std::string> names;
    for (const auto& [name, info] : banks)
        names.push_back(name);
    return names;
}

// Reads the table afresh and leaves banks alone, so listing a bank's events does not make them
// available for posting. The result carries the log of this call, warnings of a successful read
// included.
RWQuendoInfo KivWise::getEventsByBnk(const std::string& bankFile)
{
    logs.clear();
    RWQuendoInfo result;
    if (!FileUtils::getInstance()->isFileExist(bankFile)) {
        logs.error(vestra::format("Error : 找不到文件`%s`!", bankFile.c_str()));
    } else if (auto info = readOneBank(removeExtension(getLastPathComponent(bankFile)))) {
        for (const auto& [name, event] : info->events) {
            // The reference stays valid while the parameters are added, because result.events
            // grows again only in the next round.
            auto& entry = result.events.emplace_back(name);
            for (const std::string& parameter : event.parameters)
                entry.parameters.push_back({ parameter });
        }
    } else {
        logs.error(vestra::format("Error : 解析失败`%s`!", bankFile.c_str()));
    }
    logs.moveTo(result);
    return result;
}

// The pointer leads into the shared bank info, and setEventVolume() writes through it. It must not
// be kept beyond the life of that info. If several banks have the event, hash order decides which
// is first, so do not rely on a particular one.
RWEventInfo* KivWise::findEvent(const std::string& eventName) const
{
    for (const auto& [name, info] : banks) {
        if (auto event = info->events.find(eventName); event != info->events.end())
            return &event->second;
    }
    return nullptr;
}

namespace {

using Groups = RWBankInfo::Named<RWGroupInfo>;
using Members = RWBankInfo::Named<RWMemberInfo>;

std::string firstOf(const std::vector<std::string>& names) { return names.empty() ? std::string() : names.front(); }

// The group of a switch or state, and the event that the group drives.
template <typename Banks> std::optional<KivWise::Owner> ownerOf(
    const std::string& name, const Banks& banks, Members RWBankInfo::*members, Groups RWBankInfo::*groups)
{
    // The member pointers choose the maps to search, so one loop serves switches and states alike.
    for (const auto& [bankName, info] : banks) {
        auto member = (*info.*members).find(name);
        if (member == (*info.*members).end())
            continue;
        const std::string& groupName = member->second.groupName;
        auto group = (*info.*groups).find(groupName);
        bool isKnown = group != (*info.*groups).end();
        // The first bank that has the name settles the search, even if its group is unknown or
        // drives no event. The owner is then returned with an empty event, which the caller has to
        // expect.
        return KivWise::Owner { isKnown ? firstOf(group->second.ownerEvents) : "", groupName, bankName };
    }
    return std::nullopt;
}

}

std::optional<KivWise::Owner> KivWise::searchSwitch(const std::string& value) const
{
    return ownerOf(value, banks, &RWBankInfo::switches, &RWBankInfo::switchGroups);
}

std::optional<KivWise::Owner> KivWise::searchState(const std::string& value) const
{
    return ownerOf(value, banks, &RWBankInfo::states, &RWBankInfo::stateGroups);
}

// Unlike the search for switches and states, this passes over a bank where the parameter has no
// owner event and goes on to the next. The group stays empty, since parameters have none here.
std::optional<KivWise::Owner> KivWise::searchParameter(const std::string& parameter) const
{
    for (const auto& [bankName, info] : banks) {
        auto found = info->parameters.find(parameter);
        if (found != info->parameters.end() && !found->second.ownerEvents.empty())
            return Owner { found->second.ownerEvents.front(), {}, bankName };
    }
    return std::nullopt;
}

// Goes through all events of all banks, as they are keyed by name and not by ID. When nothing
// matches, result keeps what it held.
int KivWise::searchEventByID(uint32_t eventID, RWEventInfo& result) const
{
    for (const auto& [bankName, info] : banks) {
        for (const auto& [name, event] : info->events) {
            if (event.id == eventID) {
                result = event;
                return 5;
            }
        }
    }
    return 4;
}
