#include "src/tarvik_sdk/value_events/facebook_queue.h"

#include "platform/store/batch.h"
#include "src/kiv_core/text.h"
#include "src/tarvik_sdk/bridge/tarvik_platform.h"
#include "src/tarvik_sdk/config/tarvik_app_config.h"
#include "src/tarvik_sdk/valuation/stored_values.h"
#include "src/tarvik_sdk/value_events/counters/list_text.h"

namespace ad::event {

namespace {

constexpr char indexesKey[] = "eventIndexVectorSaveKey_list";
constexpr char valuesKey[] = "eventSendWorthFloatSaveKey_list";
constexpr char namesKey[] = "eventCustomEventName_list";

}

// Older versions stored no names, and values only for purchases.
FacebookQueue::FacebookQueue()
{
    std::vector<int> indexes;
    std::vector<float> values;
    string2Vector(indexes, userDefaults().getStringForKey(indexesKey), '*');
    string2Vector(values, userDefaults().getStringForKey(valuesKey), '*');
    const std::vector<std::string> names = kivcore::split(userDefaults().getStringForKey(namesKey), "*");

    const bool hasAllValues = values.size() == indexes.size();
    size_t nextValue = 0;
    for (size_t i = 0; i < indexes.size(); ++i) {
        Entry& entry = entries.emplace_back(indexes[i]);
        if ((hasAllValues || entry.index == facebookPurchaseEvent) && nextValue < values.size())
            entry.value = values[nextValue++];
        if (i < names.size() && !names[i].empty())
            entry.name = names[i];
    }
    if (!hasAllValues || names.size() < indexes.size())
        _saveEventIndexVector();
}

void FacebookQueue::_sendFackBookEvent()
{
    if (entries.empty())
        return;
    const Entry& entry = entries.front();
    if (entry.index != customEvent)
        TarvikPlatform::UserAdWorthEventAllIn1(entry.index, entry.value);
    else if (entry.name == "FACEBOOK_IAA_EVENT")
        TarvikPlatform::sendFacebookIAAEvent(entry.value);
    else
        TarvikPlatform::UserLogCustomerEvent(entry.name, entry.value, {});
    entries.pop_front();
    _saveEventIndexVector();
}

void FacebookQueue::append(Entry entry)
{
    entries.push_back(std::move(entry));
    _saveEventIndexVector();
}

void FacebookQueue::_saveEventIndexVector() const
{
    const kv::Batch allOrNothing;
    const auto save = [this]<typename Field>(const char* key, Field Entry::*field) {
        std::vector<Field> list;
        for (const Entry& entry : entries)
            list.push_back(entry.*field);
        userDefaults().setStringForKey(key, vector2StringNoParen(list, '*'));
    };
    save(indexesKey, &Entry::index);
    save(valuesKey, &Entry::value);
    save(namesKey, &Entry::name);
}

}
