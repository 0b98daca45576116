// Knows which rewards of a screen are still flying, and tells when none is.
#pragma once

#include "src/zaroz/reward/reward_records.h"

#include <map>

namespace kivcomps {

class RCCollectRewardTask {
public:
    RCCollectRewardTask(CollectCallback callback, CollectType type) : collectType(type), callback(std::move(callback)) { }

    void addNotifiObjects(const std::string& batch, const std::string& order) { pending[batch].push_back(order); }
    void Notification(const std::string& batch, const std::string& order, CollectMess mess, const PropRewardData& data);
    void swapTasks(const std::string& batch, const std::string& order); // the item flies no more, however many parts it had
    CollectType getCollectType() const { return collectType; }

private:
    void tell(CollectMess mess, const PropRewardData& data) const;

    std::map<std::string, std::vector<std::string>> pending; // orders by batch
    const CollectType collectType;
    const CollectCallback callback;
};

}
