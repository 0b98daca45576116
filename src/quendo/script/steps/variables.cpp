// Script steps on variables.

#include "platform/base/device.h"
#include "platform/engine/object/log.h"
#include "src/quendo/script/bt_manger.h"
#include "src/quendo/script/kiv_tressil_tree.h"

using vestra::format;

namespace kiv {

namespace {

// What is stored under the name; else a report, in which "%s" is the name.
template <typename T> T read(const std::map<Text, T>& values, const Text& name, ZappetErrorInfo& error, const char* complaint)
{
    // Uses find and not operator[], so asking for an unknown name does not create an entry.
    const auto found = values.find(name);
    if (found != values.end())
        return found->second;
    // The complaint must contain "%s": without it find gives npos and replace throws. The name is
    // put in as plain text, so percent signs in it do no harm.
    error = { ZappetErrorInfo::MissingVariable, std::string(complaint).replace(std::string(complaint).find("%s"), 2, name) };
    // The fallback is the empty value of the type: 0, an empty text or false.
    return {};
}

}

// --- Of this run ------------------------------------------------------------------------------------------------------

void KivTressilTree::storageTemporaryVariables(const Text& name, float value) { numbers[name] = value; }

// Storing under a name that is already there replaces its value. Numbers and texts live in
// separate maps, so one name can hold both.
void KivTressilTree::storageTemporaryVariablesString(const Text& name, const Text& value) { texts[name] = value; }

// There is one flag without a name, so each call overwrites the last. fly hands it to the
// animation.
void KivTressilTree::storageTemporaryVariableBool(bool value) { temporaryVariablesBool = value; }

float KivTressilTree::getLocalTreeFloat(const Text& name)
{
    return ask([&](auto& error) { return read(numbers, name, error, "数字临时变量[%s]没有被储存"); });
}

Text KivTressilTree::getLocalTreeString(const Text& name)
{
    return ask([&](auto& error) { return read(texts, name, error, "字符串临时变量[%s]没有被储存"); });
}

bool KivTressilTree::getFunBoolVar(const Text& name)
{
    // Reads parameterFlags, not the map that addFunLocalBoolToMap fills, so a value added there is
    // not seen here by that alone.
    return ask([&](auto& error) { return read(parameterFlags, name, error, "Bool函数参数[%s]没有被储存"); });
}

Text KivTressilTree::getFunStringVar(const Text& name)
{
    return ask([&](auto& error) { return read(parameterTexts, name, error, "字符串函数参数[%s]没有被储存"); });
}

void KivTressilTree::addFunLocalBoolToMap(const Text& name, bool value) { funLocalFlags[name] = value; }

void KivTressilTree::addFunLocalStringToMap(const Text& name, const Text& value) { funLocalTexts[name] = value; }

void KivTressilTree::clearFunLocalMap()
{
    // Both maps are emptied together; the parameters that getFunBoolVar and getFunStringVar read
    // stay.
    funLocalFlags.clear();
    funLocalTexts.clear();
}

// --- Of the file and of all scripts -----------------------------------------------------------------------------------

Text KivTressilTree::getGlobalString(const Text& name)
{
    return ask([&](auto& error) { return BTManger::getInstance()->getGlobalDataVar(name, error); });
}

// The global is kept as text, and leadingNumber turns it into a number at each call. The custom
// and coder variables work the same way.
float KivTressilTree::getGlobalFloat(const Text& name) { return quendo::leadingNumber(getGlobalString(name)); }

Text KivTressilTree::getCustomString(const Text& name)
{
    return ask([&](auto& error) { return manager->getCustomString(name, error); });
}

float KivTressilTree::getCustomFloat(const Text& name) { return quendo::leadingNumber(getCustomString(name)); }

Text KivTressilTree::getCoderString(const Text& name)
{
    return ask([&](auto& error) { return manager->getCoderString(name, error); });
}

float KivTressilTree::getCoderFloat(const Text& name) { return quendo::leadingNumber(getCoderString(name)); }

void KivTressilTree::setGlobalDataVar(const Text& blockId, const Text& name, const Text& value)
{
    // Writing goes through the manager of this file, while getGlobalString reads from BTManger
    // directly.
    step(blockId, [&](auto&) { manager->setGlobalDataVar(name, value); });
}

void KivTressilTree::setCustomDataVar(const Text& blockId, const Text& name, const Text& value)
{
    step(blockId, [&](auto&) { manager->setCustomDataVar(name, value); });
}

// The sum is kept with six decimals, cut.
void KivTressilTree::addCustomDataVar(const Text& blockId, const Text& name, float amount)
{
    step(blockId, [&](auto& error) {
        // The old text is read as a number first. An error set by this read does not stop the
        // step: the sum is still stored.
        const float sum = quendo::leadingNumber(manager->getCustomString(name, error)) + amount;
        // 64 bits are needed: a sum of 5000 is already 5000000000 millionths, more than 32 bits
        // hold. As an example of the whole way, 1.5 plus 0.25 gives 1750000 and is stored as
        // "1.750000".
        const auto millionths = os::toInt<int64_t>(sum * 1000000.0f);
        manager->setCustomDataVar(name, format("%f", static_cast<float>(static_cast<double>(millionths) / 1000000)));
    });
}

void KivTressilTree::setCoderDataVar(const Text& blockId, const File& file, const Text& name, const Text& value)
{
    step(blockId, [&](auto& error) {
        // Sets the variable in the manager that belongs to the given file, whereas getCoderString
        // reads from this script's own manager.
        if (ZappetKivManager* owner = managerOf(file, error))
            owner->setCoderDataVar(name, value);
    });
}

void KivTressilTree::updateSubZappetVariables(const Text& blockId, const Text& path, const Text& displayName)
{
    step(blockId, [&](auto& error) {
        // The path is resolved inside the lambda, so only when there is a delegate to tell. If
        // callDelegate returns false, the report names displayName.
        if (!manager->callDelegate([&](quendo::NotifyDevelopmentDelegate& delegate) {
                delegate.onNotifyUpdateSubZappetVariables(
                    { manager.get(), manager->getZappetKivManagerByPath(path, error), displayName });
            }))
            error = { ZappetErrorInfo::MissingVariable, "没有找到更新子zappet的所有程序变量的代理:displayName" + displayName };
    });
}

}
