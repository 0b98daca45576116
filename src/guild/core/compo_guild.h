// Brings the results of server calls to a node, while that node is in the running scene, and counts them.
//
// To wait for several calls: reset() their names, start the calls, and poll isSuccessMoreThan(names, 1).
#pragma once

#include "platform/engine/input/event.h"
#include "platform/engine/scene/component.h"
#include "src/guild/network/result_events.h"

#include <unordered_map>

namespace guild {

class CompoGuild : public vestra::Component {
public:
    using Listener = std::function<void(NetWorkEndData*)>;

    static constexpr const char* Name = "CompoGuild_";

    static CompoGuild* GetOrCreateFrom(vestra::Node* node);
    static CompoGuild* create(vestra::Node* node);
    using Component::init;
    virtual bool init(vestra::Node* node);

    bool addOneListener(const std::string& name, Listener listener); // Returns true if it replaces an earlier one.
    void removeListener(const std::string& name);
    void removeAllListener();

    // In spite of their names, these are true from exactly that many successes on.
    bool isSuccessMoreThan(const std::vector<std::string>& names, int count) const;
    bool isAllSuccessMoreThan(int count) const;
    void reset(const std::string& name); // An empty name resets all counts.

private:
    struct FuncInfo {
        int successCount = 0;
        int failCount = 0;
        vestra::RefPtr<vestra::CustomEventListener> listener;
    };

    std::unordered_map<std::string, FuncInfo> funcInfos;
};

}
