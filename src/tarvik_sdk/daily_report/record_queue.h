// The records of purchases, or of changed props. Each is stored until the statistics server has confirmed it.
#pragma once

#include "platform/base/json.h"
#include "src/tarvik_sdk/report/report_client.h"
#include "src/tarvik_sdk/store/stored_counter.h"

#include <set>

namespace gtuser2 {

class RecordQueue {
public:
    RecordQueue(NET_ACT act, std::string queueKey, std::string counterKey);

    int _newAutoIndex(); // a record's "ai"
    void store(const json11::Json::array& records);
    void send(const std::string& packageName); // all stored records but those that are on their way
    void sendLeftOver(const std::string& packageName); // the same, unless there are none

private:
    json11::Json::array stored() const;
    json11::Json::array waiting() const;
    void replaceStored(const json11::Json::array& records) const;
    void settle(const std::set<int>& batch, const std::string& answer);

    NET_ACT act;
    std::string queueKey;
    tarvik::StoredCounter lastIndex;
    std::set<int> inFlight;
    vestra::Lifetime lifetime;
};

}
