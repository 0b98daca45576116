/*
 * Counts the users of each bank, to load it for the first and unload it after the last. An entry
 * is made before its load begins and goes when the load fails or the unload succeeds. Background
 * work ends in loaded or unloaded, which find the entry again by its bank ID. A callback still
 * stored in an entry marks the bank as busy.
 */
#include "src/audio/cache/bank_cache.h"

#include "platform/engine/object/log.h"
#include "platform/sound/sound.h"

#include <algorithm>

int BankCache::retain(const std::string& bankName, const Callback& onLoaded)
{
    if (bankName.empty())
        return emptyName;
    if (auto known = items.find(bankName); known != items.end()) {
        if (!known->second.onUnloaded)
            ++known->second.users;
        return 0;
    }
    const std::string file = bankName + ".bnk";
    RWBankCacheItem& item = items[bankName] = { sound::getIDFromString(bankName), 1, onLoaded, {} };
    if (onLoaded) {
        sound::loadBank(file, life.guardOnEngineThread([this](uint32_t id, bool success) { loaded(id, success); }), item.bankID);
    } else if (!sound::loadBank(file, item.bankID)) {
        logs.error(vestra::format("%s(Bank File Name)同步加载失败", file.c_str()));
        items.erase(bankName);
    }
    return 0;
}

void BankCache::loaded(uint32_t bankID, bool success)
{
    RWBankCacheItem* item = nullptr;
    std::string bankName;
    getItemByBankID(bankID, item, bankName);
    if (!item)
        return;
    if (success) {
        // Emptied before the call, since release refuses while onLoaded is stored; the callback
        // may thus release the bank itself.
        if (auto onLoaded = std::exchange(item->onLoaded, nullptr))
            onLoaded();
    } else {
        logs.error(vestra::format("%s(Bank Name),%u(Bank ID)异步加载失败", bankName.c_str(), bankID));
        items.erase(bankName);
    }
}

int BankCache::release(const std::string& bankName, const Callback& onUnloaded)
{
    if (bankName.empty())
        return emptyName;
    auto known = items.find(bankName);
    if (known == items.end())
        return 0;
    RWBankCacheItem& item = known->second;
    if (item.users > 1) {
        --item.users;
        return 0;
    }
    if (item.onLoaded || item.onUnloaded)
        return 0; // busy: it stays, with its user
    // If the unload fails, the entry stays with 0 users: the next retain raises it to 1 without
    // loading, and the next release tries to unload again.
    item.users = 0;
    const std::string file = bankName + ".bnk";
    if (onUnloaded) {
        item.onUnloaded = onUnloaded;
        sound::unloadBank(file, life.guardOnEngineThread([this](uint32_t id, bool success) { unloaded(id, success); }));
    } else if (sound::unloadBank(file)) {
        items.erase(known);
    }
    return 0;
}

void BankCache::unloaded(uint32_t bankID, bool success)
{
    RWBankCacheItem* item = nullptr;
    std::string bankName;
    getItemByBankID(bankID, item, bankName);
    if (!item)
        return;
    auto onUnloaded = std::exchange(item->onUnloaded, nullptr); // also after a failure, or it could never be released
    if (!success)
        return;
    // Erased before the callback runs, so that the callback can retain the bank afresh.
    items.erase(bankName);
    if (onUnloaded)
        onUnloaded();
}

void BankCache::cacheBank(const std::string& bankName)
{
    if (!items.contains(bankName))
        retain(bankName, {});
}

void BankCache::clear()
{
    // A copy, because release erases entries and lowers the counts. A bank with 3 users is
    // released three times: 3 to 2, 2 to 1, then the unload.
    for (const auto& [bankName, item] : std::map(items)) {
        for (int user = 0; user < item.users; ++user)
            release(bankName, {});
    }
}

// Leaves both outputs untouched when no entry matches, so callers start with a null item.
void BankCache::getItemByBankID(uint32_t bankID, RWBankCacheItem*& item, std::string& bankName)
{
    auto found = std::ranges::find(items, bankID, [](const auto& entry) { return entry.second.bankID; });
    if (found == items.end())
        return;
    item = &found->second;
    bankName = found->first;
}
