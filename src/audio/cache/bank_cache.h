// The loaded sound banks, each with the number of its users. The last one to let go unloads it.
//
// A bank is named by its file without ".bnk". With a callback the work is done in the background.
#pragma once

#include "platform/engine/object/callbacks.h"
#include "src/audio/rw_types.h"

#include <functional>
#include <map>

struct RWBankCacheItem {
    uint32_t bankID = 0;
    int users = 0;
    std::function<void()> onLoaded; // set while loading in the background
    std::function<void()> onUnloaded; // set while unloading in the background
};

class BankCache {
public:
    using Callback = std::function<void()>;
    static constexpr int emptyName = 13; // a result of retain and release; otherwise they answer 0

    BankCache(RWLogs& logs, const vestra::Lifetime& life) : logs(logs), life(life) { }

    int retain(const std::string& bankName, const Callback& onLoaded);
    int release(const std::string& bankName, const Callback& onUnloaded);
    void cacheBank(const std::string& bankName); // loads it at once, unless it is known: posting adds no user
    void clear(); // releases every bank as often as it was retained
    void getItemByBankID(uint32_t bankID, RWBankCacheItem*& item, std::string& bankName);

private:
    void loaded(uint32_t bankID, bool success);
    void unloaded(uint32_t bankID, bool success);

    RWLogs& logs;
    const vestra::Lifetime& life;
    std::map<std::string, RWBankCacheItem> items;
};
