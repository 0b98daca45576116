/*
 * Holds JSON records in the user defaults under one key and sends them in batches, each record
 * known by its number in "ai". A record stays stored while its batch travels; the numbers in
 * flight are kept in memory only, so after a restart everything unconfirmed is waiting again. The
 * answer leads to settle, which frees the batch and, if it was accepted, deletes its records.
 */
#include "src/tarvik_sdk/daily_report/record_queue.h"

#include "src/kiv_core/json/json_values.h"
#include "src/tarvik_sdk/report/game_tool_net.h"
#include "src/tarvik_sdk/report/report_basics.h"

namespace gtuser2 {

using json11::Json;

RecordQueue::RecordQueue(NET_ACT act, std::string queueKey, std::string counterKey)
    : act(act)
    , queueKey(std::move(queueKey))
    , lastIndex(std::move(counterKey), 0, tarvik::StoredCounter::Store::UserDefaults)
{
}

int RecordQueue::_newAutoIndex()
{
    lastIndex.add();
    return lastIndex.get();
}

void RecordQueue::store(const Json::array& records)
{
    Json::array all = stored();
    all.insert(all.end(), records.begin(), records.end());
    replaceStored(all);
}

void RecordQueue::send(const std::string& packageName)
{
    constexpr int resends = 3, delaySeconds = 5;
    Json::array records = waiting();
    // The numbers of this batch go into the callback, so that its answer settles these records and
    // none that are stored meanwhile.
    std::set<int> batch;
    for (const Json& record : records)
        batch.insert(record["ai"].int_value());
    inFlight.insert(batch.begin(), batch.end());

    const Json body = Json::object { { "pck", packageName }, { "props", std::move(records) } };
    GameToolNet::getInstance()->sendHttp(act, GameToolNet::encrypt(body.dumpCompact()),
        lifetime.guard([this, batch](const std::string& answer) { settle(batch, answer); }), resends, delaySeconds);
}

void RecordQueue::sendLeftOver(const std::string& packageName)
{
    if (!waiting().empty())
        send(packageName);
}

void RecordQueue::settle(const std::set<int>& batch, const std::string& answer)
{
    // Done before the answer is judged, so a refused batch counts as waiting again and goes out
    // with the next send.
    std::erase_if(inFlight, [&](int index) { return batch.contains(index); });
    if (!tarvik::isAcceptedAnswer(answer) || kivcore::parseJson(answer)["data"]["info"].string_value() == "timeout")
        return;
    // Read anew, since records may have been stored while the batch travelled.
    Json::array records = stored();
    std::erase_if(records, [&](const Json& record) { return batch.contains(record["ai"].int_value()); });
    replaceStored(records);
}

Json::array RecordQueue::stored() const
{
    return kivcore::parseJson(tarvik::userDefaults().getStringForKey(queueKey)).array_items();
}

Json::array RecordQueue::waiting() const
{
    Json::array records = stored();
    std::erase_if(records, [this](const Json& record) { return inFlight.contains(record["ai"].int_value()); });
    return records;
}

void RecordQueue::replaceStored(const Json::array& records) const
{
    tarvik::userDefaults().setStringForKey(queueKey, records.empty() ? "" : Json(records).dumpCompact());
}

}
