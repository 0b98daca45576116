/*
 * Keeps a chain of memos for each thread, linked through `outer`, of which only the innermost
 * answers and learns.
 */
#include "platform/engine/file/lookup_memo.h"

#include <utility>

namespace vestra {

static thread_local LookupMemo* innermostMemo = nullptr;

LookupMemo::LookupMemo() : outer(std::exchange(innermostMemo, this)) { }

// Memos have to end on their own thread and in reverse order of creation, or the chain would point
// at a dead one.
LookupMemo::~LookupMemo() { innermostMemo = outer; }

const std::string* LookupMemo::find(const std::string& name)
{
    if (!innermostMemo)
        return nullptr;
    const auto found = innermostMemo->fullPaths.find(name);
    return found == innermostMemo->fullPaths.end() ? nullptr : &found->second;
}

void LookupMemo::remember(const std::string& name, const std::string& fullPath)
{
    if (innermostMemo)
        innermostMemo->fullPaths[name] = fullPath;
}

void LookupMemo::forgetAll()
{
    // Outer memos answer again later, so they are cleared too. `packaged` stays.
    for (LookupMemo* memo = innermostMemo; memo; memo = memo->outer)
        memo->fullPaths.clear();
}

bool LookupMemo::isActive() { return innermostMemo != nullptr; }

bool LookupMemo::isPackaged(const std::string& fullPath, bool (*isThere)(const std::string&))
{
    if (!innermostMemo)
        return isThere(fullPath);
    const auto [entry, isNew] = innermostMemo->packaged.try_emplace(fullPath);
    if (isNew)
        entry->second = isThere(fullPath);
    return entry->second;
}

}
