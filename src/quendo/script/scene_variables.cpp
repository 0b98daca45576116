/*
 * Looks up the texts and lists of a scene file by name, and turns texts into numbers when they are
 * read. Both kinds of variable go through find(). Lists are read through list(), and positions are
 * checked by hasIndex() before an element is touched. A failed lookup or position fills the
 * caller's error and yields an empty text, 0 or an unchanged list. Success leaves the error as it
 * was, so a caller must pass a fresh one to tell the two apart.
 */
#include "src/quendo/script/scene_variables.h"

#include "platform/behaviour/value.h"
#include "platform/engine/object/log.h"

#include <algorithm>
#include <cstdlib>

using vestra::format;

namespace quendo {

namespace {
constexpr auto notFound = ZappetErrorInfo::NotFound;
}

float leadingNumber(const std::string& text) { return std::get<float>(tressil::convert(text, tressil::FloatValue)); }

std::optional<int> timelineNumber(const std::string& text)
{
    char* end = nullptr;
    const long long number = std::strtoll(text.c_str(), &end, 10);
    // Without digits, strtoll leaves end at the start. The cast finds numbers that no int holds:
    // 4294967297 would turn into 1, which differs, so it is refused. Text after the number is
    // ignored: "12ab" gives 12.
    if (end == text.c_str() || number != static_cast<int>(number))
        return {};
    return static_cast<int>(number);
}

std::string SceneVariables::find(const Variables& variables, const std::string& name, ZappetErrorInfo& error) const
{
    auto found = variables.find(name);
    if (found != variables.end())
        return found->second;
    error = { notFound, format("[%s]中的没有找到[%s]变量", zappetId.c_str(), name.c_str()) };
    return {};
}

std::string SceneVariables::getCoderString(const std::string& name, ZappetErrorInfo& error) const
{
    return find(coderVariables, name, error);
}

float SceneVariables::getCoderFloat(const std::string& name, ZappetErrorInfo& error) const
{
    return leadingNumber(getCoderString(name, error));
}

std::string SceneVariables::getCustomString(const std::string& name, ZappetErrorInfo& error) const
{
    return find(customVariables, name, error);
}

float SceneVariables::getCustomFloat(const std::string& name, ZappetErrorInfo& error) const
{
    return leadingNumber(getCustomString(name, error));
}

// --- Lists ------------------------------------------------------------------------------------------------------------

const SceneVariables::List& SceneVariables::list(const std::string& name) const
{
    // Static because the caller gets a reference. Reading an unknown list this way adds no entry
    // to the map, as operator[] would.
    static const List none;
    auto found = lists.find(name);
    return found == lists.end() ? none : found->second;
}

bool SceneVariables::hasIndex(const std::string& name, int index, const char* complaint, ZappetErrorInfo& error) const
{
    const size_t size = list(name).size();
    // With three elements, 0 to 2 pass, while 3 and -1 are reported. An empty or unknown list has
    // no valid position.
    if (index >= 0 && static_cast<size_t>(index) < size)
        return true;
    error = { notFound, format("%s下标【%d】超出的全局数组【%s】的上限【%zu】", complaint, index, name.c_str(), size) };
    return false;
}

void SceneVariables::listVarDeleteOne(const std::string& name, int index, ZappetErrorInfo& error)
{
    // hasIndex() passes only for a list with elements, so operator[] finds an existing entry here
    // and creates none.
    if (hasIndex(name, index, "删除的", error))
        lists[name].erase(lists[name].begin() + index);
}

float SceneVariables::listVarFindValueID(const std::string& name, const std::string& value, ZappetErrorInfo& error) const
{
    const List& values = list(name);
    auto found = std::ranges::find(values, value);
    if (found != values.end())
        return static_cast<float>(found - values.begin());
    error = { notFound, format("数组【%s】中没有找到【%s】", name.c_str(), value.c_str()) };
    // The same number as for a match at the first position; only the error tells them apart.
    return 0;
}

bool SceneVariables::listVarHasValue(const std::string& name, const std::string& value) const
{
    return std::ranges::count(list(name), value) > 0;
}

std::string SceneVariables::listVarIndexValue(const std::string& name, int index, ZappetErrorInfo& error) const
{
    return hasIndex(name, index, "取值时", error) ? list(name)[index] : "";
}

void SceneVariables::listVarInsertBefore(const std::string& name, int index, const std::string& value, ZappetErrorInfo& error)
{
    // The position must be that of an existing element. With two elements, 2 is refused, so this
    // can neither append nor fill an empty list; listVarAdd() does both.
    if (hasIndex(name, index, "插入时，", error))
        lists[name].insert(lists[name].begin() + index, value);
}

void SceneVariables::listVarReplace(const std::string& name, int index, const std::string& value, ZappetErrorInfo& error)
{
    if (hasIndex(name, index, "替换时，", error))
        lists[name][index] = value;
}

}
