// The variables and lists that the scripts of one scene file share.
#pragma once

#include "src/quendo/script/zappet_error_info.h"

#include <map>
#include <optional>
#include <string>
#include <vector>

namespace quendo {

float leadingNumber(const std::string& text); // 0 without one, and for one that no float holds
std::optional<int> timelineNumber(const std::string& text); // that it begins with

// Values are kept as text, whatever their meaning, and a number is parsed anew at each read. The
// game's variables and the scripts' own lie in separate maps, so one name can have a different
// value in each.
class SceneVariables {
public:
    virtual ~SceneVariables() = default;

    // Set by the game.
    virtual void setCoderDataVar(const std::string& name, const std::string& value) { coderVariables[name] = value; }
    std::string getCoderString(const std::string& name, ZappetErrorInfo& error) const;
    // An unknown name sets the error and gives 0, which is also what a stored "0" gives.
    float getCoderFloat(const std::string& name, ZappetErrorInfo& error) const;

    // The scripts' own.
    void setCustomDataVar(const std::string& name, const std::string& value) { customVariables[name] = value; }
    std::string getCustomString(const std::string& name, ZappetErrorInfo& error) const;
    float getCustomFloat(const std::string& name, ZappetErrorInfo& error) const;

    // A list that was never written is empty. Positions count from 0.
    using List = std::vector<std::string>;
    // Creates the list if it is unknown. The reference is to the stored list, so changes through
    // it are seen by the scripts. It stays valid when other lists are added, since a std::map does
    // not move its elements.
    List& getGlobalVector(const std::string& name) { return lists[name]; }
    // Replaces the whole list with a copy; later changes to the argument have no effect on it.
    void setList(const std::string& name, const List& values) { lists[name] = values; }
    void listVarAdd(const std::string& name, const std::string& value) { lists[name].push_back(value); }
    // Reads through list(), so that asking for an unknown list does not create it.
    float listVarCount(const std::string& name) const { return static_cast<float>(list(name).size()); }
    void listVarDeleteAll(const std::string& name) { lists[name].clear(); }
    void listVarDeleteOne(const std::string& name, int index, ZappetErrorInfo& error);
    // The position of the first equal element; texts are compared whole, so "1" does not match
    // "1.0".
    float listVarFindValueID(const std::string& name, const std::string& value, ZappetErrorInfo& error) const;
    bool listVarHasValue(const std::string& name, const std::string& value) const;
    std::string listVarIndexValue(const std::string& name, int index, ZappetErrorInfo& error) const;
    void listVarInsertBefore(const std::string& name, int index, const std::string& value, ZappetErrorInfo& error);
    void listVarReplace(const std::string& name, int index, const std::string& value, ZappetErrorInfo& error);

    // Who they belong to, in reports.
    void setZappetId(const std::string& id) { zappetId = id; }
    const std::string& getZappetId() const { return zappetId; }

private:
    using Variables = std::map<std::string, std::string>;

    std::string find(const Variables& variables, const std::string& name, ZappetErrorInfo& error) const;
    const List& list(const std::string& name) const;
    // The complaint becomes the start of the error text and says which operation was refused.
    bool hasIndex(const std::string& name, int index, const char* complaint, ZappetErrorInfo& error) const;

    // Goes into the report of an unknown variable, so set it before scripts read any.
    std::string zappetId;
    Variables coderVariables, customVariables;
    std::map<std::string, List> lists;
};

}
